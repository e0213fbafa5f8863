// Draws frames, into a window or without any display.
//
//     painter.Begin(device.screenSize, camera.WorldToScreen(), background);
//     painter.Draw({.texture = &texture}, mesh, place);  // what comes later lies on top
//     Bitmap picture = painter.Read();                   // where one is wanted
//     painter.End();
#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>

#include "engine/base/geometry.h"
#include "engine/graphics/bitmap.h"
#include "engine/graphics/mesh.h"

struct PendingPixels;
struct TexturePage;

/// Pixels on the graphics device. Small textures share atlas pages, so that many are drawn in one call.
class Texture {
  public:
    /// `makePixels` is called when the texture is first drawn, and again after the device lost its textures.
    explicit Texture(std::function<Bitmap()> makePixels);
    /// With a known size, `makePixels` runs on worker threads: a level's first frame needs dozens.
    Texture(int width, int height, std::function<Bitmap()> makePixels);
    explicit Texture(Bitmap pixels);
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    /// While something opaque covers the scene, a painter that allows it does not wait for pixels: it leaves those
    /// textures out until its workers have made them. None is begun in the frame of the call, which has a scene to
    /// load.
    static void SetCovered(bool covered);
    /// Whether such pixels are still being made.
    static bool AnyPending();

  private:
    friend class Painter;
    void LeavePage();

    std::function<Bitmap()> makePixels;
    int width = 0, height = 0;  // where they are known beforehand
    std::unique_ptr<Texture> silhouette;
    std::shared_ptr<TexturePage> page;
    std::weak_ptr<PendingPixels> pending;
    struct {
        int x = 0, y = 0, width = 0, height = 0;
    } slot;
    Vector2 pageOrigin, pageSize;  // this texture's part of the page, from 0 to 1
};

/// Of all pictures and texts on the graphics device, without the painter's own off-screen layers.
int64_t TextureBytes();

/// How the triangles of one Draw are coloured.
struct Paint {
    Texture* texture = nullptr;  // null: vertex colours only
    bool isLight = false;        // additive blending
    Color fill = {0, 0, 0, 1};   // the colour that the picture blends to as `fillPhase` goes from 0 to 1
    float fillPhase = 0;
};

enum class MaskSide { Inside, Outside };

class Painter {
  public:
    Painter();
    ~Painter();

    /// The window is made smaller in proportion where the desktop has no room for it.
    bool OpenWindow(const std::string& title, Vector2 sizeInPixels, Vector2 smallestSize);
    /// In pixels; changes when the player resizes it.
    Vector2 WindowSize() const;
    void Close();
    /// See Texture::SetCovered. Off by default, so that a saved picture is always complete.
    void AllowLateTextures(bool allowed);

    /// Screen points are pixels, y up. Without a window, the first frame opens a renderer that needs no display. False
    /// when this machine cannot draw; the reason is logged.
    bool Begin(Vector2 screenSize, const Affine& worldToScreen, Color background);
    void End();
    /// The frame as drawn so far.
    Bitmap Read();
    /// Reuses the bitmap's memory.
    void Read(Bitmap& frame);

    /// `place` transforms the vertices to the world.
    void Draw(const Paint& paint, std::span<const Corner> corners, std::span<const uint16_t> indices,
              const Affine& place = {});
    void Draw(const Paint& paint, const Mesh& mesh, const Affine& place = {}) {
        Draw(paint, mesh.corners, mesh.indices, place);
    }
    /// Screen pixels a unit after `place`, along the axis that is scaled most.
    float PixelsPerUnit(const Affine& place = {}) const;
    /// Snaps `corner` to the pixel grid, which keeps upright text sharp.
    Affine OnWholePixels(Affine place, Vector2 corner) const;

    /// Multiplies all colours from now on.
    void SetTint(Color tint);

    /// Until PopClip, draws only inside this rectangle of the world, and inside those pushed before.
    void PushClip(const Rect& world);
    void PopClip();

    /// Renders a mask from the alpha of what `draw` draws. It is valid until the frame ends.
    int AddMask(const std::function<void()>& draw);
    /// Until EndMask, shows only what lies on this side of the mask. Masks can be nested.
    /// Neighbours with the same mask cost hardly more than one.
    void BeginMask(int mask, MaskSide side);
    void EndMask();
    /// Until EndFade, shows this much of what is drawn, as if it were one picture. Neighbours of one fade are one.
    void BeginFade(float alpha);
    void EndFade();

    /// From now on frames are not drawn, which needs no device, but summed up: those that look alike have one sum.
    void OnlySum();
    uint64_t Sum() const;

    /// The draw calls of the last finished frame.
    int DrawCalls() const;
    /// Counts the calls of Begin.
    int FrameNumber() const;

  private:
    struct State;
    std::unique_ptr<State> state;
};
