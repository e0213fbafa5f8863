#include "engine/graphics/painter.h"

#include <SDL2/SDL.h>
#include <malloc.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <future>
#include <optional>
#include <ranges>
#include <utility>

#include "engine/base/log.h"
#include "engine/base/thread_pool.h"
#include "engine/graphics/packer.h"

#if __has_feature(address_sanitizer)
#include <sanitizer/lsan_interface.h>
/// OpenGL drivers never free some of what they take at their first steps. That is not to hide leaks of the game's.
using DriverLeaks = __lsan::ScopedDisabler;
#else
struct DriverLeaks {
    ~DriverLeaks() {}
};
#endif

namespace {

constexpr int PageSide = 2048;
constexpr int LaterPageSide = 1024;  // of shared pages after the first, which may have to be made in mid-play
constexpr int LargestOnPage = 512;   // larger ones would leave too much room unused: they are a page of their own
constexpr int Border = 1;            // repeats a picture's edge, for smooth scaling must not see its neighbours
constexpr auto TextureBudget = std::chrono::milliseconds(5);  // of a frame under a cover
constexpr size_t ManyPixels = 1 << 20;
constexpr size_t MostPending = 1 << 20;  // pixels in memory beside their textures, under a cover
constexpr int WhiteSide = 4;             // lets plain shapes be drawn together with pictures

using SdlTexture = std::unique_ptr<SDL_Texture, decltype(&SDL_DestroyTexture)>;

SDL_BlendMode Blending(SDL_BlendFactor source, SDL_BlendFactor below) {
    return SDL_ComposeCustomBlendMode(source, below, SDL_BLENDOPERATION_ADD, source, below, SDL_BLENDOPERATION_ADD);
}
// Textures hold colours multiplied by alpha. A corner whose colour counts and whose alpha is 0 then adds light,
// so that covering and adding pictures go into one call.
SDL_BlendMode Covering() { return Blending(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA); }
SDL_BlendMode KeepingInside() { return Blending(SDL_BLENDFACTOR_ZERO, SDL_BLENDFACTOR_SRC_ALPHA); }
SDL_BlendMode KeepingOutside() { return Blending(SDL_BLENDFACTOR_ZERO, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA); }

uint8_t Byte(float part) { return uint8_t(std::clamp(part, 0.0f, 1.0f) * 255 + 0.5f); }

constexpr Color Transparent = {0, 0, 0, 0};
constexpr Rect Nothing = {{1e9f, 1e9f}, {-1e9f, -1e9f}};
void Include(Rect& rect, const Rect& other) {
    rect.Include(other.min);
    rect.Include(other.max);
}

/// Alpha multiplied in, with the edge repeated around it.
std::vector<uint8_t> ForTexture(Bitmap bitmap, int border) {
    for (uint8_t *pixel = bitmap.bytes.data(), *end = pixel + bitmap.bytes.size(); pixel != end; pixel += 4)
        for (int i = 0; i < 3 && pixel[3] != 255; ++i) pixel[i] = uint8_t((pixel[i] * pixel[3] + 127) / 255);
    if (border == 0) return std::move(bitmap.bytes);
    std::vector<uint8_t> result(size_t(bitmap.width + 2 * border) * (bitmap.height + 2 * border) * 4);
    uint8_t* to = result.data();
    for (int y = -border; y < bitmap.height + border; ++y)
        for (int x = -border; x < bitmap.width + border; ++x, to += 4)
            std::copy_n(bitmap.At(std::clamp(x, 0, bitmap.width - 1), std::clamp(y, 0, bitmap.height - 1)), 4, to);
    return result;
}

Bitmap White(Bitmap bitmap) {
    for (size_t i = 0; i < bitmap.bytes.size(); ++i)
        if (i % 4 != 3) bitmap.bytes[i] = 255;
    return bitmap;
}

/// Adds its own lifetime to a sum.
struct Stopwatch {
    std::chrono::steady_clock::duration& sum;
    const std::chrono::steady_clock::time_point begin = std::chrono::steady_clock::now();
    explicit Stopwatch(std::chrono::steady_clock::duration& sum) : sum(sum) {}
    ~Stopwatch() { sum += std::chrono::steady_clock::now() - begin; }
};

Vector2 FittedToDesktop(Vector2 size) {
    constexpr float frame = 64;  // for the title bar, which the usable bounds do not allow for
    SDL_Rect desktop;
    if (SDL_GetDisplayUsableBounds(0, &desktop) != 0 || float(desktop.h) <= frame) return size;
    return size * std::min({1.f, float(desktop.w) / size.x, (float(desktop.h) - frame) / size.y});
}

/// What goes to the renderer in one call.
struct Batch {
    TexturePage* page = nullptr;
    std::vector<SDL_Vertex> corners;
    std::vector<int> indices;
    Rect bounds;  // in pixels, y down
};

}  // namespace

