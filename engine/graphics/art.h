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
    /// A picture by its file's name without ending: first in this data folder, then anywhere below art/.
    /// "things/cup" asks for the one in that folder of art/. None when there is no such picture.
    static std::shared_ptr<Art> Find(std::string_view name, std::string_view folder = {});
    /// A picture that was made or loaded in play.
    static std::shared_ptr<Art> Make(Bitmap pixels);
    /// A drawing that was changed in play, such as one in other colours. None without a size.
    static std::shared_ptr<Art> MakeFromSvg(std::string svg);
    /// Between levels: frees the pictures that nobody holds any more, and sizes that were not drawn since the last
    /// time.
    static void ForgetUnused();

    /// World units when no other size is asked for: 100 of the picture's own pixels are one.
    Vector2 NaturalSize() const { return naturalSize; }
    /// What keeps its width where the picture is stretched, in its own pixels: `slices` in the table beside it, such as
    /// art/ui/ui.yaml. None for most.
    const Edges& Borders() const { return borders; }
    /// How much covers what lies below, from 0 to 1, at a point between {0, 0}, lower left, and {1, 1}.
    float AlphaAt(Vector2 part) const;
    /// Its edge is part of the picture, as of a door or a card, and not empty.
    bool FillsItsRectangle() const;
    /// Sharp when it is drawn with this size and `place`.
    Texture& TextureFor(const Painter& painter, const Affine& place, Vector2 size);

    static constexpr float PixelsPerUnit = 100;

  private:
    struct Drawn {
        int width;
        std::unique_ptr<Texture> texture;
        bool isUsed = true;  // since unused ones were forgotten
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
    /// Of what is drawn when this width is wanted: given pixels are never made more than they are.
    PixelSize SizeFor(int width) const;

    static std::shared_ptr<Art> Load(const std::string& dataPath);
    Texture& TextureFor(float pixelsWide);
    const Bitmap& Outline() const;

    std::shared_ptr<const Source> source;
    Vector2 naturalSize;
    Edges borders;
    std::vector<Drawn> sizes;
    std::array<int, 8> lastWidths = {};  // one picture may stand in several places
    size_t nextLast = 0;
    mutable Bitmap outline;  // small, for questions about its shape
    mutable std::optional<bool> fillsItsRectangle;
};

/// Data names a picture as Art::Find does, from the folder of its own file.
void ReadValue(Reader& reader, const Data& data, std::shared_ptr<Art>& value);
