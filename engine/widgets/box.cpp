/*
 * Lays boxes out lazily. A change climbs outwards to the box that bounds its effect and queues
 * that box in staleBoxes; Settle() later empties the queue and works inwards from each box. On the
 * way in, PlaceIn() turns anchor, margin and offset into a rectangle in the parent's units, and
 * Put() stores it and moves the object. What moves the object between two layouts is read back as
 * a change of its offset.
 */
#include "engine/widgets/box.h"

#include <algorithm>

#include "engine/base/numbers.h"
#include "engine/graphics/renderer.h"
#include "engine/widgets/canvas.h"

static std::vector<Ref<Box>> staleBoxes;  // whose inside is to be arranged

void Anchor::Read(Reader&, const Data& data) {
    *this = {};
    bool isXNamed = false, isYNamed = false, fills = false;
    for (auto word : Split(data.text, '-')) {
        if (word == "left" || word == "right") {
            point.x = word == "right";
            isXNamed = true;
        } else if (word == "top" || word == "bottom") {
            point.y = word == "top";
            isYNamed = true;
        } else if (word == "fill" || word == "safe") {
            fills = true;
            isSafe = word == "safe";
        } else if (word != "center") {
            Reader::Problem(data, "'" + data.text + "' is no anchor, such as top-left, bottom, center, fill, fill-top");
        }
    }
    // A named side takes its axis out of the stretching: "fill-top" gives point (0.5, 1) and
    // fillsX alone, plain "fill" gives both.
    fillsX = fills && !isXNamed;
    fillsY = fills && !isYNamed;
}

// Changes

struct Box::Layout final : ObjectLayout {
    Layout() { Object::layout = this; }

    Box* AsBox(Component& component) const override { return dynamic_cast<Box*>(&component); }

    void Rearrange(Object& changed) const override {
        // Outwards to a box whose size nothing in it can change: what is around that one stays as it is.
        Box* around = nullptr;
        for (auto object = &changed; object; object = object->Parent()) {
            if (!object->GetBox()) continue;
            around = object->GetBox();
            // The changed object's own box never ends the climb, as its size may be the very thing
            // that changed. If no box ends it, the outermost one is marked.
            if (object != &changed && around->IsSizeGiven()) break;
        }
        if (around) around->MarkStale();
    }

    void Settle() const override {
        Object::arePlacesStale = false;  // what is read from here on is on its way to be right
        Canvas::FollowCamera();
        ArrangeStale();
        Object::arePlacesStale = false;
    }

    Rect AreaOf(const Object& object) const override {
        if (object.GetBox()) return object.GetBox()->Area();
        auto seen = object.Get<Renderer>();
        return seen ? seen->LocalBounds() : Rect{};
    }

    static const Layout instance;
};
const Box::Layout Box::Layout::instance;

bool Box::IsSizeGiven() const {
    auto parent = object->Parent();
    // Stretching counts only once this parent has laid the box out, and not under an Arranger,
    // which may choose another size. The test of placedBelow also keeps a null parent from being
    // dereferenced.
    const bool isStretched = placedBelow && placedBelow == parent && !parent->Get<Arranger>();
    const Vector2 now = area.Size();
    return (size.x > 0 || (isStretched && anchor.fillsX && now.x > 0)) &&
           (size.y > 0 || (isStretched && anchor.fillsY && now.y > 0));
}

void Box::MarkStale() {
    Object::arePlacesStale = true;
    if (!std::exchange(isStale, true)) staleBoxes.push_back(this);
}

void Box::SetAt(Vector2 to) {
    // Once placed, the offset changes by moving the object; the field follows in the next
    // PlaceIn(). With at 10 and the object at 50, SetAt(30) moves it to 70, and At() gives 10 + 70
    // - 50 = 30.
    if (placedBelow) return object->SetLocalPosition(object->LocalPosition() + to - At());
    at = to;
    object->Rearrange();
}

void Box::SetSize(Vector2 to) {
    if (size == to) return;
    size = to;
    object->Rearrange();
}

void Box::SetAnchor(Anchor to) {
    if (anchor == to) return;
    anchor = to;
    object->Rearrange();
}

void Box::SetPivot(Vector2 to) {
    if (pivot == to) return;
    pivot = to;
    object->Rearrange();
}

