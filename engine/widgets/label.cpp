#include "engine/widgets/label.h"

#include <algorithm>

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
    int shown;
    std::shared_ptr<const Bitmap> typed;  // while letters are still to come
};

Label::Label() = default;
Label::~Label() = default;

void Label::SetText(std::string to) {
    if (text == to) return;
    text = std::move(to);
    object->Rearrange();
}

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
    for (auto& gap : layout.pictures) pictures.push_back(FindPicture(gap.name));
    return layout;
}

Vector2 Label::NeededSize(float width) const {
    Request request = Ask({width, 0});
    if (request == measured) return neededSize;
    const Vector2 exact = LayOut(request).size;
    measured = std::move(request);
    return neededSize = {std::ceil(exact.x), std::ceil(exact.y)};  // the same words must fit into it again
}

std::shared_ptr<Art> Label::FindPicture(const std::string& sprite) const {
    const auto number = ParseNumber<size_t>(sprite);
    const std::string& name = number && *number < sprites.size() ? sprites[*number] : sprite;
    auto art = Art::Find(name, object->Folder());
    if (!art) LogError(object->Path() + ": there is no picture '" + name + "' for its text");
    return art;
}

Rect Label::LocalBounds() const {
    if (object->GetBox()) return object->GetBox()->Area();
    const Vector2 text = TextSize(), size = {box.x > 0 ? box.x : text.x, box.y > 0 ? box.y : text.y};
    return {-size * pivot, size - size * pivot};
}

Vector2 Label::TopLeft() const {
    const Rect bounds = LocalBounds();
    const Vector2 room = bounds.Size() - TextSize();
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
    const bool isChanging = pixelsPerUnit != lastScale && device.Now() - lastDrawn < 0.1;
    lastScale = pixelsPerUnit;
    lastDrawn = device.Now();
    if (!letters || letters->shown != shownLetters) return false;
    const float ratio = pixelsPerUnit / letters->pixelsPerUnit;
    return isChanging ? ratio < 1.4f && ratio > 0.4f : std::abs(ratio - 1) < 0.0005f;
}

/// Adds the new letters to those that stand there already.
Bitmap Label::TypeOn(const TextLayout& scaled, const Rect& ink, float pixelsPerUnit,
                     const std::function<Bitmap()>& drawAll) const {
    const bool isContinued = letters && letters->typed && letters->shown < shownLetters &&
                             letters->pixelsPerUnit == pixelsPerUnit && scaled.outlineWidth == 0 &&
                             letters->typed->width == int(ink.Size().x) && letters->typed->height == int(ink.Size().y);
    if (!isContinued) return drawAll();
    Bitmap bitmap = *letters->typed;
    DrawText(scaled, -ink.min, bitmap, shownLetters, letters->shown);
    return bitmap;
}

void Label::DrawLetters(Painter& painter) {
    constexpr float longestSide = 4000;  // in pixels
    const float longest = std::max(layout.size.x, layout.size.y);
    const float pixelsPerUnit = std::min(painter.PixelsPerUnit(object->World()), longestSide / longest);
    if (layout.glyphs.empty() || !(pixelsPerUnit > 0)) return;

    if (!LettersServe(pixelsPerUnit)) {
        const TextLayout scaled = layout.Scaled(pixelsPerUnit);
        const Rect ink = InkOf(scaled);
        const Rect place = {ink.min / pixelsPerUnit, ink.max / pixelsPerUnit};
        const auto draw = [scaled, ink, shown = shownLetters] {
            Bitmap bitmap(int(ink.Size().x), int(ink.Size().y));
            DrawText(scaled, -ink.min, bitmap, shown);
            return bitmap;
        };
        if (shownLetters < layout.letters) {
            auto typed = std::make_shared<const Bitmap>(TypeOn(scaled, ink, pixelsPerUnit, draw));
            letters.reset(new Letters{Texture([typed] { return *typed; }), place, pixelsPerUnit, shownLetters, typed});
        } else {
            letters.reset(new Letters{Texture(draw), place, pixelsPerUnit, shownLetters, nullptr});
        }
    }

    const Vector2 topLeft = TopLeft();
    const Rect& place = letters->place;
    const Rect at = {{topLeft.x + place.min.x, topLeft.y - place.max.y},
                     {topLeft.x + place.max.x, topLeft.y - place.min.y}};
    Mesh mesh;
    mesh.AddQuad(at, Color{1, 1, 1, color.a});
    painter.Draw({.texture = &letters->texture}, mesh, painter.OnWholePixels(object->World(), at.min));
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
