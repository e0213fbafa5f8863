/*
 * Picks the hint that HintSort puts first among open, due items whose position lies in the main
 * camera's view; without a camera there is none.
 */
#include "levels/shared/hint_in_view.h"

#include "core/touch/interactable.h"
#include "engine/graphics/camera.h"

Hint* HintInView(const Object& level) {
    if (!Camera::Main()) return nullptr;
    const Rect view = Camera::Main()->View();
    Hint* first = nullptr;
    for (auto item : level.GetAllBelow<BaseInteractableObject>()) {
        auto hint = item->GetHint();
        if (!hint || !item->IsOpen() || item->IsDue() != true || !view.Contains(item->object->Position())) continue;
        if (!first || HintSort::IsBefore(*hint, *first)) first = hint;
    }
    return first;
}