static int64_t pageBytes = 0;
int64_t TextureBytes() { return pageBytes; }

struct TexturePage {
    SdlTexture texture;  // none once the renderer is closed
    int width, height;
    bool isShared;
    Packer packer;
    int users = 0;
    std::vector<Packer::Slot> left;  // may still be wanted by the frame that is being drawn

    TexturePage(SDL_Renderer* renderer, int width, int height, bool isShared)
        : texture(SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, width, height),
                  SDL_DestroyTexture),
          width(width),
          height(height),
          isShared(isShared),
          packer(width, height) {
        pageBytes += Bytes();
        SDL_SetTextureBlendMode(texture.get(), Covering());
        SDL_SetTextureScaleMode(texture.get(), SDL_ScaleModeLinear);
        if (!isShared) return;
        const auto white = *packer.Take(WhiteSide, WhiteSide);
        const std::vector<uint8_t> pixels(WhiteSide * WhiteSide * 4, 255);
        Upload(white, pixels);
    }

    ~TexturePage() { pageBytes -= Bytes(); }

    int64_t Bytes() const { return int64_t(width) * height * 4; }
    void Upload(const Packer::Slot& slot, const std::vector<uint8_t>& pixels) {
        const SDL_Rect area{slot.x, slot.y, slot.width, slot.height};
        SDL_UpdateTexture(texture.get(), &area, pixels.data(), slot.width * 4);
    }
    void FreeLeft() {
        for (auto& slot : left) packer.Free(slot);
        users -= int(left.size());
        left.clear();
    }
};

/// A texture's pixels while a worker makes them.
struct PendingPixels {
    static inline size_t total = 0;  // of all, in pixels

    std::shared_ptr<TexturePage> page;
    Packer::Slot slot;
    std::future<std::vector<uint8_t>> pixels;
    bool isCancelled = false;  // its slot may belong to another texture by now

    PendingPixels(std::shared_ptr<TexturePage> page, Packer::Slot slot, std::future<std::vector<uint8_t>> pixels)
        : page(std::move(page)), slot(slot), pixels(std::move(pixels)) {
        total += Count();
    }
    ~PendingPixels() { total -= Count(); }
    size_t Count() const { return size_t(slot.width) * slot.height; }
};

static bool isCovered = false, isJustCovered = false;
static bool isAnyPostponed = false;  // a texture of the last frame has not even been requested
void Texture::SetCovered(bool covered) { isCovered = isJustCovered = covered; }
bool Texture::AnyPending() { return PendingPixels::total > 0 || isAnyPostponed; }

Texture::Texture(std::function<Bitmap()> makePixels) : makePixels(std::move(makePixels)) {}
Texture::Texture(int width, int height, std::function<Bitmap()> makePixels)
    : makePixels(std::move(makePixels)), width(width), height(height) {}
Texture::Texture(Bitmap pixels) : Texture([pixels = std::move(pixels)] { return pixels; }) {}
Texture::~Texture() { LeavePage(); }

void Texture::LeavePage() {
    if (auto late = pending.lock()) late->isCancelled = true;
    if (page) page->left.push_back({slot.x, slot.y, slot.width, slot.height});
    page.reset();
}

struct Painter::State {
    SDL_Window* window = nullptr;
    SDL_Renderer* renderer = nullptr;
    bool hasVideo = false, isShown = false;
    std::atomic<bool> hasLostTextures = false;  // phones take them away in the background

