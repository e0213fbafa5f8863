/*
 * Turns the command line into Options and ends the program at the first thing it cannot accept.
 * Parse looks up each word in two tables, one of plain switches and one of options that take the
 * next word as their value; values that are not plain text pass through small readers that refuse
 * bad input with a hint at what is allowed. Validate comes after all words are read, so the
 * options may stand in any order.
 */
#include "app/options.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <map>

#include "engine/base/format.h"
#include "engine/base/nearest.h"
#include "engine/base/numbers.h"
#include "engine/graphics/bitmap.h"
#include "engine/screen/display.h"

// A macro rather than a constant, because neighbouring string literals are joined by the compiler:
// that puts the one list into the help and into the message that refuses a language. A code added
// here is accepted by the check too.
#define LANGUAGES "en vi id hi tl ru th es pt tr ja ko ar fr de"

// The raw string is closed and opened again around LANGUAGES, since a macro is not expanded inside
// a literal.
static const char* const help = R"(options:
  --level PATH      begin with this level, such as Level52 or LevelStory/Level1; drafts too
  --language CODE   )" LANGUAGES R"(
  --size WxH        of the window in pixels, such as 1080x1920
  --home DIR        the player's settings and caches; by default in the user's data folder
  --data DIR        a data folder; ./dev gives the authored and the generated one
  --services FILE   addresses and keys of the outside services, in place of data/services.yaml
  --ads KINDS       all, rewarded, none, or faulty: all, from networks that lose, refuse and delay them; by default
                    all in a window, and rewarded in a scripted play
  --seed N          seed of the random numbers
  --verbose         log debug lines too
  --events          write what analytics and attribution are given to events.jsonl in the home folder

scripted plays:
  --headless        no window; as fast as the machine allows, and in a temporary home unless --home is given
  --do "STEPS"      wait 1; tap Door; drag Key to Lock; picture after.png; expect shown Treasure
  --play FILE       the same from a file; docs/plays.md lists all steps
  --film DIR        save the frames that tell the play's story
  --record FILE     write what was seen and heard in each frame, and the touches
  --repeat FILE     play the touches of a record again, and tell where something else is seen or heard; --film saves
                    such frames, or those of the seconds that --do names
  --splash          begin with the splash and the first-open popups, as a window does without --level
  --hints SECONDS   play --level astray so long, and win from there by its hints alone; 0: a few times; with --do only
                    from where these steps lead
  --check           check all data, or that of --level and what keeps silent there, and end

controls in a window:
  mouse             the finger; its wheel zooms
  Space             shake the device
  arrow keys        tilt it
  U                 hold it upside down
  C                 plug it in or out
)";

// Does not return, which is why the readers below may end with a call to it where a value would be
// due.
void RefuseToStart(const std::string& reason) {
    std::fprintf(stderr, "%s\n", reason.c_str());
    std::exit(2);
}

static Vector2 ReadSize(const std::string& text) {
    if (auto size = Display::ParseSize(text)) return *size;
    // The longest side stands for both width and height, so the last argument is used twice in the
    // message.
    RefuseToStart(Format("--size {0}: give WxH in pixels, from {1}x{2} to {3}x{3}", text,
                         int(Display::smallestWindow.x), int(Display::smallestWindow.y), Bitmap::longestSide));
}

static unsigned ReadSeed(const std::string& text) {
    // Read as a signed int, so that a negative number is recognised and refused instead of
    // wrapping round to a large seed.
    auto seed = ParseNumber<int>(text);
    if (!seed || *seed < 0) RefuseToStart("--seed " + text + ": give a whole number from 0 up");
    return unsigned(*seed);
}

// Takes whole seconds only, although the result is a double. 0 is allowed and differs from leaving
// the option out: it gives an optional that holds 0.
static double ReadSeconds(const std::string& text) {
    auto seconds = ParseNumber<int>(text);
    if (!seconds || *seconds < 0) RefuseToStart("--hints " + text + ": give whole seconds from 0 up");
    return *seconds;
}

// The names must match exactly; there is no fallback to a default for a misspelt one.
static Startup::Ads ReadAds(const std::string& text) {
    if (text == "all") return Startup::Ads::All;
    if (text == "rewarded") return Startup::Ads::Rewarded;
    if (text == "none") return Startup::Ads::None;
    if (text == "faulty") return Startup::Ads::Faulty;
    RefuseToStart("--ads " + text + ": choose one of all rewarded none faulty");
}

