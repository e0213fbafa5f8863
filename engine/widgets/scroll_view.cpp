/*
 * Shifts a content box inside the view's own area by `scrolled`, the distance from the top left
 * end. A press turns Still into Pressed, a long enough move into Dragged, letting go into Gliding,
 * and Update returns to Still once the content rests. ScrollTo stores a new distance, and
 * PutContent turns it into a place for the box. Layout comes in through Arrange, which places the
 * box by the same distance.
 */
#include "engine/widgets/scroll_view.h"

#include <cmath>

#include "engine/scene/scene.h"

static constexpr float slipBeforeScrolling = 24;  // design pixels that a finger may wander in a tap
static constexpr float friction = 3.5f, springiness = 14, slowest = 5, fast = 150;

static constexpr Vector2 Clamped(Vector2 v, Vector2 most) {
    return {std::clamp(v.x, 0.f, most.x), std::clamp(v.y, 0.f, most.y)};
}

// Where the content is

Box* ScrollView::Content() const {
    if (content) return content->GetBox();
    for (auto& child : object->Children())
        if (child->GetBox() && !child->IsDying()) return child->GetBox();
    return nullptr;
}

Vector2 ScrollView::Farthest() const {
    auto moved = Content();
    if (!moved) return {};
    const Vector2 over = moved->Size() - object->Area().Size();
    return {std::max(0.f, over.x), std::max(0.f, over.y)};
}

float ScrollView::HorizontalPosition() const {
    const float farthest = Farthest().x;
    return farthest > 0 ? scrolled.x / farthest : 0;
}
float ScrollView::VerticalPosition() const {
    // `scrolled.y` counts down from the top while the position counts up: with 400 to scroll, 100
    // gives 1 - 100 / 400 = 0.75.
    const float farthest = Farthest().y;
    return farthest > 0 ? 1 - scrolled.y / farthest : 1;
}
void ScrollView::SetHorizontalPosition(float position) {
    speed.x = 0;
    ScrollTo({Farthest().x * std::clamp(position, 0.f, 1.f), scrolled.y});
}
void ScrollView::SetVerticalPosition(float position) {
    speed.y = 0;
    ScrollTo({scrolled.x, Farthest().y * (1 - std::clamp(position, 0.f, 1.f))});
}

void ScrollView::Center(const Object& inside) {
    auto moved = Content();
    if (!moved) return;
    const Vector2 place = moved->object->World().Inverse() * inside.Position(), window = object->Area().Size();
    const Rect all = moved->Area();
    speed = {};
    // y points up, so the distance from the top is max.y - place.y. With 400 to scroll in a window
    // 600 high, something 500 below the top gives 500 - 300 = 200.
    ScrollTo(Clamped({place.x - all.min.x - window.x / 2, all.max.y - place.y - window.y / 2}, Farthest()));
}

void ScrollView::ScrollTo(Vector2 distance) {
    // Not clamped here: a drag or a glide may pass an end.
    scrolled = distance;
    if (Content()) PutContent(object->Area());
}

bool ScrollView::Places(const Box& child) const { return &child == Content(); }

void ScrollView::Arrange(const Rect& area) {
    auto moved = Content();
    if (!moved) return;
    const Vector2 size = moved->SizeIn(area.Size());
    moved->Put({area.min, area.min + size});
    // Clamping during a drag or a glide would cut off the stretch beyond the end. The Put above
    // comes first, as Farthest reads the content's size.
    if (state == Still || state == Pressed) scrolled = Clamped(scrolled, Farthest());
    PutContent(area);
}

void ScrollView::PutContent(const Rect& area) {
    auto moved = Content();
    const Vector2 size = moved->Size(), room = area.Size() - size, anchor = moved->GetAnchor().point;
    // Content larger than the window has negative room: adding it to min.y makes the tops meet,
    // and scrolling down then raises the box.
    const Vector2 corner = {
        room.x >= 0 ? area.min.x + room.x * anchor.x - scrolled.x : area.min.x - scrolled.x,
        room.y >= 0 ? area.min.y + room.y * anchor.y + scrolled.y : area.min.y + room.y + scrolled.y};
    moved->Put({corner, corner + size});
}

std::optional<Rect> ScrollView::Clip() const {
    const Affine& world = object->World();
    const Rect area = object->Area();
    Rect seen{world * area.min, world * area.min};
    seen.Include(world * area.max);
    return seen;
}

// Moving it

void ScrollView::OnPress(Vector2 place) {
    grip = object->World().Inverse() * place;
    const bool isFast = speed.Length() > fast;
    state = Pressed;
    speed = {};
    if (isFast) TakeFinger();  // the press that stops it hits nothing else
}

void ScrollView::TakeFinger() {
    state = Dragged;
    scrolledAtGrip = scrolled;
    input.Claim(*this);
}

void ScrollView::LetGo() {
    // Even a mere tap goes on to Gliding, so that content stopped beyond an end springs back.
    if (state != Still) state = Gliding;
}

/// Past its end the content follows more and more slowly.
Vector2 ScrollView::Stretched(Vector2 distance) const {
    const Vector2 inside = Clamped(distance, Farthest()), over = distance - inside, view = object->Area().Size();
    // In a view 600 wide, a pull of 300 past the end shows as 300 / (1 + 1) = 150; however long
    // the pull, it stays under 300.
    auto soften = [](float past, float room) { return past / (1 + std::abs(past) * 2 / std::max(room, 1.f)); };
    return inside + Vector2{soften(over.x, view.x), soften(over.y, view.y)};
}

void ScrollView::OnHold(Vector2 place) {
    if (state != Pressed && state != Dragged) return;
    const Vector2 now = object->World().Inverse() * place;
    const Vector2 way = {horizontal ? grip.x - now.x : 0, vertical ? now.y - grip.y : 0};
    if (state == Pressed) {
        if (way.Length() < slipBeforeScrolling) return;
        // Measuring anew from here keeps the content from jumping by the slip.
        grip = now;
        return TakeFinger();
    }
    const Vector2 before = scrolled;
    ScrollTo(Stretched(scrolledAtGrip + way));
    if (gameTime.realDelta > 0) speed = Mix(speed, (scrolled - before) / gameTime.realDelta, 0.5f);
}

void ScrollView::OnDisable() {
    Widget::OnDisable();
    state = Still;
    speed = {};
}

/// Glides on and comes back from beyond its ends, in real time.
void ScrollView::Update() {
    if (state != Gliding) return;
    const float seconds = gameTime.realDelta;
    const Vector2 inside = Clamped(scrolled, Farthest());
    // Beyond an end only the spring moves it.
    if (scrolled.x != inside.x) speed.x = 0;
    if (scrolled.y != inside.y) speed.y = 0;
    // The exponentials let spring and friction act alike at different frame rates.
    Vector2 next = Mix(scrolled, inside, 1 - std::exp(-springiness * seconds)) + speed * seconds;
    speed *= std::exp(-friction * seconds);
    if (speed.Length() < slowest && Distance(next, inside) < 0.5f) {
        state = Still;
        next = Clamped(next, Farthest());
    }
    ScrollTo(next);
}

COMPONENT(ScrollView, Widget)
SHORT_FORM(ScrollView, "scroll", content)
