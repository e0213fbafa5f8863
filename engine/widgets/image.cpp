/*
 * Draws a picture, or a plain coloured rectangle, into the object's box and reveals as much of it
 * as amount allows. Draw takes its rectangle from LocalBounds; art without borders becomes one
 * revealed mesh, while art with borders goes to DrawBordered, which stretches a frame and clips
 * it. Both paths fill the same mesh member, which Draw clears first.
 */
#include "engine/widgets/image.h"

#include "engine/base/log.h"

void Image::SetArt(std::string name) {
    auto found = name.empty() ? nullptr : Art::Find(name, object->Folder());
    if (!found && !name.empty()) return LogError(object->Path() + ": there is no picture '" + name + "'");
    art = found;
    object->Rearrange();
}

void Image::SetAmount(float part) { amount = std::clamp(part, 0.0f, 1.0f); }

Vector2 Image::NeededSize(float width) const {
    if (!art) return {};
    const Vector2 natural = art->NaturalSize() * Art::PixelsPerUnit;
    // Only shrinks: a picture of 200 x 100 needs 50 x 25 at width 50, but stays 200 x 100 at width
    // 300 or 0.
    return width > 0 && width < natural.x ? natural * (width / natural.x) : natural;
}

Rect Image::LocalBounds() const {
    if (!object->GetBox()) return Rect::Around({}, NeededSize(0));
    const Rect area = object->GetBox()->Area();
    if (!keepsAspect || !art) return area;
    const Vector2 natural = art->NaturalSize(), room = area.Size();
    // The smaller ratio keeps both sides inside: 200 x 100 in a room of 100 x 100 becomes 100 x
    // 50, centred.
    return Rect::Around(area.Center(), natural * std::min(room.x / natural.x, room.y / natural.y));
}

void Image::Draw(Painter& painter) {
    const Rect at = LocalBounds();
    if (color.a <= 0 || amount <= 0 || at.Size().x <= 0 || at.Size().y <= 0) return;
    mesh.Clear();
    if (art && art->Borders() != Edges{}) return DrawBordered(painter, at);
    mesh.AddRevealed(at, fill, amount, color);
    const Affine& place = object->World();
    painter.Draw({.texture = art ? &art->TextureFor(painter, place, at.Size()) : nullptr}, mesh, place);
}

/// A bar that fills keeps its round end; only while it is shorter than its borders is it cut off.
void Image::DrawBordered(Painter& painter, const Rect& at) {
    const Affine& place = object->World();
    const Vector2 natural = art->NaturalSize() * Art::PixelsPerUnit, least = art->Borders().Size();
    const Rect side = RevealedSide(fill, amount);
    const Rect shown = {at.min + at.Size() * side.min, at.min + at.Size() * side.max};
    Rect whole = shown;
    // The frame stays at least as wide as its borders, unless the box itself is narrower. With
    // borders of 30 together, a box 100 wide and amount 0.1, shown is 10 wide and whole is 30; the
    // clip below then cuts it to 10.
    if (fill == Reveal::Rightwards) whole.max.x = std::max(shown.max.x, std::min(at.max.x, at.min.x + least.x));
    if (fill == Reveal::Leftwards) whole.min.x = std::min(shown.min.x, std::max(at.min.x, at.max.x - least.x));
    if (fill == Reveal::Upwards) whole.max.y = std::max(shown.max.y, std::min(at.max.y, at.min.y + least.y));
    if (fill == Reveal::Downwards) whole.min.y = std::min(shown.min.y, std::max(at.min.y, at.max.y - least.y));

    mesh.AddFrame(whole, natural, art->Borders(), color);
    painter.PushClip({place * shown.min, place * shown.max});
    painter.Draw({.texture = &art->TextureFor(painter, place, natural)}, mesh, place);
    painter.PopClip();
}

COMPONENT(Image, Renderer)
SHORT_FORM(Image, "image", art)