static void Validate(const Options& options) {
    // With an error code the file tests do not throw: a folder that cannot be looked at simply
    // counts as missing.
    std::error_code ignored;
    for (auto& folder : options.dataFolders)
        if (!std::filesystem::is_directory(folder, ignored))
            RefuseToStart("--data " + folder + ": there is no such folder");
    if (!options.playFile.empty() && !std::filesystem::is_regular_file(options.playFile, ignored))
        RefuseToStart("--play " + options.playFile + ": there is no such file");
    // Whole codes are compared, so "e" is refused although it is a part of "en". An empty language
    // means that none was given.
    if (!options.language.empty() && std::ranges::count(Split(LANGUAGES, ' '), options.language) == 0)
        RefuseToStart("--language " + options.language + ": choose one of " LANGUAGES);
    // With --hints, the steps of --do only lead to where the hints begin, so they do not make a
    // scripted play and need no --headless. --play and --film do in any case.
    const bool isScripted =
        (!options.script.empty() && !options.hintSeconds) || !options.playFile.empty() || !options.filmFolder.empty();
    if (options.hintSeconds && options.level.empty()) RefuseToStart("--hints needs --level");
    if (isScripted && !options.isHeadless) RefuseToStart("--do, --play and --film need --headless");
}

Options Options::Parse(int count, char** words) {
    Options options;
    using Take = std::function<void(const std::string&)>;
    // The handlers write straight into the local options by reference, so the table must not
    // outlive this call. --data adds a folder each time and keeps their order; for the others a
    // repeated option replaces the earlier value.
    const std::map<std::string, Take> withValue{
        {"--data", [&](auto& value) { options.dataFolders.push_back(value); }},
        {"--home", [&](auto& value) { options.home = value; }},
        {"--services", [&](auto& value) { options.services = value; }},
        {"--level", [&](auto& value) { options.level = value; }},
        {"--language", [&](auto& value) { options.language = value; }},
        {"--do", [&](auto& value) { options.script = value; }},
        {"--play", [&](auto& value) { options.playFile = value; }},
        {"--film", [&](auto& value) { options.filmFolder = value; }},
        {"--record", [&](auto& value) { options.recordFile = value; }},
        {"--repeat", [&](auto& value) { options.repeatFile = value; }},
        {"--seed", [&](auto& value) { options.seed = ReadSeed(value); }},
        {"--ads", [&](auto& value) { options.ads = ReadAds(value); }},
        {"--size", [&](auto& value) { options.size = ReadSize(value); }},
        {"--hints", [&](auto& value) { options.hintSeconds = ReadSeconds(value); }},
    };
    // Switches are kept as pointers to their fields, so a new one needs only a field and a line
    // here. They can only be turned on.
    const std::map<std::string, bool*> switches{{"--headless", &options.isHeadless},
                                                {"--splash", &options.showsSplash},
                                                {"--check", &options.isCheck},
                                                {"--verbose", &options.isVerbose},
                                                {"--events", &options.keepsEvents}};

    // Starts at 1 because the first word is the program's own name.
    for (int i = 1; i < count; ++i) {
        std::string word = words[i];
        // Ends at once, whatever follows; words before it have already been read and may have been
        // refused.
        if (word == "--help") {
            std::fputs(help, stdout);
            std::exit(0);
        }
        if (auto found = switches.find(word); found != switches.end()) {
            *found->second = true;
        } else if (auto taker = withValue.find(word); taker != withValue.end() && i + 1 < count) {
            // The next word is taken as it is, even if it looks like an option: "--do --check"
            // makes "--check" the script. Advancing i keeps the loop from reading the value as an
            // option of its own.
            taker->second(words[++i]);
        } else {
            // A known option comes here only as the last word, as in a line that ends with --seed.
            if (withValue.contains(word)) RefuseToStart(word + " needs a value");
            // The nearest name is sought in both tables, so a misspelt switch gets a suggestion as
            // well as a misspelt option with a value.
            RefuseToStart(word + ": no such option; --help lists them" +
                          Nearest(word).Among(withValue).Among(switches).Question());
        }
    }
    Validate(options);
    return options;
}
