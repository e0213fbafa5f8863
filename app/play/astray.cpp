/*
 * Searches for states of a level from which its help does not lead to the win. This process plays
 * only the opening; each try runs in a copy, which goes astray, follows one kind of help and
 * returns its outcome as text. A copy that dies returns nothing, so its finding is pieced together
 * from what it printed. What the copies learn is merged here for later tries. A new fault of a
 * random try is shortened by replaying fewer moves, then printed as a play.
 */
#include "app/play/astray.h"

#include <chrono>
#include <cstdio>
#include <optional>
#include <set>

#include "app/play/following.h"
#include "app/play/hands.h"
#include "app/startup.h"
#include "core/items/find_object_level.h"
#include "core/player/level_folders.h"
#include "engine/base/files.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/platform/system.h"

namespace {

/// What the level's plays do: each gesture is one move, and so is all that happens from a press to its release.
Steps MovesOf(const std::string& folder) {
    // `held` gathers the steps from a press to its release, so that "press A", "wait 1", "release"
    // become the one move "press A; wait 1; release". Outside a press, only gestures are kept.
    Steps moves;
    for (auto& file : Files::NamesIn("levels/" + folder)) {
        if (!file.ends_with(".play")) continue;
        std::string held;
        for (auto& step : ParseScript(Files::Read(*Files::Find(LevelFolders::File(folder, file))).value_or(""))) {
            const bool isPress = step.words[0] == "press", isRelease = step.words[0] == "release";
            if (isPress)
                held = step.text;
            else if (!held.empty())
                held += "; " + step.text;
            else if (Gestures::IsGesture(step))
                moves.push_back(step.text);
            if (isRelease) moves.push_back(std::exchange(held, ""));
        }
    }
    return moves;
}

/// What the levels of this kind offer to who has gone astray.
std::vector<Help> HelpsOf(const Level& level) {
    if (dynamic_cast<const FindObjectLevel*>(&level)) return {Help::Hints, Help::None};
    if (!DavirGameCtrl::HasHintList()) return {Help::Hints};
    // A try picks by its seed modulo the size of the list, so what stands here twice gets twice
    // the share: two tries in five. The list must not be empty.
    return {Help::Hints, Help::RestOfSolution, Help::Hand, Help::ReadHints, Help::RestOfSolution};
}

// `problem` also serves as the identity of a fault: findings with equal texts count as the same
// one.
struct Finding {
    Steps moves;          // that led there
    Steps followed;       // what the help said then
    std::string problem;  // empty: there is none
    std::string report;   // of the sanitizers, when the game broke down

    bool IsFault() const { return !problem.empty(); }
    bool IsBreakdown() const { return !report.empty(); }
    /// Nobody needed help any more.
    bool IsLevelOver() const { return !IsFault() && followed.empty(); }
};

/// What a copy of the game tells of its try.
struct Outcome {
    Finding finding;
    std::string learnt;  // see Ways

    // One step to a line, four parts with form feeds between them, so no step may hold a line
    // break and no part a form feed. `report` is left out, as it is filled only when no text came
    // back.
    std::string ToText() const {
        return Join(finding.moves, "\n") + "\f" + Join(finding.followed, "\n") + "\f" + finding.problem + "\f" + learnt;
    }
    static Outcome FromText(std::string_view text) {
        // Empty lines are dropped so that an empty list comes back empty, which IsLevelOver relies
        // on.
        auto steps = [](std::string_view lines) {
            Steps all;
            for (auto line : Split(lines, '\n'))
                if (!line.empty()) all.emplace_back(line);
            return all;
        };
        auto parts = Split(text, '\f');
        return {{steps(parts[0]), steps(parts[1]), std::string(parts[2]), ""}, std::string(parts[3])};
    }
};

/// Without the last gesture, and what came of it.
Steps TakenBack(Steps moves) {
    auto isGesture = [](const std::string& step) { return Gestures::IsGesture(ParseScript(step)[0]); };
    const auto last = std::find_if(moves.rbegin(), moves.rend(), isGesture);
    // `last` runs backwards; `last.base() - 1` is the forward iterator to the same step. Of "tap
    // A", "wait 1", "tap B", "wait 2" the first two stay. Without a gesture, nothing stays.
    moves.erase(last == moves.rend() ? moves.begin() : last.base() - 1, moves.end());
    return moves;
}

/// Whether this line of a stack lies in what is on trial, not in a library or in what plays here.
bool IsOfGame(std::string_view frame) {
    constexpr std::string_view layers[] = {"/engine/", "/sdk/", "/core/", "/ui/", "/levels/"};
    auto names = [&](std::string_view folder) { return frame.find(folder) != frame.npos; };
    return !names("/c++/") && std::ranges::any_of(layers, names);
}

// Builds the finding of a copy that died. Its moves are all the steps that the player told, those
// of the help among them, so `followed` stays empty.
Finding Breakdown(const std::string& lastWords) {
    Finding finding{.moves = Player::Told(lastWords)};
    std::string reason;  // as the sanitizers sum it up, or an assertion
    for (auto line : Split(lastWords, '\n')) {
        if (line.empty() || Player::IsTold(line)) continue;
        // AddressSanitizer prints its summary before this memory dump, so the reason has been read
        // by now.
        if (line.starts_with("Shadow bytes")) break;
        if (line.starts_with("    #") && !IsOfGame(line)) continue;
        finding.report += std::string(line) + "\n";
        if (reason.empty() && (line.starts_with("SUMMARY: ") || line.find("ssertion") != line.npos)) reason = line;
    }
    finding.problem = "the game breaks down" + (reason.empty() ? "" : ": " + reason);
    return finding;
}

class Search {
  public:
    explicit Search(const AstrayOptions& options) : options(options), moves(MovesOf(options.folder)) {}