    std::vector<std::shared_ptr<TexturePage>> pages;
    std::vector<std::shared_ptr<PendingPixels>> pending;
    ThreadPool workers;
    size_t madePixels = 0;  // since nothing was pending
    bool allowsLateTextures = false;
    std::chrono::steady_clock::duration textureTime{};  // spent in this frame on creating and uploading

    bool MayBeLate() const { return isCovered && allowsLateTextures; }
    std::vector<SdlTexture> canvases;  // as large as the screen: the hidden frame, layers, masks
    std::vector<SDL_Texture*> freeCanvases;
    size_t mostCanvases = 0;  // in use at a time, since unused ones were last freed

    Vector2 size;
    Affine view;  // world to pixels, y down
    Color tint;
    std::vector<Rect> clips;  // in pixels; the first is the whole screen

    std::vector<Batch> batches;  // kept from frame to frame for their memory
    size_t usedBatches = 0;
    Rect batchClip;  // common to all batches
    std::vector<SDL_FPoint> places;
    int drawCalls = 0, finishedDrawCalls = 0, frameNumber = 0;

    /// Where drawing goes: the frame at the bottom, above it a layer a mask.
    struct Layer {
        SDL_Texture* canvas;
        Rect painted = Nothing;
        int mask = -1;
        MaskSide side = MaskSide::Inside;
        bool isEnded = false;  // goes on if the next drawing wants the same mask
    };
    std::vector<Layer> layers;
    std::vector<SDL_Texture*> masks;
    std::optional<uint64_t> sum;  // in place of a picture

    void Sum(const Paint& paint, std::span<const Corner> corners);
    static int NoticeLoss(void* state, SDL_Event* event);
    void DropTextures();
    bool Open(bool shown, const std::string& title, Vector2 windowSize);
    void Close();
    SDL_Texture* TakeCanvas();
    void FreeCanvases();
    void LetDriverForget();
    void PushLayer(Layer layer, Color background);
    void PopLayer();
    bool Place(Texture& texture);
    void Request(Texture& texture, const Packer::Slot& slot, int border);
    void UploadPending();
    TexturePage& SharedPage();
    Batch& BatchFor(TexturePage* page, const Rect& bounds);
    void Add(Texture* texture, bool isLight, Color factor, std::span<const Corner> corners,
             std::span<const uint16_t> indices, const Rect& bounds);
    void Flush();
    void CloseEndedLayer();
};

bool Painter::State::Open(bool shown, const std::string& title, Vector2 windowSize) {
    Close();
    // Large pictures go back to the system at once; left to itself, the threshold rises and they stay in the heap.
    // What the driver allocates in every frame must stay, or each frame pays for it in page faults.
    // One arena, because malloc_trim cannot shrink those of the worker threads.
    mallopt(M_ARENA_MAX, 1);
    mallopt(M_MMAP_THRESHOLD, 4 << 20);
    mallopt(M_TRIM_THRESHOLD, 32 << 20);
    const DriverLeaks ignored;
    if (!shown) SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
    SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
    auto fail = [&] {
        LogError("cannot draw: " + std::string(SDL_GetError()));
        Close();
        return false;
    };
    hasVideo = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    if (!hasVideo) return fail();
    // Nobody would see that it runs, unless the driver was asked for.
    if (shown && !SDL_GetHint(SDL_HINT_VIDEODRIVER) && SDL_GetCurrentVideoDriver() == std::string_view("offscreen")) {
        SDL_SetError("there is no display for a window");
        return fail();
    }
    if (shown) windowSize = FittedToDesktop(windowSize);
    const Uint32 flags = shown ? SDL_WINDOW_RESIZABLE : SDL_WINDOW_HIDDEN;
    window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(windowSize.x),
                              int(windowSize.y), flags | SDL_WINDOW_OPENGL);
    if (!window) return fail();
    for (int i = 0; i < SDL_GetNumRenderDrivers() && !renderer; ++i) {
        SDL_RendererInfo info;
        SDL_GetRenderDriverInfo(i, &info);
        // The software renderer is ten times slower than OpenGL on the same processor.
        if (info.flags & SDL_RENDERER_SOFTWARE) continue;
        renderer = SDL_CreateRenderer(window, i, SDL_RENDERER_TARGETTEXTURE | (shown ? SDL_RENDERER_PRESENTVSYNC : 0));
    }
    if (!renderer) return fail();
    SDL_AddEventWatch(NoticeLoss, this);
    isShown = shown;
    return true;
}

