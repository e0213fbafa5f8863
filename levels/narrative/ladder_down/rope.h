// The rope of the ladder-down level: a chain of pieces, each a child of the one above it.
#pragma once

#include "engine/graphics/picture.h"
#include "engine/scene/description.h"

namespace LadderDown {

/// Seconds in which a new piece unrolls and the character slides down it.
constexpr float slideSeconds = 0.3f;

class RopeItem : public Component {
  public:
    Ref<Picture> ropeSprite;  // its pivot is at the top
    Ref<Object> nextPos;      // where the next piece and the character hang
    Vector2 posGirlMove;      // the character's place below nextPos
    bool active = false;      // it holds a picture

    void SetSprite(std::shared_ptr<Art> sprite, float plusY, int order);
    void RotateRope();
    void RotateRopeEnd(float angle, float seconds);
    /// Stops swinging and hangs straight down.
    void Tighten();
    int GetOrderLayer() const { return ropeSprite->Order(); }

    FIELDS(RopeItem, ropeSprite, nextPos, active)
    REQUIRED(RopeItem, ropeSprite, nextPos)
};

class RopeCtrl : public Component {
  public:
    Ref<RopeItem> ropeItemPrf, ropeItemStart;
    Ref<RopeItem> curRopeItem;  // the lowest piece
    int idxRope = 1;            // number of pieces
    bool orderBelow = false;    // the next piece is drawn below the lowest one

    void Initialize();
    void AddRope(std::shared_ptr<Art> sprite, float plusY, bool isNextBelow);
    Vector2 GetPosGirl() const { return curRopeItem->posGirlMove; }
    /// Calms the rope on a win, and swings it wildly on a loss.
    void RopeEnd(bool win);

    FIELDS(RopeCtrl, ropeItemPrf, ropeItemStart, curRopeItem)
    REQUIRED(RopeCtrl, ropeItemPrf, ropeItemStart, curRopeItem)
};

}  // namespace LadderDown
