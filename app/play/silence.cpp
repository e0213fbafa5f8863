/*
 * Walks each winning or losing play of a level in its own copy of the game and collects lines
 * about what gave no answer. Before a gesture, the things in sight are found on a grid; new ones
 * are tapped in a further copy, whose pictures and sounds are compared with those of a copy
 * without the tap. Draggable things are offered to skeletons in the same way. After each frame,
 * the time from an ending to its card is counted. What was tried is remembered outside the copies,
 * so nothing is tried twice in a play.
 */
#include "app/play/silence.h"

#include <algorithm>
#include <cstdio>
#include <map>
#include <set>
#include <sstream>
#include <stdexcept>

#include "app/play/conditions.h"
#include "app/play/gestures.h"
#include "app/play/play.h"
#include "app/play/reach.h"
#include "app/startup.h"
#include "core/acting/by_default.h"
#include "core/davir_game_ctrl.h"
#include "core/level/cut_scene_controller.h"
#include "core/level/level.h"
#include "core/player/level_folders.h"
#include "core/touch/interact_handler.h"
#include "engine/animation/skeleton.h"
#include "engine/base/files.h"
#include "engine/base/format.h"
#include "engine/graphics/camera.h"
#include "engine/platform/device.h"
#include "engine/platform/sound.h"
#include "engine/platform/system.h"
#include "engine/screen/display.h"

namespace {

void Perform(const std::string& gestures) {
    Gestures finger([](double seconds) {
        // Subtracting frames leaves a rounding rest; without the tolerance it could cost one frame
        // more than the gesture lasts.
        for (double left = seconds; left > 1e-6; left -= Startup::frameSeconds) Startup::Step();
    });
    for (auto& step : ParseScript(gestures)) finger.Perform(step);
}

struct Seen {
    Renderer* thing;
    BaseDraggableObject* taken;  // by a finger there; or nullptr
    Vector2 place;               // in the middle of what is seen of it
};

/// On a grid. What lies below the screen's own controls is out of reach.
std::vector<Seen> ThingsInSight(const Object& level) {
    constexpr float step = 0.3f;
    auto dispatcher = level.Get<InteractHandler>();
    const Rect view = Camera::Main()->View();
    std::map<std::pair<Renderer*, BaseDraggableObject*>, size_t> known;
    std::vector<std::vector<Vector2>> places;
    std::vector<Seen> all;
    for (float y = view.min.y + step / 2; y < view.max.y; y += step)
        for (float x = view.min.x + step / 2; x < view.max.x; x += step) {
            const Vector2 place{x, y};
            auto control = input.ControlAt(place);
            auto thing = control && !control->object->IsInside(level) ? nullptr : Acting::ThingAt(level, place);
            if (!thing) continue;
            auto taken = dispatcher ? dispatcher->Pick<BaseDraggableObject>(place) : nullptr;
            // The index is the one a new entry is about to get; a known pair keeps its old one.
            // The map is sorted by address, so the results stand in `all`, in the order of the
            // scan.
            const auto [entry, isNew] = known.emplace(std::pair(thing, taken), all.size());
            if (isNew) {
                all.push_back({thing, taken, {}});
                places.emplace_back();
            }
            places[entry->second].push_back(place);
        }
    for (size_t i = 0; i < all.size(); ++i) {
        Vector2 sum;
        for (auto place : places[i]) sum += place;
        const Vector2 middle = sum / float(places[i].size());
        // The mean itself may miss the thing, as in the hole of a ring, so the sampled place
        // nearest to it is taken. Places at x = 0, 0.3 and 1.5 have their mean at 0.6, and 0.3 is
        // chosen.
        all[i].place = *std::ranges::min_element(places[i], {}, [&](auto place) { return Distance(place, middle); });
    }
    return all;
}

class Silence {
  public:
    Silence() { sketch.OnlySum(); }