int Painter::State::NoticeLoss(void* state, SDL_Event* event) {
    if (event->type == SDL_RENDER_DEVICE_RESET) static_cast<State*>(state)->hasLostTextures = true;
    return 0;
}

/// Each texture finds that its page is empty when it is next drawn, and comes back.
void Painter::State::DropTextures() {
    for (auto& page : pages) page->texture.reset();
    pages.clear();
    pending.clear();
    isAnyPostponed = false;
    canvases.clear();
}

void Painter::State::Close() {
    SDL_DelEventWatch(NoticeLoss, this);
    DropTextures();
    if (renderer) SDL_DestroyRenderer(renderer);
    if (window) SDL_DestroyWindow(window);
    if (hasVideo) SDL_QuitSubSystem(SDL_INIT_VIDEO);
    hasVideo = false;
    renderer = nullptr;
    window = nullptr;
}

SDL_Texture* Painter::State::TakeCanvas() {
    if (freeCanvases.empty()) {
        canvases.emplace_back(
            SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET, int(size.x), int(size.y)),
            SDL_DestroyTexture);
        freeCanvases.push_back(canvases.back().get());
    }
    SDL_Texture* canvas = freeCanvases.back();
    freeCanvases.pop_back();
    mostCanvases = std::max(mostCanvases, canvases.size() - freeCanvases.size());
    return canvas;
}

/// Each is as large as the screen. The first ones are taken first, so that the others are those that nobody uses.
void Painter::State::FreeCanvases() {
    constexpr int frames = 32;
    const size_t wanted = frameNumber % frames == 0 ? std::exchange(mostCanvases, 0) : canvases.size();
    if (wanted < canvases.size()) canvases.erase(canvases.begin() + ptrdiff_t(wanted), canvases.end());
    freeCanvases.clear();
    for (auto& canvas : canvases | std::views::reverse) freeCanvases.push_back(canvas.get());
}

/// A software driver keeps the memory of the last pictures that it drew to and from until others take their place.
void Painter::State::LetDriverForget() {
    SdlTexture small[] = {{nullptr, SDL_DestroyTexture}, {nullptr, SDL_DestroyTexture}};
    for (auto& canvas : small)
        canvas.reset(SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET, 4, 4));
    for (int i : {0, 1}) {
        SDL_SetRenderTarget(renderer, small[i].get());
        SDL_RenderCopy(renderer, small[1 - i].get(), nullptr, nullptr);
    }
    SDL_SetRenderTarget(renderer, nullptr);
    SDL_RenderFlush(renderer);
}

void Painter::State::PushLayer(Layer layer, Color background) {
    SDL_SetRenderTarget(renderer, layer.canvas);
    SDL_SetRenderDrawColor(renderer, Byte(background.r), Byte(background.g), Byte(background.b), Byte(background.a));
    SDL_RenderClear(renderer);
    layers.push_back(layer);
}

void Painter::State::PopLayer() {
    layers.pop_back();
    SDL_SetRenderTarget(renderer, layers.back().canvas);
}

TexturePage& Painter::State::SharedPage() {
    auto shared = std::ranges::find_if(pages, &TexturePage::isShared, [](auto& page) -> auto& { return *page; });
    if (shared != pages.end()) return **shared;
    return *pages.emplace_back(std::make_shared<TexturePage>(renderer, PageSide, PageSide, true));
}

