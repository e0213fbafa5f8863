// A text in the scene or the interface, sharp at any size.
//
//     label: Out of order
//     label: {text: Out of order, size: 0.4, box: [3, 1], smallestSize: 0.2}
//
// In the interface its object's box takes the place of its own, and sizes are design pixels:
//
//     {object: Title, box: {anchor: top, size: [700, 90]}, label: {text: Out of order, size: 52, smallestSize: 30}}
//
// Its values may change at any time; letters are drawn again only when something did.
#pragma once

#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/graphics/renderer.h"
#include "engine/text/text.h"
#include "engine/widgets/box.h"

class Art;

enum class VerticalAlign : int { Top, Middle, Bottom };

class Label : public Renderer, public Sized {
  public:
    std::string text;              // may hold the tags listed in text.h
    float size = 0.25f;            // a capital is 0.7 of it high
    float smallestSize = 0;        // when set, the text shrinks down to this size to fit its box
    Vector2 box;                   // lines are broken to its width; a side of 0 is as long as the text
    Vector2 pivot = {0.5f, 0.5f};  // the point of the box that lies on its object's place
    TextAlign align = TextAlign::Center;
    VerticalAlign verticalAlign = VerticalAlign::Middle;
    Color color;
    Color outlineColor = {0, 0, 0, 1};
    float outlineWidth = 0;
    bool bold = true;
    bool compact = false;  // broken into short lines rather than wide, where its box fits it
    float lineSpacing = 1;
    std::string language;              // the player's where it is empty
    std::vector<std::string> sprites;  // pictures for <sprite=0>, <sprite=1>...; <sprite=heart> needs no entry
    int shownLetters = std::numeric_limits<int>::max();  // how many letters are visible, for typing effects

    static std::string playerLanguage;

    Label();
    ~Label() override;

    /// Also invalidates the layouts around it.
    void SetText(std::string to);
    /// The size of the laid-out text.
    Vector2 TextSize() const { return Layout().size; }
    /// After shrinking.
    float ShownSize() const { return Layout().fontSize; }
    /// In grapheme clusters, without tags.
    int LetterCount() const { return Layout().letters; }

    void Draw(Painter& painter) override;
    Rect LocalBounds() const override;
    Vector2 NeededSize(float width) const override;
    std::string Caption() const override { return text; }
    Color GetColor() const override { return color; }
    void SetColor(Color to) override { color = to; }

    FIELDS(Label, text, size, smallestSize, box, pivot, align, verticalAlign, color, outlineColor, outlineWidth, bold,
           compact, lineSpacing, language, sprites)
    OPERATIONS(Label, SetText)

  private:
    struct Request {
        std::string text;
        TextStyle style;
        Vector2 box;
        float smallestSize = 0;
        std::vector<std::string> sprites;
        bool operator==(const Request&) const = default;
    };
    struct Letters;

    Request Ask(Vector2 room) const;
    static TextLayout LayOut(const Request& request);
    static Vector2 CompactSize(Request request);
    const TextLayout& Layout() const;
    std::shared_ptr<Art> FindPicture(const std::string& sprite) const;
    Vector2 TopLeft() const;
    bool LettersServe(float pixelsPerUnit);
    void DrawLetters(Painter& painter);
    void DrawSprites(Painter& painter);

    mutable std::optional<Request> laidOut;
    mutable TextLayout layout;
    mutable std::optional<Request> measured;
    mutable Vector2 neededSize;
    mutable std::vector<std::shared_ptr<Art>> pictures;  // for the layout's gaps
    mutable std::unique_ptr<Letters> letters;            // null after a change
    float lastScale = 0;
    double lastDrawn = 0;
};
