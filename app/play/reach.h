// What a hand can do in a level just now, as steps of a play.
#pragma once

#include <string>
#include <vector>

#include "app/play/script.h"
#include "core/davir_game_ctrl.h"
#include "core/touch/interactable.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene.h"

namespace Acting {
class OnTap;
}
class Button;
class Pressable;

using Steps = std::vector<std::string>;
std::string Join(const Steps& steps, const char* between = "; ");

/// The level is gone, or how it ends is settled.
bool IsOver();
/// The shortest name by which a play finds this object and no other; empty when there is none.
std::string NameOf(const Object& object);
/// A place in the world as plays write it.
std::string Pixels(Vector2 world);

bool IsInReach(const BaseInteractableObject& item);
/// All of this kind that can be touched now, in the item bar, too.
template <class Item>
std::vector<Item*> AllInReach() {
    auto items = scene.Root().GetAllBelow<Item>(false);
    std::erase_if(items, [](auto item) { return !IsInReach(*item); });
    return items;
}
/// Of a close-up: they work while the scene around it waits.
std::vector<Button*> ButtonsInReach();
/// What answers a tap without being an item, such as scenery.
std::vector<Acting::OnTap*> AnswersInReach();
/// A handset, or a pot to be stirred, which reads the finger while the scene around it waits; or nullptr.
Pressable* HeldUp();

/// Whether a gesture of a play touches the level, and not a popup.
bool IsInLevel(const PlayStep& gesture);

/// Where it fits, those first that are open already: some open only when the thing is dragged.
std::vector<BaseDroppableObject*> TargetsOf(const BaseDraggableObject& thing);
/// Empty when one of them has no name.
std::string Drag(const Object& thing, const Object& target);
/// What a player does with this item; empty when it cannot be used now.
std::string UseOf(const BaseInteractableObject& item);
/// A tap on each thing that answers one.
Steps TapsInReach();