void Painter::State::Request(Texture& texture, const Packer::Slot& slot, int border) {
    auto make = [makePixels = texture.makePixels, width = texture.width, height = texture.height, border] {
        Bitmap bitmap = makePixels();
        if (bitmap.width != width || bitmap.height != height) bitmap = Bitmap(width, height);  // could not be made
        return ForTexture(std::move(bitmap), border);
    };
    texture.pending = pending.emplace_back(std::make_shared<PendingPixels>(texture.page, slot, workers.Run(make)));
    madePixels += size_t(slot.width) * slot.height;
}

/// Gives the pixels their place on a page, if they have none yet. False when there is nothing to draw in this frame.
bool Painter::State::Place(Texture& texture) {
    if (texture.page && texture.page->texture) return !MayBeLate() || texture.pending.expired();
    texture.page.reset();
    const bool isAwaited = texture.width > 0;
    // The frame in which the cover comes up has a level to load as well.
    const bool isFull = isJustCovered || textureTime > TextureBudget || PendingPixels::total > MostPending;
    if (isFull && MayBeLate()) {
        isAnyPostponed = true;
        return false;
    }
    const Stopwatch counted(textureTime);
    Bitmap bitmap;
    if (!isAwaited) bitmap = texture.makePixels();
    const int ownWidth = isAwaited ? texture.width : bitmap.width;
    const int ownHeight = isAwaited ? texture.height : bitmap.height;
    if (ownWidth <= 0 || ownHeight <= 0) return false;

    // 1. Find room: on a shared page, or on a page of its own.
    const bool isSmall = std::max(ownWidth, ownHeight) <= LargestOnPage;
    const int border = isSmall ? Border : 0;
    const int width = ownWidth + 2 * border, height = ownHeight + 2 * border;
    std::optional<Packer::Slot> slot;
    for (auto& page : pages) {
        if (!isSmall || !page->isShared) continue;
        slot = page->packer.Take(width, height);
        if (!slot) continue;
        texture.page = page;
        break;
    }
    if (!slot) {
        const int pageWidth = isSmall ? LaterPageSide : width, pageHeight = isSmall ? LaterPageSide : height;
        texture.page = pages.emplace_back(std::make_shared<TexturePage>(renderer, pageWidth, pageHeight, isSmall));
        slot = texture.page->packer.Take(width, height);
    }

    // 2. Copy the pixels there, now or before the frame is drawn, and remember where.
    TexturePage& page = *texture.page;
    ++page.users;
    if (isAwaited)
        Request(texture, *slot, border);
    else
        page.Upload(*slot, ForTexture(std::move(bitmap), border));
    texture.slot = {slot->x, slot->y, slot->width, slot->height};
    const Vector2 pixel = {1.0f / float(page.width), 1.0f / float(page.height)};
    texture.pageOrigin = Vector2{float(slot->x + border), float(slot->y + border)} * pixel;
    texture.pageSize = Vector2{float(ownWidth), float(ownHeight)} * pixel;
    return !isAwaited || !MayBeLate();
}

/// Uploads the pixels that the workers have made. Under a cover it waits for none, and keeps to the frame's budget.
void Painter::State::UploadPending() {
    if (pending.empty()) return;
    std::erase_if(pending, [&](auto& one) {
        if (one->isCancelled) return true;
        const bool isReady = one->pixels.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
        if (MayBeLate() && (!isReady || textureTime > TextureBudget)) return false;
        const Stopwatch counted(textureTime);
        one->page->Upload(one->slot, one->pixels.get());
        return true;
    });
    // A scene's pictures leave many megabytes of holes in the heap. Giving them back takes too long for play.
    if (isCovered && pending.empty() && std::exchange(madePixels, 0) > ManyPixels) malloc_trim(0);
}

/// The batch that these triangles can join: an earlier one too, if nothing that came after it lies below them.
Batch& Painter::State::BatchFor(TexturePage* page, const Rect& bounds) {
    for (size_t i = usedBatches; i-- > 0;) {
        if (batches[i].page == page) return batches[i];
        if (batches[i].bounds.Overlaps(bounds)) break;
    }
    if (usedBatches == batches.size()) batches.emplace_back();
    Batch& batch = batches[usedBatches++];
    batch.page = page;
    batch.bounds = Nothing;
    return batch;
}

