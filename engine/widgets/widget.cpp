/*
 * Decides whether a place lies on a widget, and whether the groups around it let it take presses.
 */
#include "engine/widgets/widget.h"

#include "engine/scene/scene.h"

bool Widget::Contains(Vector2 place) const {
    const Affine& world = object->World();
    // A widget scaled to nothing has no inverse, so this test comes first.
    return world.Determinant() != 0 && object->Area().Contains(world.Inverse() * place) &&
           !scene.IsCutOff(*object, place);
}

bool Widget::IsUsable() const { return CanvasGroup::Allow(*object, &CanvasGroup::blocksRays); }

bool CanvasGroup::Allow(const Object& object, bool CanvasGroup::* what) {
    for (auto around = &object; around; around = around->Parent()) {
        auto group = around->Get<CanvasGroup>();
        if (group && !(group->*what)) return false;
        // A group's own switch counts before it shuts out those farther up.
        if (group && group->ignoresParentGroups) break;
    }
    return true;
}

COMPONENT(Widget, Control)
COMPONENT(Veil, Widget)
COMPONENT(CanvasGroup, Component)
