/*
 * Turns an Art, or a list of points, into meshes placed in the world. Size() settles the
 * dimensions, Unflipped() lays them around the pivot in local units, and Place() adds the flips to
 * the object's world transform, so drawing and hit tests share one rectangle and one matrix.
 * Picture and Line refill their mesh whenever they draw, then hand it to the painter with that
 * matrix.
 */
#include "engine/graphics/picture.h"

#include "engine/base/log.h"

void ArtRenderer::SetArt(std::string name) {
    if (auto found = Art::Find(name, object->Folder()))
        art = found;
    else
        LogError(object->Path() + ": there is no picture '" + name + "'");
}

Vector2 ArtRenderer::Size() const {
    if (!art) return {width, height};
    const Vector2 natural = NaturalSize();
    // An object with a box ignores width and height.
    if (object->GetBox()) {
        const Vector2 room = object->Area().Size();
        // The smaller ratio fits the whole picture in without distortion: 4 by 2 in a room of 2 by
        // 2 gives a factor of 0.5, so 2 by 1.
        return natural * std::min(room.x / natural.x, room.y / natural.y);
    }
    // One given side keeps the proportions: width 8 for a natural 4 by 2 gives height 4.
    if (width > 0) return {width, height > 0 ? height : width * natural.y / natural.x};
    return height > 0 ? Vector2{height * natural.x / natural.y, height} : natural;
}

Vector2 ArtRenderer::NaturalSize() const { return art->NaturalSize() * Art::PixelsPerUnit / PixelsPerUnit(); }

Rect ArtRenderer::Unflipped() const {
    const Vector2 size = Size();
    return {-size * pivot, size - size * pivot};
}

Rect ArtRenderer::LocalBounds() const {
    Rect bounds = Unflipped();
    // The pivot is the origin, so mirroring negates x and swaps the ends to keep min below max: -1
    // to 3 becomes -3 to 1.
    if (flipX) bounds = {{-bounds.max.x, bounds.min.y}, {-bounds.min.x, bounds.max.y}};
    if (flipY) bounds = {{bounds.min.x, -bounds.max.y}, {bounds.max.x, -bounds.min.y}};
    return bounds;
}

Affine ArtRenderer::Place() const {
    return object->World() * Affine{{flipX ? -1.0f : 1.0f, 0}, {0, flipY ? -1.0f : 1.0f}, {}};
}

void Picture::Draw(Painter& painter) {
    if (!art || color.a <= 0) return;
    const Affine place = Place();
    const Rect at = Unflipped();
    const bool isStretched = width > 0 && height > 0 && art->Borders() != Edges{};
    const bool isTurned = place.right.y != 0 && place.right.x != 0;
    mesh.Clear();
    // The order matters: a stretched frame wins over a dent and a partial reveal, and a dent shows
    // only on a fully revealed picture.
    if (isStretched)
        mesh.AddFrame(at, NaturalSize(), art->Borders() * (1 / PixelsPerUnit()), color);
    else if (dent.depth != 0 && revealed >= 1)
        mesh.AddDented(at, dent, color);
    else if (isTurned && revealed >= 1 && art->TouchesItsEdge())
        mesh.AddSoftQuad(at, color, 1 / painter.PixelsPerUnit(place));
    else
        mesh.AddRevealed(at, reveal, revealed, color);
    Texture& texture = art->TextureFor(painter, place, isStretched ? NaturalSize() : at.Size());
    painter.Draw({&texture, isLight, fillColor, fillPhase}, mesh, place);
}

void Picture::Press(Vector2 place, float radius, float depth) {
    // The floor keeps the division below finite when the object is scaled to zero.
    const float scale = std::max(std::abs(object->WorldScale().x), 1e-6f);
    dent = {Place().Inverse() * place, radius / scale, depth};
}

bool Picture::IsSeenAt(Vector2 place) const {
    constexpr float shade = 0.4f;
    // The inverse of Place() undoes the flips too, so the point can be compared with the unflipped
    // rectangle.
    return art && !isLight && color.a > shade && revealed > 0 && art->IsSolidAt(Unflipped(), Place().Inverse() * place);
}

void Mask::DrawMask(Painter& painter) {
    Mesh shape;
    shape.AddQuad(Unflipped());
    const Affine place = Place();
    painter.Draw({.texture = art ? &art->TextureFor(painter, place, Size()) : nullptr}, shape, place);
}

void Line::SetWorldPoint(size_t index, Vector2 place) {
    // An index past the end fills the gap with default points.
    if (points.size() <= index) points.resize(index + 1);
    points[index] = object->World().Inverse() * place;
}

void Line::Draw(Painter& painter) {
    mesh.Clear();
    // The last argument is one pixel in local units, held to 1 at most so that a tiny scale can't
    // blow it up.
    mesh.AddLine(points, width, color, 1 / std::max(1.0f, painter.PixelsPerUnit(object->World())));
    painter.Draw({}, mesh, object->World());
}

Rect Line::LocalBounds() const {
    if (points.empty()) return {};
    Rect bounds{points[0], points[0]};
    for (Vector2 point : points) bounds.Include(point);
    return {bounds.min - Vector2{width, width} / 2, bounds.max + Vector2{width, width} / 2};
}

COMPONENT(ArtRenderer, Renderer)
COMPONENT(Picture, ArtRenderer)
SHORT_FORM(Picture, "picture", art)
COMPONENT(Mask, ArtRenderer)
SHORT_FORM(Mask, "mask", art)
COMPONENT(Line, Renderer)
