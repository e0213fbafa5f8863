// A place in the interface: at a corner, a side or the middle of the box around it, or filling it.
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

/// Another component may be one of these too: it says how large its object's box is where no size is given.
class Sized {
  public:
    virtual ~Sized() = default;
    /// At most this wide, if it can be helped; 0 is any width.
    virtual Vector2 NeededSize(float width) const = 0;
};

/// And one of these places some of the boxes right below instead of their anchors.
class Arranger {
  public:
    virtual ~Arranger() = default;
    virtual bool Places(const Box& child) const = 0;
    virtual void Arrange(const Rect& area) = 0;
};

class Box : public Component {
  public:
    /// Around its object's place.
    Rect Area() const;
    Vector2 Size() const { return Area().Size(); }
    bool Contains(Vector2 world) const;

    /// From the anchor to the same point of the box. Moving the object changes it too.
    Vector2 At() const;
    void SetAt(Vector2 at);
    /// A side of 0 is as long as what it holds.
    void SetSize(Vector2 size);
    void SetAnchor(Anchor anchor);
    /// The point of it that lies on its object's place.
    void SetPivot(Vector2 pivot);
    void Fill();

    /// The size it takes in this room: sides that it fills, given ones, or needed ones.
    Vector2 SizeIn(Vector2 room) const;
    const Anchor& GetAnchor() const { return anchor; }
    bool IsFree() const { return isFree; }
    /// For arrangers: puts it there, in its parent's units.
    void Put(const Rect& place);

    FIELDS(Box, anchor, at, size, margin, pivot, smallest, largest, isFree)
    OPERATIONS(Box, SetAt, SetSize, Fill)

  private:
    friend class Object;

    void MarkStale();
    static void ArrangeStale();
    static void ArrangeBelow(const Object& object, const Rect& area);
    void PlaceIn(const Rect& around);

    Anchor anchor;
    Vector2 at, size, pivot = {0.5f, 0.5f}, smallest, largest;
    Edges margin;
    bool isFree = false;  // stands at its anchor, whatever is arranged around it

    Rect area;
    Vector2 placed;                       // where its object was put
    const Object* placedBelow = nullptr;  // none before the first time
    bool isStale = false;
};
