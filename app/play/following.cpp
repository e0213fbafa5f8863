/*
 * Plays a level by doing what its hints ask for, and puts into words where that fails. LearnFrom
 * runs a solution and notes, by hint key, the steps that came before a hint was passed or while it
 * was offered. Follower::Run goes round in a loop: Ask waits for a hint, WaysOf gathers what could
 * be done for it, one way is done, and Settle waits for the scene to move on. Without a hint
 * TakeHelpInScene uses the help button; Help::None goes through PlayOn instead. What Uncover finds
 * goes into the caller's Ways and so outlives the Follower.
 */
#include "app/play/following.h"

#include <algorithm>
#include <stdexcept>

#include "core/items/find_object_level.h"
#include "core/touch/reactions.h"
#include "engine/base/format.h"
#include "engine/base/numbers.h"
#include "engine/platform/system.h"
#include "engine/widgets/button.h"
#include "sdk/foundation/mutil_language.h"

static constexpr std::string_view opener = "opens ";

// What is known

void Ways::Add(const std::string& key, std::string steps, bool isStated) {
    // A stated key takes no learnt ways. What is learnt loses its leading waits: "wait 1; tap
    // Door" becomes "tap Door", and a lone "wait 1" becomes empty, as without a "; " the erase
    // runs to the end.
    if (stated.contains(key) && !isStated) return;
    while (!isStated && steps.starts_with("wait ")) steps.erase(0, std::min(steps.find("; "), steps.size() - 2) + 2);
    // Makes the entry even when no steps are left. WaysOf relies on it: it reads the list of a
    // stated key without looking whether there is one.
    auto& known = byKey[key];
    if (!steps.empty() && !std::ranges::count(known, steps)) known.push_back(steps);
}

std::string Ways::ToText() const {
    std::string text;
    for (auto& [key, ways] : byKey)
        for (auto& way : ways) text += key + ": " + way + "\n";
    for (auto& [key, steps] : openers)
        for (auto& one : steps) text += std::string(opener) + key + ": " + one + "\n";
    return text;
}

void Ways::AddText(std::string_view text, bool isStated) {
    for (auto line : Split(text, '\n')) {
        // A # begins a remark only after a space, so a name such as Egg#2 stays whole.
        if (const auto comment = line.find(" #"); comment != line.npos) line = line.substr(0, comment);
        const auto colon = line.find(": ");
        if (line.starts_with('#') || colon == line.npos) continue;
        const std::string key(line.substr(0, colon));
        if (key.starts_with(opener)) {
            openers[key.substr(opener.size())].emplace(line.substr(colon + 2));
            continue;
        }
        if (isStated) stated.insert(key);
        Add(key, std::string(line.substr(colon + 2)), isStated);
    }
}

static std::set<std::string> PassedKeys() {
    std::set<std::string> keys;
    auto level = DavirGameCtrl::CurrentLevel();
    for (auto hint : level ? level->GetHints() : std::vector<Hint*>())
        if (hint->IsPassed) keys.insert(hint->Key());
    return keys;
}

namespace {
/// What a play does when a hint is passed, or while one is offered.
class Lesson {
  public:
    // Called before the step runs, so that a gesture is put down to the hint on offer at that
    // moment. Waits join an offer only once a gesture has begun it.
    void Before(const PlayStep& step) {
        const bool isGesture = Gestures::IsGesture(step);
        if (!isGesture && step.words[0] != "wait") return;
        if (isGesture) NoteOffer();
        if (isGesture || !during.empty()) during.push_back(step.text);
        since.push_back(step.text);
    }
    void After() {
        const size_t before = passed.size();
        for (auto& one : PassedKeys())
            if (passed.insert(one).second) NotePassed(one);
        // Cleared only after each new key has been noted, so two hints passed by one step both get
        // the same steps.
        if (passed.size() > before) since.clear();
    }
    Ways Learnt() {
        offered.Add(key, Join(during));
        passing.AddText(offered.ToText());
        return passing;
    }