void Painter::State::Add(Texture* texture, bool isLight, Color factor, std::span<const Corner> corners,
                         std::span<const uint16_t> indices, const Rect& bounds) {
    Vector2 origin, extent;
    TexturePage* page = nullptr;
    if (texture) {
        if (!Place(*texture)) return;
        page = texture->page.get();
        origin = texture->pageOrigin;
        extent = texture->pageSize;
    } else {
        page = &SharedPage();
        origin = Vector2{WhiteSide, WhiteSide} / 2 / PageSide;
    }
    Batch& batch = BatchFor(page, bounds);
    Include(batch.bounds, bounds);
    const int first = int(batch.corners.size());
    const float coverage = isLight ? 0 : 1;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Corner& corner = corners[i];
        const Color color = corner.color * factor * tint;
        const float u = std::clamp(corner.texture.x, 0.0f, 1.0f), v = 1 - std::clamp(corner.texture.y, 0.0f, 1.0f);
        batch.corners.push_back(
            {places[i],
             {Byte(color.r * color.a), Byte(color.g * color.a), Byte(color.b * color.a), Byte(color.a * coverage)},
             {origin.x + u * extent.x, origin.y + v * extent.y}});
    }
    for (uint16_t index : indices) batch.indices.push_back(first + index);
}

void Painter::State::Flush() {
    if (usedBatches == 0) return;
    UploadPending();
    const SDL_Rect clip{int(batchClip.min.x), int(batchClip.min.y), int(batchClip.Size().x), int(batchClip.Size().y)};
    SDL_RenderSetClipRect(renderer, batchClip == clips.front() ? nullptr : &clip);
    for (size_t i = 0; i < usedBatches; ++i) {
        Batch& batch = batches[i];
        SDL_RenderGeometry(renderer, batch.page->texture.get(), batch.corners.data(), int(batch.corners.size()),
                           batch.indices.data(), int(batch.indices.size()));
        ++drawCalls;
        Include(layers.back().painted, batch.bounds);
        batch.corners.clear();
        batch.indices.clear();
    }
    usedBatches = 0;
    SDL_RenderSetClipRect(renderer, nullptr);
}

/// Textures count by their size alone, since they are made only when they are drawn.
void Painter::State::Sum(const Paint& paint, std::span<const Corner> corners) {
    constexpr float finest = 4;  // parts of a pixel
    auto add = [this](auto... values) {
        for (const uint64_t value : {uint64_t(values)...}) *sum = (*sum ^ value) * 0x100000001b3;
    };
    add(clips.back().min.x, clips.back().min.y, clips.back().max.x, clips.back().max.y);
    if (paint.texture) add(paint.texture->width, paint.texture->height);
    const Color fill = paint.fill;
    if (paint.fillPhase > 0) add(Byte(paint.fillPhase), Byte(fill.r), Byte(fill.g), Byte(fill.b));
    for (size_t i = 0; i < corners.size(); ++i) {
        const Color color = corners[i].color * tint;
        if (Byte(color.a) == 0) continue;
        add(std::lround(places[i].x * finest), std::lround(places[i].y * finest), Byte(color.r), Byte(color.g),
            Byte(color.b), Byte(color.a));
    }
}

/// Cuts the topmost layer to its mask and lays it on the one below.
void Painter::State::CloseEndedLayer() {
    if (!layers.back().isEnded) return;
    Flush();
    const Layer layer = layers.back();
    const Vector2 min = {std::max(0.0f, std::floor(layer.painted.min.x)),
                         std::max(0.0f, std::floor(layer.painted.min.y))};
    const Vector2 max = {std::min(size.x, std::ceil(layer.painted.max.x)),
                         std::min(size.y, std::ceil(layer.painted.max.y))};
    const SDL_Rect area{int(min.x), int(min.y), int(max.x - min.x), int(max.y - min.y)};
    if (area.w > 0 && area.h > 0) {
        SDL_Texture* mask = masks[size_t(layer.mask)];
        SDL_SetTextureBlendMode(mask, layer.side == MaskSide::Inside ? KeepingInside() : KeepingOutside());
        SDL_RenderCopy(renderer, mask, &area, &area);
        PopLayer();
        SDL_SetTextureBlendMode(layer.canvas, Covering());
        SDL_RenderCopy(renderer, layer.canvas, &area, &area);
        Include(layers.back().painted, {min, max});
        drawCalls += 2;
    } else {
        PopLayer();
    }
    freeCanvases.push_back(layer.canvas);
}

