/*
 * Lays text out, draws its letters into one texture and shows that as quads, with pictures set
 * into the gaps. Layout and NeededSize each remember the last Request they answered and work again
 * only when a new one differs, so fields can be written directly. A new layout also drops the
 * letter texture and finds the pictures again. Draw therefore calls Layout first, and DrawLetters
 * and DrawSprites then rely on those members being current.
 */
#include "engine/widgets/label.h"

#include <algorithm>
#include <limits>

#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/graphics/art.h"
#include "engine/graphics/painter.h"
#include "engine/platform/device.h"

std::string Label::playerLanguage = "en";

struct Label::Letters {
    Texture texture;
    Rect place;  // from the text's top left corner, y down
    float pixelsPerUnit;
};

// Defaulted here, where Letters is complete, since a unique_ptr cannot delete an incomplete type.
Label::Label() = default;
Label::~Label() = default;

void Label::SetText(std::string to) {
    if (text == to) return;
    text = std::move(to);
    object->Rearrange();
}

// Gathers what shapes the letters. What is left out, such as alpha, pivot or shownLetters, can
// change without a new layout; a new field that alters the letters must go in here, or the old
// layout and texture would stay in use.
Label::Request Label::Ask(Vector2 room) const {
    // Fading needs no new letters.
    const TextStyle style{.size = std::max(size, 0.001f),
                          .color = color.WithAlpha(1),
                          .outlineColor = outlineColor,
                          .outlineWidth = outlineWidth,
                          .align = align,
                          .bold = bold,
                          .language = language.empty() ? playerLanguage : language,
                          .lineSpacing = lineSpacing};
    return {text, style, room, smallestSize, sprites};
}

// A side of 0 or less counts as unlimited. The height matters only when smallestSize is set;
// otherwise the text may grow taller than its box.
TextLayout Label::LayOut(const Request& request) {
    const Vector2 room = {request.box.x > 0 ? request.box.x : AnyWidth, request.box.y > 0 ? request.box.y : AnyWidth};
    if (request.smallestSize > 0) return FitText(request.text, request.style, room, request.smallestSize);
    return LayOutText(request.text, request.style, room.x);
}

const TextLayout& Label::Layout() const {
    Request request = Ask(object->GetBox() ? object->GetBox()->Size() : box);
    if (request == laidOut) return layout;
    layout = LayOut(request);
    laidOut = std::move(request);
    letters.reset();
    pictures.clear();
    // Kept index for index with layout.pictures, so a picture that is not found leaves a null
    // entry instead of being skipped.
    for (auto& gap : layout.pictures) pictures.push_back(FindPicture(gap.name));
    return layout;
}

/// With as few lines as give it a good shape, and no word parted for it.
Vector2 Label::CompactSize(Request request) {
    constexpr float longestLine = 5, step = 0.1f;  // in heights of a line, and in lines
    const Request asked = request;
    request.box.x = 0;
    const Vector2 line = LayOut(request).size;
    const float lines = std::ceil(std::sqrt(line.x / line.y / longestLine));
    if (request.smallestSize <= 0) request.smallestSize = request.style.size / 2;  // shrinks where a word does not fit
    // Starts at an even share of the single line and widens by a tenth of that share, because
    // words rarely break evenly: for 3 lines the widths are 0.333 of it, 0.367, 0.4 and so on. For
    // one line the loop does not run, and the request is laid out as asked.
    for (float length = 1 / lines; length < 1; length += step / lines) {
        request.box.x = line.x * length;
        if (asked.box.x > 0 && request.box.x > asked.box.x) break;
        const TextLayout layout = LayOut(request);
        // A font smaller than asked means that a word did not fit, so this width is passed over.
        if (layout.fontSize >= request.style.size && float(layout.lines.size()) <= lines) return layout.size;
    }
    return LayOut(asked).size;
}

Vector2 Label::NeededSize(float width) const {
    Request request = Ask({width, 0});
    if (request == measured) return neededSize;
    const Vector2 exact = compact ? CompactSize(request) : LayOut(request).size;
    measured = std::move(request);
    return neededSize = {std::ceil(exact.x), std::ceil(exact.y)};  // the same words must fit into it again
}

std::shared_ptr<Art> Label::FindPicture(const std::string& sprite) const {
    const auto number = ParseNumber<size_t>(sprite);
    // A number within sprites picks from that list; anything else, even a number past its end, is
    // looked up as a name.
    const std::string& name = number && *number < sprites.size() ? sprites[*number] : sprite;
    auto art = Art::Find(name, object->Folder());
    if (!art) LogError(object->Path() + ": there is no picture '" + name + "' for its text");
    return art;
}

Rect Label::LocalBounds() const {
    if (object->GetBox()) return object->GetBox()->Area();
    const Vector2 text = TextSize(), size = {box.x > 0 ? box.x : text.x, box.y > 0 ? box.y : text.y};
    // Puts the pivot at the local origin: a size of 4 x 2 with pivot (0.5, 0.5) spans -2 to 2 and
    // -1 to 1.
    return {-size * pivot, size - size * pivot};
}

Vector2 Label::TopLeft() const {
    const Rect bounds = LocalBounds();
    const Vector2 room = bounds.Size() - TextSize();
    // Start and End follow the reading direction, so a text that starts at the right has Start on
    // its right side.
    const bool isAtRight = align == (Layout().startsRight ? TextAlign::Start : TextAlign::End);
    const float right = align == TextAlign::Center ? 0.5f : isAtRight ? 1 : 0;
    return {bounds.min.x + room.x * right, bounds.max.y - room.y * float(verticalAlign) / 2};
}