    bool Run() {
        Startup::Launch({.level = options.folder});
        // Open comes first, as Learn plays the steps that it leaves over. The clock starts after
        // both, so a time limit covers only the tries.
        Open();
        Learn();
        begun = std::chrono::steady_clock::now();
        const auto helps = HelpsOf(*DavirGameCtrl::CurrentLevel());
        const int tries = options.script.empty() ? GoAstray(helps) : FollowScript(helps);
        std::printf("%s: %d tries in %.0f seconds; findings: %d\n", options.folder.c_str(), tries, Seconds(),
                    int(problems.size()));
        return problems.empty();
    }

  private:
    double Seconds() const { return std::chrono::duration<double>(std::chrono::steady_clock::now() - begun).count(); }
    /// A test is content with one finding.
    bool GoesOn(int tries) const {
        // With a time limit the search goes on past its findings, whatever the number of tries.
        // Without one, a finding from the try before GoAstray's loop already ends it, with a count
        // of 0.
        return options.seconds > 0 ? Seconds() < options.seconds : tries < options.tries && problems.empty();
    }

    /// With each kind of help. Returns the number of tries.
    int FollowScript(const std::vector<Help>& helps) {
        const std::set<Help> kinds(helps.begin(), helps.end());
        for (auto help : kinds) Note(0, Repeat({options.script}, help, 0));
        return int(kinds.size());
    }
    int GoAstray(const std::vector<Help>& helps) {
        // Without texts there is no solution for sale.
        Note(0, Repeat({}, DavirGameCtrl::HasHintList() ? Help::Solution : helps[0], 0));
        int tries = 0;
        for (; GoesOn(tries); ++tries) {
            const unsigned seed = options.seed.value_or(1) + unsigned(tries);
            const Help help = helps[seed % helps.size()];
            auto finding = Try([&](Player& player) { Hands(player, moves, seed).Run(steps); }, help, seed);
            // The moves alone ended the level, so the help was not put to the test. One gesture
            // earlier it gets a single second chance.
            if (finding.IsLevelOver()) finding = Repeat(TakenBack(finding.moves), help, seed);
            if (finding.IsFault() && !problems.contains(finding.problem))
                Note(seed, Shorten(std::move(finding), help, seed));
        }
        return tries;
    }

    /// As win.play does, until the level takes its first touch.
    void Open() {
        steps = ParseScript(Files::Read(*Files::Find(LevelFolders::File(options.folder, "win.play"))).value_or(""));
        Play play({});
        size_t next = 0;
        for (; next < steps.size(); ++next) {
            // Gestures that come before the level takes input are part of the opening; the first
            // one after that stays in `steps`.
            if (Gestures::IsGesture(steps[next]) && Conditions::TakesInput()) break;
            if (!Gestures::IsGesture(steps[next]) && steps[next].words[0] != "wait") continue;
            play.RunStep(steps[next]);
            opening.push_back(steps[next].text);
        }
        steps.erase(steps.begin(), steps.begin() + long(next));
    }

