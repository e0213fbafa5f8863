// Pictures by name, sharp at any size.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/bitmap.h"
#include "engine/graphics/painter.h"

class Data;
class Reader;

class Art {
  public:
    /// Finds a picture by its file name without extension: first in this data folder, then anywhere below art/.
    /// "things/cup" names a folder of art/. nullptr when there is no such picture.
    static std::shared_ptr<Art> Find(std::string_view name, std::string_view folder = {});
    /// From pixels that were generated or downloaded.
    static std::shared_ptr<Art> Make(Bitmap pixels);
    /// From SVG text, such as a recoloured drawing. nullptr when it has no size.
    static std::shared_ptr<Art> MakeFromSvg(std::string svg);
    /// An SVG's viewBox, y down; empty when it has none.
    static Rect ViewBox(std::string_view svg);
    /// Frees what Find has kept and nobody else owns, and its textures that were not drawn since the last call. What
    /// Make and MakeFromSvg returned keeps its textures.
    static void ForgetUnused();

    /// Its file's name without extension; empty for one that was made in play.
    const std::string& Name() const { return name; }
    /// World units when no other size is asked for: 100 of the picture's own pixels are one.
    Vector2 NaturalSize() const { return naturalSize; }
    /// The nine-slice borders in its own pixels, from `slices` in the table beside it, such as art/ui/ui.yaml. Zero for
    /// most.
    const Edges& Borders() const { return borders; }
    /// The alpha at a point between {0, 0}, lower left, and {1, 1}.
    float AlphaAt(Vector2 part) const;
    /// Whether it is more than a shade at a point of the frame that it is drawn in.
    bool IsSolidAt(const Rect& frame, Vector2 point) const;
    /// Whether anything of it is seen at its edge: then a turned picture needs soft edges.
    bool TouchesItsEdge() const;
    /// A texture that is sharp at this size and transform.
    Texture& TextureFor(const Painter& painter, const Affine& place, Vector2 size);

    static constexpr float PixelsPerUnit = 100;

  private:
    struct Drawn {
        int width;
        std::unique_ptr<Texture> texture;
        bool isUsed = true;  // since the last ForgetUnused
    };

    /// Shared with the threads that draw it.
    struct Source {
        std::string svg;
        Bitmap pixels;    // of one that was made in play
        std::string png;  // decoded only to be drawn: most of a book's cards never are
        Bitmap Draw(int width, int height) const;
    };
    struct PixelSize {
        int width, height;
    };
    /// The texture's size for a wanted width; bitmaps are never scaled up.
    PixelSize SizeFor(int width) const;

    static std::shared_ptr<Art> Load(const std::string& dataPath);
    Texture& TextureFor(const Painter& painter, float pixelsWide);
    const Bitmap& Outline() const;

    std::string name;
    std::shared_ptr<const Source> source;
    Vector2 naturalSize;
    Edges borders;
    std::vector<Drawn> sizes;
    /// The widths at which it was drawn lately: one picture may stand in several places.
    class SeenWidths {
      public:
        enum Change { Steady, Swaying, Slow, Fast };
        /// How this width, in pixels, differs from those of earlier frames.
        Change Note(float width, int frame);

      private:
        struct Seen {
            int steps = 0, firstFrame = 0;
        };
        std::array<Seen, 8> last = {};
        size_t next = 0;
    };
    SeenWidths seenWidths;
    /// What served a width that does not change, as in nearly every frame.
    struct {
        float pixels = 0;
        Texture* texture = nullptr;
    } steady;
    mutable Bitmap outline;  // a small raster, for alpha tests
    mutable std::optional<bool> touchesItsEdge;
};

/// Data names a picture as Art::Find does, from the folder of its own file.
void ReadValue(Reader& reader, const Data& data, std::shared_ptr<Art>& value);
