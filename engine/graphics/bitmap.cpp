/*
 * Moves pictures between PNG, JPEG or SVG bytes and plain RGBA rows, with SDL_image as the codec.
 * Decode reads the side lengths from the header itself before it lets a codec run, and DrawSvg
 * rasterises at a given size; both hand SDL's surface to FromSurface, which converts it, copies
 * its rows and frees it. Encoding goes the other way over a surface that borrows the bitmap's
 * bytes. Failure shows as an empty optional or an empty string.
 */
#include "engine/graphics/bitmap.h"

#include <SDL2/SDL_image.h>

#include <algorithm>
#include <cstring>
#include <memory>
#include <mutex>

#include "engine/base/files.h"

namespace {

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

/// SDL keeps an error text for each thread, and frees it only for the threads that it has started itself.
struct ErrorTextOfThread {
    ~ErrorTextOfThread() { SDL_TLSCleanup(); }
};

/// At its own size, or cut to another one.
std::optional<Bitmap> FromSurface(SDL_Surface* loaded, int width = 0, int height = 0) {
    thread_local const ErrorTextOfThread freedWithThread;
    // Owns the surface from here on, so every return frees it. Null is accepted and means that
    // loading failed.
    Surface surface(loaded, SDL_FreeSurface);
    if (surface && surface->format->format != SDL_PIXELFORMAT_RGBA32)
        surface.reset(SDL_ConvertSurfaceFormat(surface.get(), SDL_PIXELFORMAT_RGBA32, 0));
    if (!surface) return {};
    // Zero means the surface's own side. The new bytes are zero, so whatever the surface does not
    // cover stays transparent.
    Bitmap bitmap(width ? width : surface->w, height ? height : surface->h);
    const size_t rowBytes = size_t(std::min(bitmap.width, surface->w)) * 4;
    // Row by row, because SDL may pad its rows: pitch can exceed width * 4, while the bitmap's
    // rows are tight.
    for (int y = 0; y < std::min(bitmap.height, surface->h); ++y)
        std::memcpy(bitmap.At(0, y), static_cast<const uint8_t*>(surface->pixels) + size_t(y) * surface->pitch,
                    rowBytes);
    return bitmap;
}

uint32_t BigEndian(std::string_view bytes) {
    uint32_t number = 0;
    for (unsigned char byte : bytes) number = number << 8 | byte;
    return number;
}

/// The longer side, from the file's header; 0 for what is no JPEG.
uint32_t JpegSide(std::string_view file) {
    if (!file.starts_with("\xff\xd8")) return 0;
    // A segment is a two-byte marker and a length that counts its own two bytes: with length 16 at
    // 2, the next one starts at 20. The bound of 9 bytes keeps the sides at 5 to 8 readable.
    for (size_t at = 2; at + 9 <= file.size() && file[at] == '\xff'; at += 2 + BigEndian(file.substr(at + 2, 2))) {
        const uint8_t marker = file[at + 1];
        const bool isFrameHeader = marker >= 0xC0 && marker <= 0xC2;
        // Height comes first, then width, after the marker, the length and one byte of precision.
        if (isFrameHeader) return std::max(BigEndian(file.substr(at + 5, 2)), BigEndian(file.substr(at + 7, 2)));
        const bool hasLength = marker == 0xC4 || (marker >= 0xDB && marker != 0xFF);
        if (!hasLength) break;
    }
    return 0;
}

}  // namespace

Vector2 Bitmap::PngSize(std::string_view content) {
    // 24 bytes reach just to the end of the height: signature 8, chunk length 4, IHDR 4, width 4,
    // height 4.
    if (content.size() < 24 || !content.starts_with("\x89PNG\r\n\x1a\n") || content.substr(12, 4) != "IHDR") return {};
    return {float(BigEndian(content.substr(16, 4))), float(BigEndian(content.substr(20, 4)))};
}

