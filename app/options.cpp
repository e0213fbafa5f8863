#include "app/options.h"

#include <cstdio>
#include <cstdlib>
#include <functional>
#include <map>

static const char* const help = R"(options:
  --level PATH      begin with this level, such as Level52 or LevelStory/Level1; drafts too
  --language CODE   en vi id hi tl ru th es pt tr ja ko ar fr de
  --size WxH        of the screen in pixels, such as 1080x1920
  --home DIR        settings and caches of this player; else the user's own data folder
  --services FILE   addresses and keys of the outside services, in place of data/services.yaml
  --seed N          seed of the random numbers
  --verbose         say more
  --events          keep what analytics and attribution are given in events.jsonl, beside the settings

scripted plays:
  --headless        no window; as fast as the machine allows
  --do "STEPS"      wait 1; tap Door; drag Key to Lock; picture after.png; expect shown Treasure
  --play FILE       the same from a file; docs/plays.md lists all steps
  --film DIR        save the frames that tell the play's story
  --splash          begin with the splash and the first-open popups, as a window does without --level
  --check           check all data and end
)";

Options Options::Parse(int count, char** words) {
    Options options;
    auto stop = [](int code) {
        std::fputs(help, code ? stderr : stdout);
        std::exit(code);
    };
    using Take = std::function<void(const std::string&)>;
    const std::map<std::string, Take> withValue{
        {"--data", [&](auto& value) { options.dataFolders.push_back(value); }},
        {"--home", [&](auto& value) { options.home = value; }},
        {"--services", [&](auto& value) { options.services = value; }},
        {"--level", [&](auto& value) { options.level = value; }},
        {"--language", [&](auto& value) { options.language = value; }},
        {"--do", [&](auto& value) { options.script = value; }},
        {"--play", [&](auto& value) { options.playFile = value; }},
        {"--film", [&](auto& value) { options.filmFolder = value; }},
        {"--seed", [&](auto& value) { options.seed = unsigned(std::atoi(value.c_str())); }},
        {"--size",
         [&](auto& value) {
             if (std::sscanf(value.c_str(), "%fx%f", &options.size.x, &options.size.y) != 2) stop(2);
         }},
    };
    const std::map<std::string, bool*> switches{{"--headless", &options.isHeadless},
                                                {"--splash", &options.showsSplash},
                                                {"--check", &options.isCheck},
                                                {"--verbose", &options.isVerbose},
                                                {"--events", &options.keepsEvents}};

    for (int i = 1; i < count; ++i) {
        std::string word = words[i];
        if (word == "--help") stop(0);
        if (auto found = switches.find(word); found != switches.end()) {
            *found->second = true;
        } else if (auto taker = withValue.find(word); taker != withValue.end() && i + 1 < count) {
            taker->second(words[++i]);
        } else {
            std::fprintf(stderr, "not understood: %s\n", word.c_str());
            stop(2);
        }
    }
    return options;
}
