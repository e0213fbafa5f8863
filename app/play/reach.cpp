/*
 * Looks at the running scene and writes what can be done there as steps that a play understands.
 * Items, buttons and scenery are collected from the tree and filtered by whether they can be used
 * at this moment, and NameOf gives each a name that leads back to it. An empty string stands for
 * "not possible" throughout, and callers have to drop it. Nothing is kept between calls, so an
 * answer holds only until the scene changes.
 */
#include "app/play/reach.h"

#include <algorithm>
#include <stdexcept>

#include "app/play/names.h"
#include "core/items/pressable.h"
#include "core/level/level.h"
#include "core/touch/interact_handler.h"
#include "core/touch/reactions.h"
#include "engine/base/format.h"
#include "engine/graphics/camera.h"
#include "engine/screen/display.h"
#include "engine/widgets/button.h"

std::string Join(const Steps& steps, const char* between) {
    std::string all;
    for (auto& step : steps) all += (all.empty() ? "" : between) + step;
    return all;
}

// No level counts as over, so that loops which play on until the end stop then as well.
bool IsOver() {
    auto level = DavirGameCtrl::CurrentLevel();
    return !level || level->IsEnding();
}

std::string NameOf(const Object& object) {
    // Tries the name with the very lookup that plays use. That throws for an unknown or ambiguous
    // name, which here only means that the next form is tried.
    auto isMeant = [&](const std::string& name) {
        try {
            return &FindOnScreen(name) == &object;
        } catch (const std::exception&) {
            return false;
        }
    };
    if (isMeant(object.name)) return object.name;
    // The parent tells apart things of one name in different places, and reads better than a
    // number, which shifts when another one appears or goes.
    const std::string path = object.Parent() ? object.Parent()->name + "/" + object.name : "";
    if (!path.empty() && isMeant(path)) return path;
    constexpr int most = 20;
    for (int number = 1; number <= most; ++number)
        if (const auto name = Format("{0}#{1}", object.name, number); isMeant(name)) return name;
    return "";
}

// Plays count y from the top of the window and the camera from the bottom: in a window 960 high, a
// point at 200 is written as 760. The picture's corner is added first, as it need not fill the
// window.
std::string Pixels(Vector2 world) {
    const Vector2 at = Camera::OnScreen(world) + display.Picture().min;
    return Format("{0},{1}", int(at.x), int(display.WindowSize().y - at.y));
}

bool IsInReach(const BaseInteractableObject& item) {
    auto collider = item.Get<Collider>();
    return item.object->IsActive() && IsInteractable(*item.object) && collider && collider->IsOn();
}

Pressable* HeldUp() {
    auto all = scene.Root().GetAllBelow<Pressable>(false);
    std::erase_if(all, [](auto one) { return one->needsInput || !one->IsUsable(); });
    // Of several, the last in the order of the tree.
    return all.empty() ? nullptr : all.back();
}

std::vector<Button*> ButtonsInReach() {
    auto level = DavirGameCtrl::CurrentLevel();
    // Searched below the level only, so buttons of popups outside it are not found.
    auto buttons = level ? level->object->GetAllBelow<Button>(false) : std::vector<Button*>();
    std::erase_if(buttons, [](auto button) { return !button->IsUsable(); });
    return buttons;
}

// Needs an open level, and so does TapsInReach, which calls it. Ask IsOver first.
std::vector<Acting::OnTap*> AnswersInReach() {
    auto answers = DavirGameCtrl::CurrentLevel()->object->GetAllBelow<Acting::OnTap>(false);
    std::erase_if(answers, [](auto one) { return !one->IsOn(); });
    return answers;
}

std::vector<BaseDroppableObject*> TargetsOf(const BaseDraggableObject& thing) {
    auto targets = scene.Root().GetAllBelow<BaseDroppableObject>(false);
    // One object can be both a thing and a target, and must not be dragged onto itself.
    std::erase_if(targets, [&](auto one) { return one->object == thing.object || !one->Accepts(thing); });
    // Stable, so that the scene's order holds within both groups: with A closed, B and C open, the
    // result is B, C, A. UseOf takes the first.
    std::ranges::stable_partition(targets, [](auto one) {
        auto collider = one->template Get<Collider>();
        return collider && collider->IsOn();
    });
    return targets;
}

std::string Drag(const Object& thing, const Object& target) {
    const auto from = NameOf(thing), to = NameOf(target);
    return from.empty() || to.empty() ? "" : Format("drag {0} to {1}", from, to);
}

std::string UseOf(const BaseInteractableObject& item) {
    const auto name = NameOf(*item.object);
    if (name.empty()) return "";
    if (dynamic_cast<const BaseTappableObject*>(&item)) return "tap " + name;
    if (auto swiped = dynamic_cast<const BaseSwipeableObject*>(&item)) {
        constexpr std::string_view directions[] = {"up", "down", "left", "right"};
        // Must come before the lookup, as the table has words for the four directions only. They
        // have to stand in the order of the enum, whose value is the index.
        if (swiped->swipeDirection == SwipeDirection::None) return "";
        const auto direction = directions[size_t(swiped->swipeDirection)];
        // The extra 0.2 is more than rounding to one decimal can take away: a minimum of 1.34
        // gives 1.54, written as 1.5, which is still far enough.
        return Format("swipe {0} {1} {2:0.0}", name, direction, swiped->MinimumSwipeDistance + 0.2f);
    }
    if (auto thing = dynamic_cast<const BaseDraggableObject*>(&item)) {
        const auto targets = TargetsOf(*thing);
        return targets.empty() ? "" : Drag(*thing->object, *targets[0]->object);
    }
    // The other way round: a target is used by dragging to it the first thing in reach that it
    // accepts.
    if (auto target = dynamic_cast<const BaseDroppableObject*>(&item))
        for (auto thing : AllInReach<BaseDraggableObject>())
            if (thing->object != target->object && target->Accepts(*thing))
                return Drag(*thing->object, *target->object);
    return "";
}

bool IsInLevel(const PlayStep& gesture) {
    auto level = DavirGameCtrl::CurrentLevel();
    if (!level) return false;
    // A position such as "270,480" names no object, and counts as in the level.
    if (gesture.words.size() < 2 || gesture.words[1].find(',') != std::string::npos) return true;
    // Looks for hidden ones too and does not throw when there are several, since the object may
    // have gone by now. A name that finds nothing counts as in the level; an item outside it, as
    // in the item bar, does through its interactable parent.
    const auto named = FindAnywhere(gesture.words[1]);
    return named.empty() || std::ranges::any_of(named, [&](auto object) {
               return object->IsInside(*level->object) || object->template GetAbove<BaseInteractableObject>();
           });
}

Steps TapsInReach() {
    Steps taps;
    for (auto answer : AnswersInReach()) taps.push_back("tap " + NameOf(*answer->object));
    for (auto item : AllInReach<BaseTappableObject>()) taps.push_back("tap " + NameOf(*item->object));
    // Things without a name have left a bare "tap " behind.
    std::erase(taps, "tap ");
    return taps;
}