std::optional<Bitmap> Bitmap::Decode(std::string_view content) {
    // Loaded once here, because loading the codecs on demand is not safe on several threads.
    [[maybe_unused]] static const int codecs = IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG);
    const Vector2 png = PngSize(content);
    const bool isPng = png != Vector2{};
    const float side = isPng ? std::max(png.x, png.y) : float(JpegSide(content));
    // A side of 0 also stands for an unrecognised header, so other formats end here.
    if (side == 0 || side > longestSide) return {};
    SDL_RWops* memory = SDL_RWFromConstMem(content.data(), int(content.size()));
    auto decoded = FromSurface(isPng ? IMG_LoadPNG_RW(memory) : IMG_LoadJPG_RW(memory));
    SDL_RWclose(memory);
    return decoded;
}

std::optional<Bitmap> Bitmap::Load(const std::string& path) {
    auto content = Files::Read(path);
    return content ? Decode(*content) : std::nullopt;
}

std::optional<Bitmap> Bitmap::DrawSvg(std::string_view content, int width, int height) {
    // A picture is in memory twice while it is drawn: backdrops take turns.
    static std::mutex largeOne;
    // Only large drawings wait for each other: 1280 x 1024 is 1,310,720 pixels and runs freely,
    // 1920 x 1080 is 2,073,600 and takes the lock until the return.
    std::unique_lock turn(largeOne, std::defer_lock);
    if (int64_t(width) * height > 1'500'000) turn.lock();
    SDL_RWops* memory = SDL_RWFromConstMem(content.data(), int(content.size()));
    // Rounding makes some a pixel larger than asked for.
    auto drawn = FromSurface(IMG_LoadSizedSVG_RW(memory, width, height), width, height);
    SDL_RWclose(memory);
    return drawn;
}

std::string Bitmap::EncodePng() const {
    Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint8_t*>(bytes.data()), width, height, 32, width * 4,
                                                       SDL_PIXELFORMAT_RGBA32),
                    SDL_FreeSurface);
    // The memory stream cannot grow, so the room is reserved first: 1000 x 1000 pixels get
    // 4,044,096 bytes.
    std::string png(bytes.size() + bytes.size() / 100 + 4096, 0);  // what cannot be packed grows a little
    SDL_RWops* memory = SDL_RWFromMem(png.data(), int(png.size()));
    const bool written = surface && IMG_SavePNG_RW(surface.get(), memory, 0) == 0;
    // The stream's position is the PNG's length, so it is read before closing.
    png.resize(written ? size_t(SDL_RWtell(memory)) : 0);
    SDL_RWclose(memory);
    return png;
}

bool Bitmap::SavePng(const std::string& path) const {
    std::string png = EncodePng();
    return !png.empty() && Files::Write(path, png);
}

Bitmap Bitmap::ScaledDown(int toWidth, int toHeight) const {
    if (toWidth >= width && toHeight >= height) return *this;
    Bitmap result(toWidth, toHeight);
    const float stepX = float(width) / float(toWidth), stepY = float(height) / float(toHeight);
    // The length that pixel `at` shares with a span. From 3 pixels to 2 the step is 1.5: the first
    // result takes all of pixel 0 and half of pixel 1.
    auto covered = [](int at, float from, float to) { return std::min(float(at + 1), to) - std::max(float(at), from); };
    for (int y = 0; y < toHeight; ++y) {
        const float top = float(y) * stepY, bottom = std::min(top + stepY, float(height));
        for (int x = 0; x < toWidth; ++x) {
            const float left = float(x) * stepX, right = std::min(left + stepX, float(width));
            float alpha = 0, sums[3] = {};
            for (int fromY = int(top); float(fromY) < bottom; ++fromY) {
                for (int fromX = int(left); float(fromX) < right; ++fromX) {
                    const uint8_t* pixel = At(fromX, fromY);
                    // Colour counts by its alpha, so that unseen pixels do not tint the edges:
                    // opaque red beside transparent black gives pure red with alpha 128.
                    const float weight = covered(fromX, left, right) * covered(fromY, top, bottom) * float(pixel[3]);
                    alpha += weight;
                    for (int i = 0; i < 3; ++i) sums[i] += float(pixel[i]) * weight;
                }
            }
            uint8_t* mean = result.At(x, y);
            for (int i = 0; i < 3; ++i) mean[i] = alpha > 0 ? uint8_t(sums[i] / alpha + 0.5f) : 0;
            mean[3] = uint8_t(alpha / (stepX * stepY) + 0.5f);
        }
    }
    return result;
}