  private:
    void NoteOffer() {
        auto hint = DavirGameCtrl::CurrentLevel()->GetHint();
        const std::string now = hint ? hint->Key() : "";
        if (now != key) offered.Add(std::exchange(key, now), Join(std::exchange(during, {})));
    }
    void NotePassed(const std::string& one) {
        // The last step may be enough, or it may need what led up to it, so several lengths are
        // kept. After four steps these are the last 1, 3, 4 and 4, of which Add drops the repeated
        // one.
        for (size_t count : {1, 3, 5, 9})
            passing.Add(one, Join(Steps(since.end() - long(std::min(count, since.size())), since.end())));
    }

    Ways passing, offered;
    // Hints passed before the lesson began are not credited to its steps.
    std::set<std::string> passed = PassedKeys();
    std::string key;  // of the hint that is offered
    Steps during;     // its offer
    Steps since;      // the last hint was passed
};
}  // namespace

Ways LearnFrom(const std::vector<PlayStep>& steps) {
    Lesson lesson;
    Play play({});
    try {
        for (size_t i = 0; i < steps.size() && !IsOver(); ++i) {
            lesson.Before(steps[i]);
            play.RunStep(steps[i]);
            lesson.After();
        }
    } catch (const std::exception&) {  // the play's own test tells
    }
    return lesson.Learnt();
}

static std::string Quoted(const std::string& key) {
    return Format("{0}, \"{1}\",", key, MutilLanguage::getStringWithKeyNormal(key));
}

/// What has been done so far.
static std::string State() {
    std::string state;
    for (auto& passed : PassedKeys()) state += " " + passed;
    auto level = dynamic_cast<StagedLevel*>(DavirGameCtrl::CurrentLevel());
    return state + Format(" {0}", level ? level->currentPoint : 0);
}

// Following

std::string Follower::Run() {
    constexpr size_t mostTries = 6;
    if (help == Help::None) return PlayOn();
    while (player.AwaitTurn()) {
        const std::string now = Ask();
        if (IsOver()) break;
        if (now.empty() && !TakeHelpInScene()) return "there is no hint";
        if (now.empty()) continue;
        ++asked[now];
        // Counts by hint and progress together, so a hint told again after something has changed
        // starts afresh. Each entry is the number of steps done by then.
        auto& been = before[now + State()];
        been.push_back(player.done.size());
        // The third time in the same state makes Uncover search anew instead of taking what helped
        // before.
        const auto known = WaysOf(now, been.size() > 2);
        if (std::ranges::count(known, "lost")) return "";
        if (known.empty() && help != Help::RestOfSolution) return Quoted(now) + ": nobody knows how to follow it";
        if (been.size() > mostTries) {
            // With counts of 4, 7, 10 and so on the steps are cut to 7: the first try stays, the
            // repeats go.
            player.done.resize(been[1]);  // once shows it
            return Quoted(now) + " leads nowhere";
        }
        // What cannot be done now is no try, nor is a thing taken up that has nowhere to go.
        const auto done = long(player.done.size());
        auto isIdle = [](auto& step) { return step.starts_with("press ") || step == "release"; };
        auto hasTried = [&] { return !std::all_of(player.done.begin() + done, player.done.end(), isIdle); };
        // Each telling starts one way further: with three ways the second starts at index 1, then
        // goes on to 2 and 0 until something other than a press or release has been done.
        for (size_t i = 0; i < known.size() && !hasTried(); ++i) player.Do(known[(been.size() - 1 + i) % known.size()]);
        hasFollowed |= hasTried();
        Settle(now);
    }
    return Outcome();
}

/// Of levels where nothing but paid help could tell what is missing. Who is stuck there taps everything.
std::string Follower::PlayOn() {
    constexpr int mostRounds = 3;
    std::string state;
    for (int rounds = 0; rounds < mostRounds; ++rounds) {
        // The old state is compared with the new one. Progress starts the count again, so the loop
        // ends after three rounds in a row that began in the same state.
        if (std::exchange(state, State()) != state) rounds = 0;
        Steps moves;
        for (auto& step : rightWay)
            if (Gestures::IsGesture(step) && IsInLevel(step)) moves.push_back(step.text);
        std::ranges::copy(TapsInReach(), std::back_inserter(moves));
        for (auto& move : moves) {
            if (!player.AwaitTurn()) return Outcome();
            player.Do(move);
            player.Wait(1);
        }
    }
    player.done.clear();
    return "it cannot be won without a hint that is paid for";
}

