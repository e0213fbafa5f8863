/*
 * Grows a hanging rope piece by piece and sways it. RopeCtrl::AddRope fills the current piece if
 * that holds no picture yet; otherwise it straightens that piece, clones a new one under its lower
 * end and fills the clone. So the lowest piece is the one set swaying while the rope grows, and
 * RopeEnd later moves the top and the lowest together. Initialize comes first, as it resets the
 * count that names the pieces and scales the final swing.
 */
#include "levels/narrative/ladder_down/rope.h"

#include "engine/animation/tween.h"
#include "engine/base/format.h"
#include "engine/base/random.h"
#include "engine/scene/template.h"

namespace LadderDown {

constexpr float swingSeconds = 0.75f;

void RopeItem::SetSprite(std::shared_ptr<Art> sprite, float plusY, int order) {
    active = true;
    object->SetLocalPosition({});
    ropeSprite->art = std::move(sprite);
    ropeSprite->SetOrder(order);
    // The pivot is at the top, so the lower end lies one height down: height 2 and plusY 0.1 give
    // y = -1.9.
    nextPos->SetLocalPosition({0, plusY - ropeSprite->LocalBounds().Size().y});
    posGirlMove = {-0.069f, 0.3f};
    RotateRope();

    ropeSprite->revealed = 0;
    Change(*ropeSprite, "unroll", 0, 1, slideSeconds, [picture = ropeSprite](float part) { picture->revealed = part; });
}

void RopeItem::RotateRope() {
    object->SetLocalAngle(RandomFloat(-3, -2.5f));
    RotateRopeEnd(RandomFloat(2.5f, 3), swingSeconds);
}

void RopeItem::RotateRopeEnd(float angle, float seconds) {
    StopTweens(*object);
    TurnTo(*object, angle, seconds).Ease(Ease::InOutSine).Loops(-1, LoopKind::BackAndForth);
}

void RopeItem::Tighten() { TurnTo(*object, 0, swingSeconds).Ease(Ease::InOutSine); }

void RopeCtrl::Initialize() {
    orderBelow = false;
    idxRope = 1;
    ropeItemStart->RotateRope();
}

void RopeCtrl::AddRope(std::shared_ptr<Art> sprite, float plusY, bool isNextBelow) {
    int order = curRopeItem->GetOrderLayer();
    if (curRopeItem->active) {
        // The angles of nested pieces add up: if all kept swinging, the character would swing out of the view.
        curRopeItem->Tighten();
        auto& piece = Clone(*ropeItemPrf->object, *curRopeItem->nextPos);
        piece.name = Format("Rope{0}", ++idxRope);
        piece.Show();
        curRopeItem = piece.Get<RopeItem>();
        order += orderBelow ? -1 : 1;
    }
    curRopeItem->SetSprite(std::move(sprite), plusY, order);
    // Kept for the next call: the flag given with one piece places the one after it.
    orderBelow = isNextBelow;
}

void RopeCtrl::RopeEnd(bool win) {
    // A loss with five pieces: 20 / (2 * 5) = 2 at the top, and 20 at the lowest piece.
    const float angle = win ? 1 : 20, seconds = win ? 1 : 0.5f;
    // The longer the rope, the smaller the angle at its top, so that its end stays in the view.
    ropeItemStart->RotateRopeEnd(angle / float(2 * idxRope), seconds);
    curRopeItem->RotateRopeEnd(angle, seconds);
}

}  // namespace LadderDown

COMPONENT(LadderDown::RopeItem, Component)
COMPONENT(LadderDown::RopeCtrl, Component)