Painter::Painter() : state(std::make_unique<State>()) {}
Painter::~Painter() { Close(); }

bool Painter::OpenWindow(const std::string& title, Vector2 size, Vector2 smallestSize) {
    if (!state->Open(true, title, size)) return false;
    SDL_SetWindowMinimumSize(state->window, int(smallestSize.x), int(smallestSize.y));
    return true;
}
void Painter::AllowLateTextures(bool allowed) { state->allowsLateTextures = allowed; }
void Painter::Close() { state->Close(); }
int Painter::FrameNumber() const { return state->frameNumber; }
int Painter::DrawCalls() const { return state->finishedDrawCalls; }

Vector2 Painter::WindowSize() const {
    int width = 0, height = 0;
    if (state->renderer) SDL_GetRendererOutputSize(state->renderer, &width, &height);
    return {float(width), float(height)};
}

void Painter::OnlySum() { state->sum = 0; }
uint64_t Painter::Sum() const { return state->sum.value_or(0); }

bool Painter::Begin(Vector2 screenSize, const Affine& worldToScreen, Color background) {
    State& s = *state;
    s.clips = {{{0, 0}, screenSize}};
    s.view = Affine{{1, 0}, {0, -1}, {0, screenSize.y}} * worldToScreen;
    s.tint = {};
    ++s.frameNumber;
    if (s.sum) {
        s.sum = 0xcbf29ce484222325;
        return true;
    }
    if (!s.renderer && !s.Open(false, {}, {16, 16})) return false;

    // 1. Tidy up after the last frame.
    if (s.hasLostTextures.exchange(false)) s.DropTextures();
    for (auto& page : s.pages) page->FreeLeft();
    const TexturePage* kept = &s.SharedPage();  // plain shapes are drawn from it
    const size_t former = s.pages.size() + s.canvases.size();
    std::erase_if(s.pages, [&](auto& page) { return page->users == 0 && page.get() != kept; });
    if (s.size != screenSize) s.canvases.clear();
    s.size = screenSize;
    s.FreeCanvases();
    if (s.pages.size() + s.canvases.size() < former) s.LetDriverForget();
    s.masks.clear();
    s.layers.clear();
    s.drawCalls = 0;
    s.textureTime = {};
    isAnyPostponed = false;

    // 2. Start an empty picture.
    s.PushLayer({s.isShown ? nullptr : s.TakeCanvas()}, background.WithAlpha(1));
    return true;
}

void Painter::End() {
    if (state->sum) return;
    state->CloseEndedLayer();
    state->Flush();
    if (state->isShown)
        SDL_RenderPresent(state->renderer);
    else
        SDL_RenderFlush(state->renderer);
    state->finishedDrawCalls = state->drawCalls;
    isJustCovered = false;
}

Bitmap Painter::Read() {
    Bitmap frame;
    Read(frame);
    return frame;
}

void Painter::Read(Bitmap& frame) {
    state->CloseEndedLayer();
    state->Flush();
    frame.width = int(state->size.x);
    frame.height = int(state->size.y);
    frame.bytes.resize(size_t(frame.width) * frame.height * 4);
    const DriverLeaks ignored;
    // SDL makes a copy in between. In strips it is small enough for the heap; fresh memory for a whole frame, which the
    // system has to clear, would cost more than the drawing.
    for (int top = 0, strip = 256; top < frame.height; top += strip) {
        const SDL_Rect part{0, top, frame.width, std::min(strip, frame.height - top)};
        SDL_RenderReadPixels(state->renderer, &part, SDL_PIXELFORMAT_RGBA32, frame.At(0, top), frame.width * 4);
    }
}