    /// Call before each gesture of the play.
    void TouchWhatIsNew(const PlayStep& next) {
        auto level = DavirGameCtrl::CurrentLevel();
        if (!level || !Conditions::TakesInput()) return;
        line = next.line;
        display.Draw(sketch);  // what this finds out about the pictures is known in all copies
        const auto all = ThingsInSight(*level->object);
        std::string untouched;
        for (auto& seen : all) {
            // Marked before the result is known: a thing gets one tap in a play, even if it is
            // listed again with another `taken`.
            if (!touched.insert(seen.thing).second) continue;
            // Made only when something new is there, then shared by the whole round, as the
            // walking game stands still meanwhile. Empty means not yet made, for each look adds at
            // least a line break.
            if (untouched.empty()) untouched = After([] {});
            const std::string tap = "tap " + Pixels(seen.place);
            if (IsSame(untouched, seen, [&] { return Perform(tap), true; }))
                Report(*seen.thing->object, "is silent: " + tap);
        }
        for (auto& seen : all)
            if (seen.taken) OfferToEverybody(seen, all);
    }

    /// Call after each frame.
    void TimeEnding() {
        constexpr double longest = 8;
        auto level = DavirGameCtrl::CurrentLevel();
        // Once the card was seen nothing is counted or reported again, so a play gets at most one
        // such line.
        if (hasCard || !level || !level->IsEnding()) return;
        hasCard = UICtrl::Instance->IsOpen(PopupState::Win) || UICtrl::Instance->IsOpen(PopupState::Lose);
        const bool isComic = !level->object->GetAllBelow<CutSceneController>(false).empty();
        if (!hasCard && !isComic) ending += Startup::frameSeconds;
        if (hasCard && ending > longest)
            findings += Format(" {0:0.0} seconds from the {1} to its card\n", ending, level->IsLost() ? "loss" : "win");
    }
    void AwaitCard() {
        constexpr int longest = 60 * 60;  // frames
        // The play may run out before the card opens. Without a counted ending there is nothing to
        // wait for; the limit keeps a card that never comes from holding up the check. The walk's
        // afterFrame does not run here, hence the call of TimeEnding.
        for (int frame = 0; ending > 0 && !hasCard && frame < longest; ++frame) {
            Startup::Step();
            TimeEnding();
        }
    }

    /// A line each, which begins with that of the play.
    const std::string& Findings() const { return findings; }

  private:
    static constexpr const char* flyingBack = "swish";  // of every refused thing, and no answer to anybody
    // With five frames between them, eight looks cover 40 frames, two thirds of a second at 60
    // frames a second.
    static constexpr int looks = 8;                     // as long as an answer may take to begin

    std::string Look() {
        constexpr int framesBetween = 5;
        std::string all = display.Draw(sketch) ? std::to_string(sketch.Sum()) : "";
        for (auto& sound : Sound::Playing())
            if (sound != flyingBack) all += " " + sound;
        // Stepping comes after the sampling, so the first look shows the moment right after the
        // act.
        Startup::Step(framesBetween);
        return all + "\n";
    }

    static std::string InCopy(const std::function<std::string()>& call) {
        auto result = System::InCopy(call);
        if (!result) throw std::runtime_error("a copy of the game broke down");
        return *result;
    }

    /// What is seen and heard after this.
    std::string After(const std::function<void()>& act) {
        return InCopy([&] {
            ActFor(act);
            std::string all;
            for (int look = 0; look < looks; ++look) all += Look();
            return all;
        });
    }
    /// Whether the same is seen and heard after this. False when it could not be done, or the thing was only passing.
    bool IsSame(std::string_view expected, const Seen& seen, const std::function<bool()>& act) {
        auto isStillThere = [&] {
            auto level = DavirGameCtrl::CurrentLevel();
            return level && Acting::ThingAt(*level->object, seen.place) == seen.thing;
        };
        return InCopy([&]() -> std::string {
                   bool isDone = false;
                   ActFor([&] { isDone = act(); });
                   if (!isDone) return "";
                   for (auto rest = expected; !rest.empty();) {
                       const std::string look = Look();
                       // Each look ends in a line break, so a sum of 12 cannot pass for the
                       // beginning of 123. The first difference ends the copy's work early.
                       if (!rest.starts_with(look)) return "";
                       rest.remove_prefix(look.size());
                   }
                   // A thing that has left its place meanwhile is not called silent.
                   return isStillThere() ? "same" : "";
               }) == "same";
    }
    /// Takes as long as a tap, or longer.
    static void ActFor(const std::function<void()>& act) {
        constexpr double tap = 0.08;  // a little less than its five frames
        // An empty act is stretched too: at 60 frames a second, four frames make 0.067 and five
        // make 0.083, so it lasts five. The looks after it then begin at the same moment as those
        // after a tap of that length, and can be compared.
        const double begun = device.Now();
        act();
        while (device.Now() < begun + tap) Startup::Step();
    }