void Box::Fill() {
    SetAnchor({.fillsX = true, .fillsY = true});
    SetAt({});
}

// Reading

Rect Box::Area() const {
    object->World();
    return area;
}

Vector2 Box::At() const { return placedBelow ? at + object->LocalPosition() - placed : at; }

bool Box::Contains(Vector2 place) const {
    const Affine& world = object->World();
    // A box scaled to nothing has no inverse and contains no point.
    return world.Determinant() != 0 && area.Contains(world.Inverse() * place);
}

Vector2 Box::SizeIn(Vector2 room) const {
    Vector2 wanted = {anchor.fillsX && room.x > 0 ? room.x : size.x, anchor.fillsY && room.y > 0 ? room.y : size.y};
    if (wanted.x <= 0 || wanted.y <= 0) {
        Vector2 needed;
        for (auto sized : object->GetAll<Sized>()) {
            // The width is settled first, so that content can answer with the height it needs at
            // that width; 0 leaves it free.
            const Vector2 own = sized->NeededSize(wanted.x > 0 ? wanted.x : largest.x);
            needed = {std::max(needed.x, own.x), std::max(needed.y, own.y)};
        }
        if (wanted.x <= 0) wanted.x = needed.x;
        if (wanted.y <= 0) wanted.y = needed.y;
    }
    if (largest.x > 0) wanted.x = std::min(wanted.x, largest.x);
    if (largest.y > 0) wanted.y = std::min(wanted.y, largest.y);
    // The smallest size is applied last and wins: largest 100 with smallest 120 gives 120.
    return {std::max(wanted.x, smallest.x), std::max(wanted.y, smallest.y)};
}

// Laying out, from the outermost box inwards

void Box::ArrangeStale() {
    // The queue is swapped out first, so a box marked during the layout joins a new list instead
    // of growing the one being walked.
    for (auto& box : std::exchange(staleBoxes, {})) {
        if (!box) continue;
        box->isStale = false;
        auto parent = box->object->Parent();
        if (!parent || !parent->GetAbove<Box>()) {  // else the one around it has given it its area
            const Vector2 extent = box->SizeIn({});
            box->area = {-extent * box->pivot, extent - extent * box->pivot};
        }
        ArrangeBelow(*box->object, box->area);
    }
}

void Box::ArrangeBelow(const Object& object, const Rect& area) {
    auto arranger = object.box ? object.Get<Arranger>() : nullptr;
    // Anchored children come first, then the arranger's own, and only then the step inwards, which
    // needs their final areas. Below a child without a box the room is empty, so filling boxes
    // there fall back to their size or content.
    for (auto& child : object.Children())
        if (child->box && !child->IsDying() && !(arranger && arranger->Places(*child->box))) child->box->PlaceIn(area);
    if (arranger) arranger->Arrange(area);
    for (auto& child : object.Children())
        if (!child->IsDying()) ArrangeBelow(*child, child->box ? child->box->area : Rect{});
}

void Box::PlaceIn(const Rect& around) {
    auto canvas = anchor.isSafe ? object->GetAbove<Canvas>() : nullptr;
    const Rect free = margin.Inside(canvas ? canvas->SafeMargin().Inside(around) : around);
    const Vector2 extent = SizeIn(free.Size());
    // The same point of the room and of the box meet: in a room from -200 to 200, a box 100 wide
    // with point.x 1 starts at -200 + 300 = 100 and ends at the right edge.
    const Vector2 corner = free.min + (free.Size() - extent) * anchor.point;

    // What moved it meanwhile moved it for good; in a new parent it stays where it was put.
    const Vector2 now = object->LocalPosition();
    if (placedBelow == object->Parent())
        at += now - placed;
    else if (placedBelow)
        at = now - corner - extent * pivot;
    Put({corner + at, corner + at + extent});
}

void Box::Put(const Rect& place) {
    const Vector2 extent = place.Size();
    area = {-extent * pivot, extent - extent * pivot};
    // Until something else moves the object, its local position equals placed; At() and PlaceIn()
    // take any difference as an added offset. A place from 60 to 160 with pivot 0.5 gives an area
    // from -50 to 50 and placed 110.
    placed = place.min + extent * pivot;
    placedBelow = object->Parent();
    object->SetLocalPosition(placed);
}

COMPONENT(Box, Component)
SHORT_FORM(Box, "box", anchor)
