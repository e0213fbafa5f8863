// A picture as plain pixels: what was drawn, downloaded or made by code.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/geometry.h"

struct Bitmap {
    int width = 0, height = 0;
    std::vector<uint8_t> bytes;  // RGBA; rows from the top; straight alpha

    static constexpr int longestSide = 4096;  // what every device's textures can have

    Bitmap() = default;
    Bitmap(int width, int height) : width(width), height(height), bytes(size_t(width) * height * 4) {}

    bool IsEmpty() const { return bytes.empty(); }
    uint8_t* At(int x, int y) { return &bytes[(size_t(y) * width + x) * 4]; }
    const uint8_t* At(int x, int y) const { return &bytes[(size_t(y) * width + x) * 4]; }

    /// PNG and JPEG only, refused before decoding when a side is too long: it may come from a server. From any thread.
    static std::optional<Bitmap> Decode(std::string_view fileContent);
    static std::optional<Bitmap> Load(const std::string& path);
    /// From the file's header; {0, 0} for what is no PNG.
    static Vector2 PngSize(std::string_view fileContent);
    /// An SVG drawn at exactly this size.
    static std::optional<Bitmap> DrawSvg(std::string_view fileContent, int width, int height);

    /// Empty when there is nothing to encode.
    std::string EncodePng() const;
    bool SavePng(const std::string& path) const;

    /// Each pixel is the mean of those that it covers.
    Bitmap ScaledDown(int toWidth, int toHeight) const;
};
