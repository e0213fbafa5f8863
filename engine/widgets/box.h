// Layout boxes: anchored to a corner, a side or the centre of the parent box, or filling it.
//
//     box: {anchor: top-left, at: [40, -40], size: [110, 110]}
//     box: {anchor: fill-top, margin: [20, 0], size: [0, 160]}   # a strip along the top edge
//     box: fill
//
// Units are design pixels, y up. The object stands at its box's pivot, the middle. Places are right whenever they are
// read, also in the call that changed something.
#pragma once

#include "engine/scene/description.h"

/// "top-left", "top", "center", ...; "fill", or with a side: "fill-top" stretches sideways only; "safe" is "fill"
/// inside the part of the screen that no notch covers.
struct Anchor {
    Vector2 point = {0.5f, 0.5f};  // of the box around, and of its own
    bool fillsX = false, fillsY = false, isSafe = false;

    void Read(Reader& reader, const Data& data);
    constexpr bool operator==(const Anchor&) const = default;
};

/// Components that derive from this give their object's box its preferred size.
class Sized {
  public:
    virtual ~Sized() = default;
    /// The preferred size, at most this wide where possible; 0 is any width.
    virtual Vector2 NeededSize(float width) const = 0;
};

/// Components that derive from this position their child boxes, overriding the anchors.
class Arranger {
  public:
    virtual ~Arranger() = default;
    virtual bool Places(const Box& child) const = 0;
    virtual void Arrange(const Rect& area) = 0;
};

class Box : public Component {
  public:
    /// In local coordinates.
    Rect Area() const;
    Vector2 Size() const { return Area().Size(); }
    bool Contains(Vector2 world) const;

    /// The offset from the anchor. Moving the object changes it too.
    Vector2 At() const;
    void SetAt(Vector2 at);
    /// A side of 0 fits its content.
    void SetSize(Vector2 size);
    void SetAnchor(Anchor anchor);
    /// The point of it that lies on its object's place.
    void SetPivot(Vector2 pivot);
    void Fill();

    /// Its size in a parent of this size: each side is stretched, given, or fitted to its content.
    Vector2 SizeIn(Vector2 room) const;
    const Anchor& GetAnchor() const { return anchor; }
    bool IsFree() const { return isFree; }
    /// For arrangers: sets its rectangle, in its parent's units.
    void Put(const Rect& place);

    FIELDS(Box, anchor, at, size, margin, pivot, smallest, largest, isFree)
    OPERATIONS(Box, SetAt, SetSize, Fill)

  private:
    struct Layout;

    /// Whether nothing in it can change its size.
    bool IsSizeGiven() const;
    void MarkStale();
    static void ArrangeStale();
    static void ArrangeBelow(const Object& object, const Rect& area);
    void PlaceIn(const Rect& around);

    Anchor anchor;
    Vector2 at, size, pivot = {0.5f, 0.5f}, smallest, largest;
    Edges margin;
    bool isFree = false;  // ignored by its parent's layout group

    Rect area;
    Vector2 placed;                       // where its object was put
    const Object* placedBelow = nullptr;  // empty before the first layout
    bool isStale = false;
};