    /// Compared with a drag that the game itself has cancelled, for that is answered by nobody.
    void OfferToEverybody(const Seen& seen, const std::vector<Seen>& all) {
        std::string unanswered;
        for (auto& somebody : all) {
            auto& who = *somebody.thing->object;
            // Only skeletons count as somebody. Left out are those that the same drag would take
            // up, and those that are part of the dragged object or its display.
            if (!dynamic_cast<Skeleton*>(somebody.thing) || somebody.taken == seen.taken ||
                who.IsInside(*seen.taken->object) || who.IsInside(seen.taken->Display()))
                continue;
            if (!offered.emplace(seen.taken, somebody.thing).second) continue;
            // No step here lifts the finger: the drag has to be still under way when it is
            // cancelled or asked about, and letGo ends it.
            const std::string drag = "press " + Pixels(seen.place) + "; move to " + Pixels(somebody.place) + " 0.1";
            auto letGo = [&] {
                constexpr int framesToReturn = 2;
                input.Release(0, Camera::OnScreen(somebody.place));
                Startup::Step(framesToReturn);
            };
            if (unanswered.empty())
                unanswered = After([&] {
                    Perform(drag);
                    // Before the release, which then finds no drag to be answered.
                    DavirGameCtrl::CurrentLevel()->ResetInteractHandler();
                    letGo();
                });
            const bool isSilent = IsSame(unanswered, seen, [&] {
                Perform(drag);
                // Asked before letGo, which ends the drag. If the thing was not taken up, IsSame
                // gives false and nothing is reported.
                const bool isTaken = seen.taken->IsBeingDragged();
                letGo();
                return isTaken;
            });
            if (isSilent) Report(*seen.taken->object, "gets no answer from " + who.name + ": " + drag);
        }
    }

    void Report(const Object& thing, const std::string& what) {
        // The slash keeps a neighbour's path whole: below "A/B", "A/B/Lamp" becomes "Lamp", but
        // "A/B2/Lamp" stays.
        const std::string level = DavirGameCtrl::CurrentLevel()->object->Path() + "/", path = thing.Path();
        findings += Format("{0}: {1} {2}\n", line, path.starts_with(level) ? path.substr(level.size()) : path, what);
    }

    Painter sketch;
    std::set<const Renderer*> touched;
    std::set<std::pair<const BaseDraggableObject*, const Renderer*>> offered;
    std::string findings;
    int line = 0;
    double ending = 0;  // seconds, without comics
    bool hasCard = false;
};

/// A loss is only timed: what is to be seen on the way was seen on the way to the win.
std::string FindingsOf(const std::string& folder, const std::string& play) {
    Startup::Launch({.level = folder});
    Silence silence;
    Play::Setup walk{.file = *Files::Find(LevelFolders::File(folder, play)),
                     .afterFrame = [&] { silence.TimeEnding(); }};
    if (play == "win.play") walk.beforeGesture = [&](auto& next) { silence.TouchWhatIsNew(next); };
    const bool hasPassed = Play(walk).Run();
    silence.AwaitCard();
    return silence.Findings() + (hasPassed ? "" : " the play fails\n");
}

}  // namespace

bool CheckSilence(const std::string& folder) {
    std::string all;
    for (auto& play : Files::NamesIn("levels/" + folder)) {
        // Takes "win.play", "lose.play" and "lose2.play", but not "winter.play".
        if (!play.ends_with(".play") || !(play.starts_with("win.") || play.starts_with("lose"))) continue;
        // The launch happens inside the copy, so the next play finds the scene empty again.
        const auto findings = System::InCopy([&] { return FindingsOf(folder, play); });
        // Findings begin with a line number or a blank, so the colon added below fits both:
        // "win.play:12: ..." and "win.play: 9.0 seconds ...".
        std::istringstream lines(findings.value_or(" the game broke down\n"));
        for (std::string line; std::getline(lines, line);) all += folder + "/" + play + ":" + line + "\n";
    }
    std::fputs(all.c_str(), stdout);
    return all.empty();
}