std::string Follower::Outcome() const {
    auto level = DavirGameCtrl::CurrentLevel();
    if (!level) return "the level is gone";
    if (!level->IsEnding()) return "the level takes no input, and does not end";
    // What was done before may be losing it just now, and so may a line of the solution before its time.
    return !hasFollowed || help == Help::RestOfSolution || !level->IsLost() || level->IsLostByClock()
               ? ""
               : "they lose the level";
}

/// In the levels without text hints the button does a step itself, or marks what is to be tapped.
bool Follower::TakeHelpInScene() {
    constexpr int most = 60;
    if (DavirGameCtrl::CurrentLevel()->Mode() == GameModeState::Normal || ++helped > most) return false;
    player.Do("store user_hint_points 9; tap Hints; wait 0.5");
    for (auto mark : DavirGameCtrl::CurrentLevel()->object->GetAllBelow<ShowTut>())
        if (mark->isTut && mark->IsMarked()) player.Do("tap " + NameOf(*mark->object));
    if (auto known = ways.byKey.find("help"); known != ways.byKey.end())
        for (auto& way : known->second) player.Do(way);
    player.Wait(2);
    return true;
}

Hint* Follower::Told() {
    auto& level = *DavirGameCtrl::CurrentLevel();
    if (help == Help::Hints || help == Help::ReadHints || help == Help::Hand) return level.GetHint();
    auto open = level.GetHints();
    if (help == Help::Solution) return Hint::FirstOpen(open);
    // What helps out when something went wrong is no line of the solution.
    if (auto now = level.GetHint(); now && !std::ranges::count(open, now)) return now;
    std::erase_if(open, &Hint::IsPassed);
    if (open.empty()) return nullptr;
    // min_element takes the first of equals, so the shuffle makes the choice among the least asked
    // lines random. With counts of 2, 1 and 1 it is either line with 1.
    std::ranges::shuffle(open, random);
    return *std::ranges::min_element(open, {}, [&](auto line) { return asked[line->Key()]; });
}

/// The key of the hint that the level tells now, or soon.
std::string Follower::Ask() {
    if (dynamic_cast<FindObjectLevel*>(DavirGameCtrl::CurrentLevel())) return "";
    const bool isInScene = DavirGameCtrl::CurrentLevel()->Mode() != GameModeState::Normal;
    // Gives up to 24 looks in the normal mode, 0.5 seconds apart, and a single one in the others.
    const double longest = isInScene ? 0.5 : 12, step = 0.5;
    for (double waited = 0; waited < longest && !IsOver(); waited += step) {
        auto hint = Told();
        if (hint && (DavirGameCtrl::CurrentLevel()->IsHintReady() || waited >= Level::longestActBeforeHint)) {
            // Kept before the card is read: that takes more than four seconds, in which the level
            // may come to offer another hint, yet the one that was read is to be followed.
            const std::string key = hint->Key();
            if (help == Help::ReadHints)
                player.Do("store user_hint_points 9; tap Hints; wait for popup Hint; wait 4; tap Thanks; wait 0.4");
            return key;
        }
        player.Wait(step);
    }
    return "";
}

static std::vector<BaseInteractableObject*> ItemsOf(const std::string& key) {
    auto items = DavirGameCtrl::CurrentLevel()->object->GetAllBelow<BaseInteractableObject>();
    std::erase_if(items, [&](auto item) {
        auto hint = item->GetHint();
        return !hint || hint->Key() != key || hint->IsPassed;
    });
    return items;
}