    void Learn() {
        if (auto file = Files::Find(LevelFolders::File(options.folder, "hints.txt")))
            ways.AddText(Files::Read(*file).value_or(""), true);
        // Played in a copy, so that the level here stays at its first touch. If the copy dies,
        // nothing is added.
        ways.AddText(System::InCopy([&] { return LearnFrom(steps).ToText(); }).value_or(""));
    }

    Finding Try(const std::function<void(Player&)>& goAstray, std::optional<Help> help, unsigned seed) {
        std::string lastWords;
        auto result = System::InCopy(
            [&] {
                std::string error;
                ListenToLog([&](LogLevel level, std::string_view text) {
                    if (level == LogLevel::Error && error.empty()) error = text;
                });
                Player player(Player::Tells::EachStep);
                goAstray(player);
                Outcome outcome{{.moves = player.done}, ""};
                player.done.clear();
                if (!IsOver() && help && error.empty())
                    outcome.finding.problem = Follower(player, ways, steps, *help, seed).Run();
                // Taken before the closing fidget, which would otherwise look like followed help
                // and mislead IsLevelOver.
                outcome.finding.followed = player.done;
                if (IsOver()) player.Do(Format("fidget 8 {0}", seed));  // an ending can break down, too
                if (!error.empty()) outcome.finding.problem = "an error is logged: " + error;
                outcome.learnt = ways.ToText();
                return outcome.ToText();
            },
            &lastWords);
        if (!result) return Breakdown(lastWords);
        auto outcome = Outcome::FromText(*result);
        // The copy's own `ways` are gone with it, so they are merged from its text.
        ways.AddText(outcome.learnt);
        return outcome.finding;
    }

    Finding Repeat(const Steps& astray, std::optional<Help> help, unsigned seed) {
        return Try(
            [&](Player& player) {
                player.Do(Join(astray));
                player.LetGo();
            },
            help, seed);
    }

    /// Leaves out what is not needed, as long as anything is still wrong.
    Finding Shorten(Finding finding, Help help, unsigned seed) {
        constexpr int mostTries = 40;
        int tries = 0;
        // Tries to drop pieces of half the list, then ever smaller ones: for 8 moves the sizes are
        // 4, 2 and 1. The lower bound lets a single move be tried, too, where the half would be 0.
        for (size_t size = std::max<size_t>(1, finding.moves.size() / 2); size > 0; size /= 2)
            for (size_t i = 0; i < finding.moves.size() && tries < mostTries;) {
                Steps fewer = finding.moves;
                fewer.erase(fewer.begin() + long(i), fewer.begin() + long(std::min(i + size, fewer.size())));
                ++tries;
                // The moves of a breakdown already contain the steps of the help, so no Follower
                // runs after them.
                auto again = Repeat(fewer, finding.IsBreakdown() ? std::nullopt : std::optional(help), seed);
                // Another problem does not count as success. After a success `i` stays, because
                // the next moves have slid into the gap.
                if (again.problem == finding.problem)
                    finding = std::move(again);
                else
                    i += size;
            }
        return finding;
    }

    void Note(unsigned seed, const Finding& finding) {
        if (!finding.IsFault() || !problems.insert(finding.problem).second) return;
        // The copies began after the opening, so a play that starts from scratch needs it in
        // front.
        Steps all = opening;
        all.insert(all.end(), finding.moves.begin(), finding.moves.end());
        std::string play = Join(Merged(all));
        if (!finding.followed.empty()) play += "; hint; " + Join(Merged(finding.followed)) + "; hint";
        const std::string start = options.folder + (options.seed ? Format(" --seed {0}", *options.seed) : "");
        std::printf("%s: seed %u: %s\n    ./dev play --headless --level %s --do \"%s\"\n%s", options.folder.c_str(),
                    seed, finding.problem.c_str(), start.c_str(), play.c_str(), finding.report.c_str());
        std::fflush(stdout);
    }

    const AstrayOptions options;
    const Steps moves;
    std::vector<PlayStep> steps;  // of win.play, from the first touch on
    Steps opening;
    Ways ways;
    std::set<std::string> problems;  // that were reported
    std::chrono::steady_clock::time_point begun;
};

}  // namespace

bool CheckHints(const AstrayOptions& options) { return Search(options).Run(); }