void Label::Draw(Painter& painter) {
    Layout();
    if (color.a <= 0) return;
    DrawLetters(painter);
    DrawSprites(painter);
}

// While a text grows or shrinks, its letters serve as long as nobody sees the difference.
bool Label::LettersServe(float pixelsPerUnit) {
    // A new scale within 0.1 seconds of the last draw counts as an animation. Letters made at 50
    // pixels a unit then serve between 20 and 70; once the scale holds still for a draw, they are
    // remade unless it matches almost exactly.
    const bool isChanging = pixelsPerUnit != lastScale && device.Now() - lastDrawn < 0.1;
    lastScale = pixelsPerUnit;
    lastDrawn = device.Now();
    if (!letters) return false;
    const float ratio = pixelsPerUnit / letters->pixelsPerUnit;
    return isChanging ? ratio < 1.4f && ratio > 0.4f : std::abs(ratio - 1) < 0.0005f;
}

/// While a text is typed, its whole texture is made once and uncovered: the finished lines, and a part of the current
/// one.
static std::vector<Rect> ShownParts(const TextLayout& layout, const Rect& ink, int shownLetters) {
    // Finds the first hidden glyph by letter number, not by its place in the list. Shown glyphs
    // rank last, so getting one means that no glyph is hidden. The list must not be empty, which
    // DrawLetters checks beforehand.
    auto next = std::ranges::min_element(layout.glyphs, {}, [&](auto& glyph) {
        return glyph.letter < shownLetters ? std::numeric_limits<int>::max() : glyph.letter;
    });
    if (next->letter < shownLetters) return {ink};
    const Rect& line = layout.lines[size_t(next->line)].place;
    // The first and last lines reach to the edge of the ink, so that ink outside their own place
    // is not cut off.
    const float top = next->line == 0 ? ink.min.y : line.min.y;
    const float bottom = size_t(next->line) + 1 == layout.lines.size() ? ink.max.y : line.max.y;
    // Read from the left, the line is covered from its first hidden glyph on; from the right, up to its last shown one.
    float edge = ink.max.x;
    for (auto& glyph : layout.glyphs)
        if (glyph.line == next->line && (glyph.letter < shownLetters) == layout.startsRight)
            edge = std::min(edge, glyph.place.x);
    const Rect typed =
        layout.startsRight ? Rect{{edge, top}, {ink.max.x, bottom}} : Rect{{ink.min.x, top}, {edge, bottom}};
    return {{ink.min, {ink.max.x, top}}, typed};
}

void Label::DrawLetters(Painter& painter) {
    constexpr float longestSide = 4000;  // in pixels
    const float longest = std::max(layout.size.x, layout.size.y);
    // Caps the texture's longer side: a text 50 units long gets at most 4000 / 50 = 80 pixels a
    // unit.
    const float pixelsPerUnit = std::min(painter.PixelsPerUnit(object->World()), longestSide / longest);
    if (layout.glyphs.empty() || !(pixelsPerUnit > 0)) return;

    if (!LettersServe(pixelsPerUnit)) {
        const TextLayout scaled = layout.Scaled(pixelsPerUnit);
        const Rect ink = InkOf(scaled);
        const Rect place = {ink.min / pixelsPerUnit, ink.max / pixelsPerUnit};
        // Captures copies, so it does not depend on these locals if it runs later.
        const auto draw = [scaled, ink] {
            Bitmap bitmap(int(ink.Size().x), int(ink.Size().y));
            DrawText(scaled, -ink.min, bitmap);
            return bitmap;
        };
        letters.reset(new Letters{Texture(draw), place, pixelsPerUnit});
    }

    const Vector2 topLeft = TopLeft();
    // The layout counts y downwards from the text's top, the object's space upwards, so the part's
    // top and bottom change places.
    auto placed = [&](const Rect& part) {
        return Rect{{topLeft.x + part.min.x, topLeft.y - part.max.y}, {topLeft.x + part.max.x, topLeft.y - part.min.y}};
    };
    const Rect whole = placed(letters->place);
    auto inTexture = [&](Vector2 at) {
        return Vector2{(at.x - whole.min.x) / whole.Size().x, (at.y - whole.min.y) / whole.Size().y};
    };
    Mesh mesh;
    if (shownLetters >= layout.letters) {
        // White, because the letters' colours are already in the texture; only the fade is applied
        // here.
        mesh.AddQuad(whole, Color{1, 1, 1, color.a});
    } else if (shownLetters > 0) {
        for (auto& part : ShownParts(layout, letters->place, shownLetters)) {
            const Rect at = placed(part);
            mesh.AddQuad(at, Color{1, 1, 1, color.a}, {inTexture(at.min), inTexture(at.max)});
        }
    }
    painter.Draw({.texture = &letters->texture}, mesh, painter.OnWholePixels(object->World(), whole.min));
}

void Label::DrawSprites(Painter& painter) {
    for (size_t i = 0; i < pictures.size(); ++i) {
        const TextPicture& picture = layout.pictures[i];
        const auto& art = pictures[i];
        if (!art || picture.letter >= shownLetters) continue;

        const Vector2 gap = picture.place.Size(), natural = art->NaturalSize();
        const Vector2 size = natural * std::min(gap.x / natural.x, gap.y / natural.y);
        const Vector2 middle = TopLeft() + Vector2{picture.place.Center().x, -picture.place.Center().y};
        Mesh mesh;
        mesh.AddQuad(Rect::Around(middle, size), Color{1, 1, 1, color.a});
        painter.Draw({.texture = &art->TextureFor(painter, object->World(), size)}, mesh, object->World());
    }
}

COMPONENT(Label, Renderer)
SHORT_FORM(Label, "label", text)