/// What opens the way to an item that cannot be used yet: a hint tells it in words. To search for it needs many copies
/// of the game, so what has helped in another try comes first.
std::string Follower::Uncover(const BaseInteractableObject& item, const std::string& key, bool mustSearch) {
    constexpr size_t most = 20;
    std::vector<std::pair<float, std::string>> tries;  // the nearest first
    auto add = [&](const Object& what, const std::string& how) {
        tries.emplace_back(Distance(what.Position(), item.object->Position()), how);
    };
    for (auto other : AllInReach<BaseInteractableObject>())
        if (!dynamic_cast<BaseDraggableObject*>(other) && !dynamic_cast<BaseDroppableObject*>(other))
            add(*other->object, UseOf(*other));
    for (auto answer : AnswersInReach()) add(*answer->object, "tap " + NameOf(*answer->object));
    for (auto button : ButtonsInReach()) add(*button->object, "tap " + NameOf(*button->object));
    std::ranges::sort(tries);
    tries.resize(std::min(tries.size(), most));

    const std::string patience = "; wait 1.5";
    // Must be asked before the next line, which makes the entry.
    const bool isKnown = ways.openers.contains(key);
    auto& openers = ways.openers[key];
    if (isKnown && !mustSearch) {
        auto known = std::ranges::find_if(tries, [&](auto& one) { return openers.contains(one.second); });
        return known == tries.end() ? "" : known->second + patience;
    }
    openers.insert("");  // it was searched for
    for (auto& [distance, one] : tries) {
        // The copy tries the step and sends back one word. This game stays as it is; the step that
        // worked is only returned, for Run to do.
        auto found = System::InCopy([&]() -> std::string {
            Player player;
            player.Do(one + patience);
            return !IsOver() && item.IsDue() == true ? "yes" : "";
        });
        if (found.value_or("yes") != "yes") continue;  // what breaks a copy down is worth doing, too
        openers.insert(one);
        return one + patience;
    }
    return "";
}

/// What the tutorial hand does now.
std::string Follower::ShownWay(const std::string& key) const {
    for (auto source : DavirGameCtrl::CurrentLevel()->object->GetAllBelow<HintSource>()) {
        if (!source->GetHint() || source->GetHint()->Key() != key || !source->IsOpen()) continue;
        const auto [thing, place, beyond] = source->MoveNow();
        if (!thing) continue;
        if (!place) return "tap " + NameOf(*thing);
        return beyond == Vector2() ? Drag(*thing, *place)
                                   : Format("drag {0} by {1} {2}", NameOf(*thing), beyond.x, beyond.y);
    }
    return "";
}

Steps Follower::WaysOf(const std::string& key, bool mustSearch) {
    // The first source that applies hides the later ones: the hand's move, then stated ways, then
    // the uses of items with learnt ways behind them. Run begins at the front of the list.
    if (const auto shown = help == Help::Hand ? ShownWay(key) : ""; !shown.empty()) return {shown};
    const auto known = ways.byKey.find(key);
    if (ways.stated.contains(key)) return known->second;
    Steps all;
    for (auto item : ItemsOf(key))
        if (item->IsDue() != false) {
            if (auto use = UseOf(*item); !use.empty()) all.push_back(use);
        } else {
            // The answer is kept for the key, even an empty one, so a costly search runs once for
            // each key and kind of search; items with the same key share it.
            auto [found, isNew] = uncovered.try_emplace({key, mustSearch});
            if (isNew) found->second = Uncover(*item, key, mustSearch);
            all.push_back(found->second);
        }
    std::erase(all, "");
    if (known != ways.byKey.end()) all.insert(all.end(), known->second.begin(), known->second.end());
    return all;
}

/// A patient player sees what comes of it.
void Follower::Settle(const std::string& key) {
    constexpr int looks = 8;
    // Waits at most 5 seconds: 1, then 8 times 0.5. While the level goes on, it returns sooner
    // only when another hint is offered and input is taken; having no hint at all does not count
    // as settled.
    player.Wait(1);
    for (int i = 0; i < looks && !IsOver(); ++i) {
        auto hint = DavirGameCtrl::CurrentLevel()->GetHint();
        if (hint && hint->Key() != key && Conditions::TakesInput()) return;
        player.Wait(0.5);
    }
}