void Painter::Draw(const Paint& paint, std::span<const Corner> corners, std::span<const uint16_t> indices,
                   const Affine& place) {
    State& s = *state;
    if (indices.empty()) return;
    const Affine toPixels = s.view * place;
    Rect bounds = Nothing;
    s.places.resize(corners.size());
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector2 at = toPixels * corners[i].at;
        s.places[i] = {at.x, at.y};
        bounds.Include(at);
    }
    const Rect& clip = s.clips.back();
    if (clip.min.x == clip.max.x || clip.min.y == clip.max.y || !bounds.Overlaps(clip)) return;
    if (s.sum) return s.Sum(paint, corners);
    s.CloseEndedLayer();
    if (clip != s.batchClip) s.Flush();
    s.batchClip = clip;

    if (!paint.texture || paint.fillPhase <= 0) {
        s.Add(paint.texture, paint.isLight, {}, corners, indices, bounds);
        return;
    }
    // Turning into one colour: the picture darkens, and its outline in that colour is added as light.
    const float kept = 1 - std::min(paint.fillPhase, 1.0f);
    s.Add(paint.texture, paint.isLight, {kept, kept, kept, 1}, corners, indices, bounds);
    const Color added = {paint.fill.r * (1 - kept), paint.fill.g * (1 - kept), paint.fill.b * (1 - kept), 1};
    if (added.r + added.g + added.b == 0) return;
    auto& silhouette = paint.texture->silhouette;
    if (!silhouette)
        silhouette = std::make_unique<Texture>(paint.texture->width, paint.texture->height,
                                               [make = paint.texture->makePixels] { return White(make()); });
    s.Add(silhouette.get(), true, added, corners, indices, bounds);
}

float Painter::PixelsPerUnit(const Affine& place) const {
    const Affine toPixels = state->view * place;
    const auto squared = [](Vector2 axis) { return axis.x * axis.x + axis.y * axis.y; };
    return std::sqrt(std::max(squared(toPixels.right), squared(toPixels.up)));
}

Affine Painter::OnWholePixels(Affine place, Vector2 corner) const {
    const Vector2 pixel = state->view * (place * corner);
    const Vector2 shift = Vector2{std::round(pixel.x), std::round(pixel.y)} - pixel;
    place.origin += state->view.Inverse().Direction(shift);
    return place;
}

void Painter::SetTint(Color tint) { state->tint = tint; }

void Painter::PushClip(const Rect& world) {
    State& s = *state;
    const Vector2 a = s.view * world.min, b = s.view * world.max;
    Rect clip = {{std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)}};
    const Rect outer = s.clips.back();
    clip.min = {std::clamp(std::round(clip.min.x), outer.min.x, outer.max.x),
                std::clamp(std::round(clip.min.y), outer.min.y, outer.max.y)};
    clip.max = {std::clamp(std::round(clip.max.x), outer.min.x, outer.max.x),
                std::clamp(std::round(clip.max.y), outer.min.y, outer.max.y)};
    s.clips.push_back(clip);
}

void Painter::PopClip() { state->clips.pop_back(); }

int Painter::AddMask(const std::function<void()>& draw) {
    State& s = *state;
    std::vector<Rect> clips = {s.clips.front()};
    std::swap(clips, s.clips);
    if (s.sum) {
        draw();
        s.clips = clips;
        return 0;
    }
    s.CloseEndedLayer();
    s.Flush();
    s.PushLayer({s.TakeCanvas()}, Transparent);
    draw();
    s.CloseEndedLayer();
    s.Flush();
    s.masks.push_back(s.layers.back().canvas);
    s.PopLayer();
    s.clips = clips;
    return int(s.masks.size()) - 1;
}

void Painter::BeginMask(int mask, MaskSide side) {
    State& s = *state;
    if (s.sum) return;
    State::Layer& top = s.layers.back();
    if (top.isEnded && top.mask == mask && top.side == side) {
        top.isEnded = false;
        return;
    }
    s.CloseEndedLayer();
    s.Flush();
    s.PushLayer({s.TakeCanvas(), Nothing, mask, side}, Transparent);
}

void Painter::EndMask() {
    if (state->sum) return;
    state->CloseEndedLayer();
    state->layers.back().isEnded = true;
}
