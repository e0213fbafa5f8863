#include "app/play/astray.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <map>
#include <optional>
#include <random>
#include <set>
#include <stdexcept>
#include <vector>

#include "app/play/names.h"
#include "app/play/play.h"
#include "app/startup.h"
#include "core/davir_game_ctrl.h"
#include "core/items/find_object_level.h"
#include "core/items/pressable.h"
#include "core/player/level_folders.h"
#include "core/touch/interact_handler.h"
#include "core/touch/reactions.h"
#include "engine/base/files.h"
#include "engine/base/format.h"
#include "engine/base/numbers.h"
#include "engine/graphics/camera.h"
#include "engine/platform/device.h"
#include "engine/platform/system.h"
#include "engine/scene/scene.h"
#include "engine/widgets/button.h"
#include "sdk/foundation/mutil_language.h"
#include "ui/gameplay/level_offers.h"

namespace {

using Steps = std::vector<std::string>;

std::string Join(const Steps& steps, const char* between = "; ") {
    std::string all;
    for (auto& step : steps) all += (all.empty() ? "" : between) + step;
    return all;
}
Steps SplitSteps(std::string_view text, char separator) {
    Steps steps;
    for (auto part : Split(text, separator))
        if (!part.empty()) steps.emplace_back(part);
    return steps;
}

/// The shortest name by which a play finds this object and no other; empty when there is none.
std::string NameOf(const Object& object) {
    auto isMeant = [&](const std::string& name) {
        try {
            return &FindOnScreen(name) == &object;
        } catch (const std::exception&) {
            return false;
        }
    };
    if (isMeant(object.name)) return object.name;
    const std::string path = object.Parent() ? object.Parent()->name + "/" + object.name : "";
    if (!path.empty() && isMeant(path)) return path;
    constexpr int most = 20;
    for (int number = 1; number <= most; ++number)
        if (const auto name = Format("{0}#{1}", object.name, number); isMeant(name)) return name;
    return "";
}

bool IsOver() {
    auto level = DavirGameCtrl::CurrentLevel();
    return !level || level->IsEnding();
}

// What can be done in a level

bool CanBeTouched(const BaseInteractableObject& item) {
    auto collider = item.Get<Collider>();
    return item.object->IsActive() && IsInteractable(*item.object) && collider && collider->IsOn();
}

/// A handset, or a pot to be stirred, which reads the finger while the scene around it waits. Anybody would.
Pressable* HeldUp() {
    auto all = scene.Root().GetAllBelow<Pressable>(false);
    std::erase_if(all, [](auto one) { return one->needsInput || !one->IsUsable(); });
    return all.empty() ? nullptr : all.back();
}

template <class Item>
std::vector<Item*> AllInReach() {
    auto items = scene.Root().GetAllBelow<Item>(false);  // in the item bar, too
    std::erase_if(items, [](auto item) { return !CanBeTouched(*item); });
    return items;
}

/// Of a close-up: they work while the scene around it waits.
std::vector<Button*> AllButtons() {
    auto level = DavirGameCtrl::CurrentLevel();
    auto buttons = level ? level->object->GetAllBelow<Button>(false) : std::vector<Button*>();
    std::erase_if(buttons, [](auto button) { return !button->IsUsable(); });
    return buttons;
}

BaseDroppableObject* TargetOf(const BaseDraggableObject& thing) {
    BaseDroppableObject* closed = nullptr;  // some open only when the thing is dragged
    for (auto target : scene.Root().GetAllBelow<BaseDroppableObject>(false)) {
        if (target->object == thing.object || !target->Accepts(thing)) continue;
        auto collider = target->Get<Collider>();
        if (collider && collider->IsOn()) return target;
        if (!closed) closed = target;
    }
    return closed;
}

std::string Drag(const Object& thing, const Object& target) {
    const auto from = NameOf(thing), to = NameOf(target);
    return from.empty() || to.empty() ? "" : Format("drag {0} to {1}", from, to);
}

/// What a player does with this item, as a step of a play; empty when it cannot be used now.
std::string UseOf(const BaseInteractableObject& item) {
    const auto name = NameOf(*item.object);
    if (name.empty()) return "";
    if (dynamic_cast<const BaseTappableObject*>(&item)) return "tap " + name;
    if (auto swiped = dynamic_cast<const BaseSwipeableObject*>(&item)) {
        constexpr std::string_view directions[] = {"up", "down", "left", "right"};
        if (swiped->swipeDirection == SwipeDirection::None) return "";
        const auto direction = directions[size_t(swiped->swipeDirection)];
        return Format("swipe {0} {1} {2:0.0}", name, direction, swiped->MinimumSwipeDistance + 0.2f);
    }
    if (auto thing = dynamic_cast<const BaseDraggableObject*>(&item)) {
        auto target = TargetOf(*thing);
        return target ? Drag(*thing->object, *target->object) : "";
    }
    if (auto target = dynamic_cast<const BaseDroppableObject*>(&item))
        for (auto thing : AllInReach<BaseDraggableObject>())
            if (thing->object != target->object && target->Accepts(*thing))
                return Drag(*thing->object, *target->object);
    return "";
}

/// What the level's plays do: each gesture is one move, and so is all that happens from a press to its release.
Steps MovesOf(const std::string& folder) {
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

// The player

class Player {
  public:
    /// Does these steps, as many as are possible. False when one was not.
    bool Do(const std::string& steps) {
        for (auto& step : ParseScript(steps)) {
            try {
                play.RunStep(step);
                done.push_back(step.text);
            } catch (const std::exception&) {
                if (!play.IsFingerDown()) return false;
                // The finger is on the thing, and has nowhere to go.
                done.push_back("press " + step.words[1]);
                Do("release");
                return false;
            }
        }
        return true;
    }
    void LetGo() {
        if (play.IsFingerDown()) Do("release");
    }
    void Wait(double seconds) { Do(Format("wait {0:0.00}", seconds)); }

    /// Until the level takes the next touch. False when it is over, does not go on, or sells no more time.
    bool AwaitTurn() {
        constexpr double longest = 75, patience = 4, step = 0.25;
        for (double waited = 0; waited < longest && !IsOver(); waited += step) {
            if (auto offer = UICtrl::Instance->GetPopup<UIPopupRevive>())
                TakeMoreTime(*offer);
            else if (UICtrl::Instance->GetPopup<PopupUI>())
                Do("tap Close; wait 0.5");  // a thing lay behind one of the screen's buttons
            if (Conditions::TakesInput() || (waited > patience && !AllButtons().empty())) return true;
            if (auto held = waited > patience ? HeldUp() : nullptr) Do("rub " + NameOf(*held->object));
            Wait(step);
        }
        return false;
    }

    Steps done;

  private:
    /// No ad pays in a copy of the game.
    void TakeMoreTime(UIPopupRevive& offer) {
        Wait(1);
        done.push_back("tap Confirm");
        offer.Revive();
        Wait(1);
    }

    Play play{{}};
};

/// Waits that follow each other become one.
Steps Merged(const Steps& steps) {
    Steps merged;
    for (auto& step : steps) {
        auto seconds = [](const std::string& text) {
            return text.starts_with("wait ") ? ParseNumber<float>(text.substr(5)) : std::nullopt;
        };
        auto now = seconds(step), before = merged.empty() ? std::nullopt : seconds(merged.back());
        if (now && before)
            merged.back() = Format("wait {0:0.00}", *now + *before);
        else
            merged.push_back(step);
    }
    return merged;
}

// How hints are followed

struct Ways {
    std::map<std::string, Steps> byKey;
    std::set<std::string> stated;  // keys that hints.txt has: its word counts alone

    void Add(const std::string& key, std::string steps, bool isStated = false) {
        if (stated.contains(key) && !isStated) return;
        while (!isStated && steps.starts_with("wait "))
            steps.erase(0, std::min(steps.find("; "), steps.size() - 2) + 2);
        auto& known = byKey[key];
        if (!steps.empty() && !std::ranges::count(known, steps)) known.push_back(steps);
    }
    std::string ToText() const {
        std::string text;
        for (auto& [key, ways] : byKey)
            for (auto& way : ways) text += key + ": " + way + "\n";
        return text;
    }
    void AddText(std::string_view text, bool isStated = false) {
        for (auto line : Split(text, '\n')) {
            if (const auto comment = line.find(" #"); comment != line.npos) line = line.substr(0, comment);
            const auto colon = line.find(": ");
            if (line.starts_with('#') || colon == line.npos) continue;
            const std::string key(line.substr(0, colon));
            if (isStated) stated.insert(key);
            Add(key, std::string(line.substr(colon + 2)), isStated);
        }
    }
};

std::string KeyOf(const Hint& hint) { return hint.MultiLangKey.empty() ? hint.DemoValue : hint.MultiLangKey; }

std::set<std::string> PassedKeys() {
    std::set<std::string> keys;
    auto level = DavirGameCtrl::CurrentLevel();
    for (auto hint : level ? level->GetHints() : std::vector<Hint*>())
        if (hint->IsPassed) keys.insert(KeyOf(*hint));
    return keys;
}

/// Plays win.play on from here, and notes what it does when a hint is passed, or while one is offered.
std::string LearnFrom(const std::vector<PlayStep>& steps) {
    Ways passing, offered;
    Play play({});
    auto passed = PassedKeys();
    std::string during, key;
    Steps since;  // the last hint was passed
    bool isPassed = false;
    try {
        for (auto& step : steps) {
            auto level = DavirGameCtrl::CurrentLevel();
            if (!level || level->IsEnding()) break;
            if (Gestures::IsGesture(step)) {
                auto hint = level->GetHint();
                const std::string now = hint ? KeyOf(*hint) : "";
                if (now != key) {
                    offered.Add(key, std::exchange(during, ""));
                    key = now;
                }
            }
            const bool isPartOfIt = Gestures::IsGesture(step) || step.words[0] == "wait";
            if (isPartOfIt && (!during.empty() || step.words[0] != "wait"))
                during += (during.empty() ? "" : "; ") + step.text;
            if (isPartOfIt) since.push_back(step.text);
            play.RunStep(step);
            for (auto& one : PassedKeys())
                if (passed.insert(one).second) {
                    for (size_t count : {1, 3, 5, 9})
                        passing.Add(one, Join(Steps(since.end() - long(std::min(count, since.size())), since.end())));
                    isPassed = true;
                }
            if (std::exchange(isPassed, false)) since.clear();
        }
    } catch (const std::exception&) {  // the play's own test tells
    }
    offered.Add(key, during);
    return passing.ToText() + offered.ToText();
}

// A try

struct Finding {
    Steps moves;     // that led there
    Steps followed;  // what the hints said then
    std::string problem;

    std::string ToText() const { return Join(moves, "\n") + "\f" + Join(followed, "\n") + "\f" + problem; }
    static std::optional<Finding> FromText(std::string_view text) {
        auto parts = Split(text, '\f');
        if (parts.size() != 3) return {};
        return Finding{SplitSteps(parts[0], '\n'), SplitSteps(parts[1], '\n'), std::string(parts[2])};
    }
};

/// What the player goes by: the hint at once, the hint once it was read on its card, while what had begun went on in
/// the scene, or the whole solution from its first line on.
enum class Help { Hints, ReadHints, Solution };

class Follower {
  public:
    Follower(Player& player, const Ways& ways, Help help) : player(player), ways(ways), help(help) {}

    /// Does what the hints say. Returns what is wrong with them; empty when they led to the win.
    std::string Run() {
        constexpr size_t mostTries = 6;
        while (player.AwaitTurn()) {
            const std::string now = Ask();
            if (IsOver()) break;
            if (now.empty() && !TakeHelpInScene()) return "there is no hint";
            if (now.empty()) continue;
            auto& been = before[now + State()];
            been.push_back(player.done.size());
            const auto known = WaysOf(now);
            if (std::ranges::count(known, "lost")) return "";
            if (known.empty()) return Quoted(now) + ": nobody knows how to follow it";
            if (been.size() > mostTries) {
                player.done.resize(been[1]);  // once shows it
                return Quoted(now) + " leads nowhere";
            }
            // What cannot be done now is no try.
            const size_t done = player.done.size();
            for (size_t i = 0; i < known.size() && player.done.size() == done; ++i)
                player.Do(known[(been.size() - 1 + i) % known.size()]);
            hasFollowed |= player.done.size() > done;
            Settle(now);
        }
        return Outcome();
    }

  private:
    std::string Outcome() const {
        auto level = DavirGameCtrl::CurrentLevel();
        if (!level) return "the level is gone";
        if (!level->IsEnding()) return "the level takes no input, and does not end";
        // What was done before may be losing it just now.
        return !hasFollowed || !level->IsLost() || level->IsLostByClock() ? "" : "they lose the level";
    }
    static std::string Quoted(const std::string& key) {
        return Format("{0}, \"{1}\",", key, MutilLanguage::getStringWithKeyNormal(key));
    }

    /// In the levels without text hints the button does a step itself, or marks what is to be tapped.
    bool TakeHelpInScene() {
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

    /// The key of the hint that the level tells now, or soon.
    std::string Ask() {
        if (dynamic_cast<FindObjectLevel*>(DavirGameCtrl::CurrentLevel())) return "";
        const bool isInScene = DavirGameCtrl::CurrentLevel()->Mode() != GameModeState::Normal;
        const double longest = isInScene ? 0.5 : 12, step = 0.5;
        for (double waited = 0; waited < longest && !IsOver(); waited += step) {
            auto& level = *DavirGameCtrl::CurrentLevel();
            auto hint = help == Help::Solution ? Hint::FirstOpen(level.GetHints()) : level.GetHint();
            if (hint && (level.IsHintReady() || waited >= Level::longestActBeforeHint)) {
                const std::string key = KeyOf(*hint);
                if (help == Help::ReadHints)
                    player.Do("store user_hint_points 9; tap Hints; wait for popup Hint; wait 4; tap Thanks; wait 0.4");
                return key;
            }
            player.Wait(step);
        }
        return "";
    }

    /// What has been done so far.
    static std::string State() {
        std::string state;
        for (auto& passed : PassedKeys()) state += " " + passed;
        auto level = dynamic_cast<StagedLevel*>(DavirGameCtrl::CurrentLevel());
        return state + Format(" {0}", level ? level->currentPoint : 0);
    }

    static std::vector<BaseInteractableObject*> ItemsOf(const std::string& key) {
        auto items = DavirGameCtrl::CurrentLevel()->object->GetAllBelow<BaseInteractableObject>();
        std::erase_if(items, [&](auto item) {
            auto hint = item->GetHint();
            return !hint || KeyOf(*hint) != key || hint->IsPassed;
        });
        return items;
    }

    /// What opens the way to an item that cannot be used yet: a hint tells it in words.
    static std::string Uncover(const BaseInteractableObject& item) {
        constexpr size_t most = 20;
        std::vector<std::pair<float, std::string>> tries;  // the nearest first
        auto add = [&](const Object& what, const std::string& how) {
            tries.emplace_back(Distance(what.Position(), item.object->Position()), how);
        };
        for (auto other : AllInReach<BaseInteractableObject>())
            if (!dynamic_cast<BaseDraggableObject*>(other) && !dynamic_cast<BaseDroppableObject*>(other))
                add(*other->object, UseOf(*other));
        for (auto answer : DavirGameCtrl::CurrentLevel()->object->GetAllBelow<Acting::OnTap>(false))
            if (answer->IsOn()) add(*answer->object, "tap " + NameOf(*answer->object));
        for (auto button : AllButtons()) add(*button->object, "tap " + NameOf(*button->object));
        std::ranges::sort(tries);
        tries.resize(std::min(tries.size(), most));
        for (auto& [distance, one] : tries) {
            auto found = System::InCopy([&]() -> std::string {
                Player player;
                player.Do(one);
                player.Wait(1.5);
                return !IsOver() && item.IsDue() == true ? "yes" : "";
            });
            if (found == "yes") return one + "; wait 1.5";
        }
        return "";
    }

    Steps WaysOf(const std::string& key) {
        const auto known = ways.byKey.find(key);
        if (ways.stated.contains(key)) return known->second;
        Steps all;
        for (auto item : ItemsOf(key))
            if (item->IsDue() != false) {
                if (auto use = UseOf(*item); !use.empty()) all.push_back(use);
            } else if (!uncovered.contains(key)) {
                all.push_back(uncovered[key] = Uncover(*item));
            } else {
                all.push_back(uncovered[key]);
            }
        std::erase(all, "");
        if (known != ways.byKey.end()) all.insert(all.end(), known->second.begin(), known->second.end());
        return all;
    }

    /// A patient player sees what comes of it.
    void Settle(const std::string& key) {
        constexpr int looks = 8;
        player.Wait(1);
        for (int i = 0; i < looks && !IsOver(); ++i) {
            auto hint = DavirGameCtrl::CurrentLevel()->GetHint();
            if (hint && KeyOf(*hint) != key && Conditions::TakesInput()) return;
            player.Wait(0.5);
        }
    }

    Player& player;
    const Ways& ways;
    const Help help;
    int helped = 0;
    bool hasFollowed = false;
    std::map<std::string, std::string> uncovered;       // what was found for a hint
    std::map<std::string, std::vector<size_t>> before;  // how much was done whenever this was told in the same state
};

/// Sensible moves in any order.
class Wanderer {
  public:
    Wanderer(Player& player, const Steps& moves, unsigned seed) : player(player), moves(moves), random(seed) {}

    /// Half of the tries begin on the right way, and leave it somewhere.
    void Run(const std::vector<PlayStep>& rightWay) {
        constexpr int most = 12;
        const size_t right = Chance(0.5f) && !rightWay.empty() ? random() % rightWay.size() : 0;
        for (size_t i = 0; i < right && !IsOver(); ++i)
            if (rightWay[i].words[0] == "wait" || !Known(rightWay[i].text).empty()) player.Do(rightWay[i].text);
        const int count = int(random() % most) + 1;
        std::string last;
        for (int i = 0; i < count && player.AwaitTurn(); ++i) {
            const std::string move = !last.empty() && Chance(0.12f) ? last : Move();
            if (move.empty()) continue;
            last = move;
            player.Do(move);
            if (!IsOver()) Pause();
        }
    }

  private:
    bool Chance(float share) { return std::uniform_real_distribution(0.f, 1.f)(random) < share; }
    template <class T>
    const T* AnyOf(const std::vector<T>& all) {
        return all.empty() ? nullptr : &all[random() % all.size()];
    }

    void Pause() {
        const double hurried[] = {0.05, 0.1, 0.2, 0.3, 0.5}, calm[] = {1, 1.5, 2, 3}, late[] = {5, 8};
        player.Wait(Chance(0.35f) ? hurried[random() % 5] : Chance(0.9f) ? calm[random() % 4] : late[random() % 2]);
    }

    std::string Move() {
        if (!moves.empty() && Chance(0.4f)) return Known(*AnyOf(moves));
        const auto items = AllInReach<BaseInteractableObject>();
        auto item = AnyOf(items);
        if (!item) return "";
        if (auto thing = dynamic_cast<BaseDraggableObject*>(*item); thing && Chance(0.35f)) {
            auto other = AnyOf(items);
            return other == item ? "tap " + NameOf(*thing->object) : Hurried(Drag(*thing->object, *(*other)->object));
        }
        return Hurried(UseOf(**item));
    }
    /// Of a play: not what it does to popups.
    std::string Known(const std::string& move) const {
        auto level = DavirGameCtrl::CurrentLevel();
        const auto steps = ParseScript(move);
        if (!level || !Gestures::IsGesture(steps[0])) return "";
        if (steps[0].words.size() < 2 || steps[0].words[1].find(',') != std::string::npos) return move;
        const auto named = FindAnywhere(steps[0].words[1]);
        const bool isPlayed = std::ranges::any_of(named, [&](auto object) {
            return object->IsInside(*level->object) || object->template GetAbove<BaseInteractableObject>();
        });
        return named.empty() || isPlayed ? move : "";
    }
    std::string Hurried(std::string move) {
        if (move.starts_with("drag ") && Chance(0.3f)) move += " 0.1";
        return move;
    }

    Player& player;
    const Steps& moves;
    std::mt19937 random;
};

// The search

class Search {
  public:
    explicit Search(const AstrayOptions& options) : options(options), moves(MovesOf(options.folder)) {}

    bool Run() {
        Startup::Launch({.level = options.folder});
        Open();
        Learn();
        const auto begun = std::chrono::steady_clock::now();
        auto seconds = [&] { return std::chrono::duration<double>(std::chrono::steady_clock::now() - begun).count(); };
        int tries = 0;
        const bool hasTexts = DavirGameCtrl::HasHintList();  // else there is no card, and no solution for sale
        if (auto finding = Try([](Player&) {}, hasTexts ? Help::Solution : Help::Hints)) {
            problems.insert(finding->problem);
            Report(0, *finding);
        }
        // A test is content with one finding.
        auto goesOn = [&] {
            return options.seconds > 0 ? seconds() < options.seconds : tries < options.tries && problems.empty();
        };
        for (; goesOn(); ++tries) {
            const unsigned seed = options.seed + unsigned(tries);
            const Help help = hasTexts && seed % 2 == 0 ? Help::ReadHints : Help::Hints;
            auto finding = Try([&](Player& player) { Wanderer(player, moves, seed).Run(steps); }, help);
            if (finding && problems.insert(finding->problem).second) Report(seed, Shorten(std::move(*finding), help));
        }
        std::printf("%s: %d tries in %.0f seconds; findings: %d\n", options.folder.c_str(), tries, seconds(),
                    int(problems.size()));
        return problems.empty();
    }

  private:
    /// As win.play does, until the level takes its first touch.
    void Open() {
        steps = ParseScript(Files::Read(*Files::Find(LevelFolders::File(options.folder, "win.play"))).value_or(""));
        Play play({});
        size_t next = 0;
        for (; next < steps.size(); ++next) {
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
        ways.AddText(System::InCopy([&] { return LearnFrom(steps); }).value_or(""));
    }

    std::optional<Finding> Try(const std::function<void(Player&)>& goAstray, Help help) const {
        auto result = System::InCopy([&]() -> std::string {
            Player player;
            goAstray(player);
            Finding finding{.moves = std::exchange(player.done, {})};
            if (IsOver()) return "";
            finding.problem = Follower(player, ways, help).Run();
            finding.followed = player.done;
            return finding.problem.empty() ? "" : finding.ToText();
        });
        if (!result) return Finding{.problem = "the game broke down"};
        return Finding::FromText(*result);
    }
    std::optional<Finding> Retry(const Steps& astray, Help help) const {
        return Try(
            [&](Player& player) {
                player.Do(Join(astray));
                player.LetGo();
            },
            help);
    }

    /// Leaves out what is not needed, as long as anything is still wrong.
    Finding Shorten(Finding finding, Help help) const {
        constexpr int mostTries = 30;
        int tries = 0;
        for (size_t size = std::max<size_t>(1, finding.moves.size() / 2); size > 0; size /= 2)
            for (size_t i = 0; i < finding.moves.size() && tries < mostTries;) {
                Steps fewer = finding.moves;
                fewer.erase(fewer.begin() + long(i), fewer.begin() + long(std::min(i + size, fewer.size())));
                ++tries;
                auto again = Retry(fewer, help);
                if (again && again->problem == finding.problem)
                    finding = std::move(*again);
                else
                    i += size;
            }
        return finding;
    }

    void Report(unsigned seed, const Finding& finding) const {
        Steps all = opening;
        all.insert(all.end(), finding.moves.begin(), finding.moves.end());
        std::printf("%s: seed %u: %s\n    ./dev play --headless --level %s --do \"%s; hint; %s; hint\"\n",
                    options.folder.c_str(), seed, finding.problem.c_str(), options.folder.c_str(),
                    Join(Merged(all)).c_str(), Join(Merged(finding.followed)).c_str());
        std::fflush(stdout);
    }

    const AstrayOptions options;
    const Steps moves;
    std::vector<PlayStep> steps;  // of win.play, from the first touch on
    Steps opening;
    Ways ways;
    std::set<std::string> problems;
};

}  // namespace

bool CheckHints(const AstrayOptions& options) { return Search(options).Run(); }
