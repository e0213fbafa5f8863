#include "engine/graphics/painter.h"

#include <SDL2/SDL.h>
#include <malloc.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <future>
#include <map>
#include <optional>
#include <ranges>
#include <utility>

#include "engine/base/log.h"
#include "engine/base/thread_pool.h"
#include "engine/graphics/occlusion.h"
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

void SetSeen(SDL_Texture* texture, float alpha) {
    const uint8_t part = Byte(alpha);
    SDL_SetTextureColorMod(texture, part, part, part);
    SDL_SetTextureAlphaMod(texture, part);
}

constexpr Color Transparent = {0, 0, 0, 0};
constexpr Rect Nothing = {{1e9f, 1e9f}, {-1e9f, -1e9f}};
void Include(Rect& rect, const Rect& other) {
    rect.Include(other.min);
    rect.Include(other.max);
}

/// Alpha multiplied in, with the edge repeated around it.
std::vector<uint8_t> ForTexture(Bitmap bitmap, int border, Sketch& sketch) {
    for (uint8_t *pixel = bitmap.bytes.data(), *end = pixel + bitmap.bytes.size(); pixel != end; pixel += 4)
        for (int i = 0; i < 3 && pixel[3] != 255; ++i) pixel[i] = uint8_t((pixel[i] * pixel[3] + 127) / 255);
    sketch = Sketch(bitmap.width, bitmap.height, bitmap.bytes);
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

/// Some triangles, kept until it is known what is seen of them.
struct Drawing {
    TexturePage* page;
    std::shared_ptr<const Sketch> sketch;  // none: a plain colour
    Rect bounds, clip;                     // in pixels, y down
    std::optional<Quad> quad;              // its first two triangles; all others are no more than its faded edge
    size_t firstIndex, indices;
    size_t firstPart = 0, parts = 0;
};

/// What goes to the renderer in one call.
struct Batch {
    TexturePage* page = nullptr;  // none: plain colours
    std::vector<SDL_Vertex> corners;
    std::vector<int> indices;
    Rect bounds;  // in pixels, y down
};

/// Convex.
struct Polygon {
    std::array<SDL_Vertex, 8> corners;  // a quad that was cut on four sides has no more
    size_t count = 0;

    void Add(const SDL_Vertex& corner) { corners[count++] = corner; }
    std::span<SDL_Vertex> All() { return std::span(corners).first(count); }
};

/// Where an edge crosses a line. It is the same from both ends, or neighbours would gape.
SDL_Vertex Crossing(const SDL_Vertex* a, const SDL_Vertex* b, float SDL_FPoint::* axis, float line) {
    if (a->position.*axis > b->position.*axis) std::swap(a, b);
    const float part = (line - a->position.*axis) / (b->position.*axis - a->position.*axis);
    auto point = [part](SDL_FPoint from, SDL_FPoint to) {
        return SDL_FPoint{Mix(from.x, to.x, part), Mix(from.y, to.y, part)};
    };
    auto byte = [part](uint8_t from, uint8_t to) { return uint8_t(Mix(from, to, part) + 0.5f); };
    const SDL_Color &from = a->color, &to = b->color;
    SDL_Vertex crossing = {point(a->position, b->position),
                           {byte(from.r, to.r), byte(from.g, to.g), byte(from.b, to.b), byte(from.a, to.a)},
                           point(a->tex_coord, b->tex_coord)};
    crossing.position.*axis = line;
    return crossing;
}

/// What lies on one side of a line; `side` is 1 or -1.
Polygon Cut(const Polygon& polygon, float SDL_FPoint::* axis, float line, float side) {
    Polygon kept;
    for (size_t i = 0; i < polygon.count; ++i) {
        const SDL_Vertex &one = polygon.corners[i], &next = polygon.corners[(i + 1) % polygon.count];
        const float here = (one.position.*axis - line) * side, there = (next.position.*axis - line) * side;
        if (here >= 0) kept.Add(one);
        if (here * there < 0) kept.Add(Crossing(&one, &next, axis, line));
    }
    return kept;
}

Polygon Cut(const Polygon& polygon, const Rect& to) {
    const Polygon right = Cut(polygon, &SDL_FPoint::x, to.min.x, 1), across = Cut(right, &SDL_FPoint::x, to.max.x, -1);
    return Cut(Cut(across, &SDL_FPoint::y, to.min.y, 1), &SDL_FPoint::y, to.max.y, -1);
}

constexpr bool IsUpright(const Affine& place) {
    return (place.right.y == 0 && place.up.x == 0) || (place.right.x == 0 && place.up.y == 0);
}

/// A picture's plain colour in the colours of its corners.
void Dye(Polygon& polygon, const Pixel& plain) {
    auto times = [](uint8_t a, uint8_t b) { return uint8_t((a * b + 127) / 255); };
    for (auto& [position, color, place] : polygon.All())
        color = {times(color.r, plain[0]), times(color.g, plain[1]), times(color.b, plain[2]),
                 times(color.a, plain[3])};
}

}  // namespace

static int64_t pageBytes = 0;
int64_t TextureBytes() { return pageBytes; }

struct TexturePage {
    SdlTexture texture;  // none once the renderer is closed
    int width, height;
    bool isShared;
    Packer packer;
    int users = 0;
    std::map<std::pair<int, int>, std::shared_ptr<const Sketch>> sketches;  // by the corners of the slots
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
        for (auto& slot : left) {
            packer.Free(slot);
            sketches.erase({slot.x, slot.y});
        }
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

    std::vector<Drawing> drawings;  // since the last flush, from the lowest up
    std::vector<SDL_Vertex> corners;
    std::vector<int> indices;
    Occlusion occlusion;
    std::vector<Occlusion::Part> parts;
    std::vector<Batch> batches;  // kept from frame to frame for their memory
    size_t usedBatches = 0;
    std::vector<SDL_FPoint> places;
    int drawCalls = 0, finishedDrawCalls = 0, frameNumber = 0;

    /// Where drawing goes: the frame at the bottom, above it a layer for each mask or fade.
    struct Layer {
        SDL_Texture* canvas;
        Rect painted = Nothing;
        int mask = -1;
        MaskSide side = MaskSide::Inside;
        float alpha = 1;
        bool isEnded = false;  // goes on if the next drawing wants the same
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
    void BeginLayer(int mask, MaskSide side, float alpha);
    void EndLayer();
    bool Place(Texture& texture);
    void Request(Texture& texture, const Packer::Slot& slot, int border);
    void UploadPending();
    TexturePage& SharedPage();
    Batch& BatchFor(TexturePage* page, const Rect& bounds);
    void Add(Texture* texture, bool isLight, Color factor, std::span<const Corner> from,
             std::span<const uint16_t> triangles);
    std::optional<Quad> QuadOf(std::span<const Corner> from, std::span<const uint16_t> triangles) const;
    void FindParts();
    void AddToBatches(const Drawing& drawing);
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
    SDL_SetRenderDrawBlendMode(renderer, Covering());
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

void Painter::State::BeginLayer(int mask, MaskSide side, float alpha) {
    Layer& top = layers.back();
    if (top.isEnded && top.mask == mask && top.side == side && top.alpha == alpha) {
        top.isEnded = false;
        return;
    }
    CloseEndedLayer();
    Flush();
    PushLayer({TakeCanvas(), Nothing, mask, side, alpha}, Transparent);
}

void Painter::State::EndLayer() {
    CloseEndedLayer();
    layers.back().isEnded = true;
}

TexturePage& Painter::State::SharedPage() {
    auto shared = std::ranges::find_if(pages, &TexturePage::isShared, [](auto& page) -> auto& { return *page; });
    if (shared != pages.end()) return **shared;
    return *pages.emplace_back(std::make_shared<TexturePage>(renderer, PageSide, PageSide, true));
}

void Painter::State::Request(Texture& texture, const Packer::Slot& slot, int border) {
    auto sketch = std::make_shared<Sketch>();
    texture.page->sketches[{slot.x, slot.y}] = sketch;
    auto make = [makePixels = texture.makePixels, width = texture.width, height = texture.height, border, sketch] {
        Bitmap bitmap = makePixels();
        if (bitmap.width != width || bitmap.height != height) bitmap = Bitmap(width, height);  // could not be made
        return ForTexture(std::move(bitmap), border, *sketch);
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
    if (isAwaited) {
        Request(texture, *slot, border);
    } else {
        auto sketch = std::make_shared<Sketch>();
        page.Upload(*slot, ForTexture(std::move(bitmap), border, *sketch));
        page.sketches[{slot->x, slot->y}] = sketch;
    }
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

/// The first batch that these triangles can join without sliding under what they cover.
Batch& Painter::State::BatchFor(TexturePage* page, const Rect& bounds) {
    size_t i = occlusion.LayerUnder(bounds);
    while (i < usedBatches && batches[i].page != page) ++i;
    occlusion.Put(bounds, i);
    if (i == batches.size()) batches.emplace_back();
    Batch& batch = batches[i];
    if (i == usedBatches) {
        ++usedBatches;
        batch.page = page;
        batch.bounds = Nothing;
    }
    Include(batch.bounds, bounds);
    return batch;
}

/// The parallelogram of the first two triangles, if colour and picture change evenly on it.
std::optional<Quad> Painter::State::QuadOf(std::span<const Corner> from, std::span<const uint16_t> triangles) const {
    if (triangles.size() < 6 || triangles[3] != triangles[0] || triangles[4] != triangles[2]) return {};
    const size_t ring[] = {triangles[0], triangles[1], triangles[2], triangles[5]};
    const Color color = from[ring[0]].color;
    for (size_t corner : ring)
        if (from[corner].color != color) return {};
    const auto at = [&](int i) { return Vector2{places[ring[i]].x, places[ring[i]].y}; };
    const Affine place = {at(1) - at(0), at(3) - at(0), at(0)};
    constexpr float tolerance = 0.01f;
    if (Distance(place * Vector2{1, 1}, at(2)) > tolerance || std::abs(place.Determinant()) < tolerance) return {};
    const Rect texture = {from[ring[0]].texture, from[ring[2]].texture};
    if (from[ring[1]].texture != Vector2{texture.max.x, texture.min.y}) return {};  // a revealed part may lie across
    return Quad{place, texture};
}

void Painter::State::Add(Texture* texture, bool isLight, Color factor, std::span<const Corner> from,
                         std::span<const uint16_t> triangles) {
    Vector2 origin, extent;
    TexturePage* page = nullptr;
    std::shared_ptr<const Sketch> sketch;
    if (texture) {
        if (!Place(*texture)) return;
        page = texture->page.get();
        sketch = page->sketches[{texture->slot.x, texture->slot.y}];
        origin = texture->pageOrigin;
        extent = texture->pageSize;
    } else {
        page = &SharedPage();
        origin = Vector2{WhiteSide, WhiteSide} / 2 / PageSide;
    }
    const int first = int(corners.size());
    const float coverage = isLight ? 0 : 1;
    for (size_t i = 0; i < from.size(); ++i) {
        const Corner& corner = from[i];
        const Color color = corner.color * factor * tint;
        const float u = std::clamp(corner.texture.x, 0.0f, 1.0f), v = 1 - std::clamp(corner.texture.y, 0.0f, 1.0f);
        corners.push_back(
            {places[i],
             {Byte(color.r * color.a), Byte(color.g * color.a), Byte(color.b * color.a), Byte(color.a * coverage)},
             {origin.x + u * extent.x, origin.y + v * extent.y}});
    }

    auto add = [&](std::span<const uint16_t> some, std::optional<Quad> quad) {
        Drawing drawing{page, sketch, Nothing, clips.back(), quad, indices.size(), some.size()};
        for (uint16_t index : some) {
            drawing.bounds.Include({places[index].x, places[index].y});
            indices.push_back(first + index);
        }
        if (quad) {
            drawing.quad->sketch = sketch.get();
            drawing.quad->isOpaque = corners[size_t(first) + some[0]].color.a == 255;
            drawing.quad->hasFadedEdge = some.size() > 6;
        }
        drawings.push_back(std::move(drawing));
    };
    const bool hasFadedEdge =
        from.size() == 8 && std::ranges::all_of(from.last(4), [](auto& corner) { return corner.color.a == 0; });
    if (hasFadedEdge) return add(triangles, QuadOf(from, triangles));
    for (; !triangles.empty(); triangles = triangles.subspan(6)) {
        auto quad = QuadOf(from, triangles);
        // Neighbours with a slanted edge in common would gape if they were cut at different places.
        if (!quad || (from.size() > 4 && !IsUpright(quad->place))) return add(triangles, {});
        add(triangles.first(6), quad);
    }
}

/// A small turned picture hides little, and many slanted parts cost more than what they save.
static bool IsWorthSearching(const Drawing& drawing) {
    constexpr float fewPixels = 224 * 224;
    const Vector2 size = drawing.bounds.Size();
    return drawing.quad && (IsUpright(drawing.quad->place) || size.x * size.y > fewPixels);
}

/// Leaves out what is transparent, and what something opaque covers.
void Painter::State::FindParts() {
    occlusion.Begin(size);
    parts.clear();
    for (Drawing& drawing : drawings | std::views::reverse) {
        drawing.firstPart = parts.size();
        if (IsWorthSearching(drawing))
            occlusion.Add(*drawing.quad, drawing.clip, parts);
        else if (!occlusion.Covers(Common(drawing.bounds, drawing.clip)))
            parts.push_back({drawing.clip, {}});
        drawing.parts = parts.size() - drawing.firstPart;
    }
}

void Painter::State::AddToBatches(const Drawing& drawing) {
    const std::span<const int> own(&indices[drawing.firstIndex], drawing.indices);
    for (auto& [area, plain] : std::span(parts).subspan(drawing.firstPart, drawing.parts)) {
        Batch& batch = BatchFor(plain ? nullptr : drawing.page, Common(drawing.bounds, area));
        for (size_t i = 0; i < own.size(); i += 3) {
            Polygon polygon;
            for (size_t corner : {0, 1, 2}) polygon.Add(corners[size_t(own[i + corner])]);
            if (drawing.quad && i == 0) {
                i = 3;
                polygon.Add(corners[size_t(own[5])]);
            }
            if (!Contains(area, drawing.bounds)) polygon = Cut(polygon, area);
            if (plain) Dye(polygon, *plain);
            const int first = int(batch.corners.size());
            batch.corners.insert(batch.corners.end(), polygon.All().begin(), polygon.All().end());
            for (int corner = 2; corner < int(polygon.count); ++corner)
                for (int index : {0, corner - 1, corner}) batch.indices.push_back(first + index);
        }
    }
}

void Painter::State::Flush() {
    if (drawings.empty()) return;
    UploadPending();
    FindParts();
    for (const Drawing& drawing : drawings) AddToBatches(drawing);
    drawings.clear();
    corners.clear();
    indices.clear();
    for (Batch& batch : std::span(batches).first(std::exchange(usedBatches, 0))) {
        if (batch.indices.empty()) continue;
        SDL_RenderGeometry(renderer, batch.page ? batch.page->texture.get() : nullptr, batch.corners.data(),
                           int(batch.corners.size()), batch.indices.data(), int(batch.indices.size()));
        ++drawCalls;
        Include(layers.back().painted, batch.bounds);
        batch.corners.clear();
        batch.indices.clear();
    }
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

/// Cuts the topmost layer to its mask, or fades it, and lays it on the one below.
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
        if (layer.mask >= 0) {
            SDL_Texture* mask = masks[size_t(layer.mask)];
            SDL_SetTextureBlendMode(mask, layer.side == MaskSide::Inside ? KeepingInside() : KeepingOutside());
            SDL_RenderCopy(renderer, mask, &area, &area);
            ++drawCalls;
        }
        PopLayer();
        SDL_SetTextureBlendMode(layer.canvas, Covering());
        SetSeen(layer.canvas, layer.alpha);
        SDL_RenderCopy(renderer, layer.canvas, &area, &area);
        SetSeen(layer.canvas, 1);
        Include(layers.back().painted, {min, max});
        ++drawCalls;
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

    if (!paint.texture || paint.fillPhase <= 0) {
        s.Add(paint.texture, paint.isLight, {}, corners, indices);
        return;
    }
    // Turning into one colour: the picture darkens, and its outline in that colour is added as light.
    const float kept = 1 - std::min(paint.fillPhase, 1.0f);
    s.Add(paint.texture, paint.isLight, {kept, kept, kept, 1}, corners, indices);
    const Color added = {paint.fill.r * (1 - kept), paint.fill.g * (1 - kept), paint.fill.b * (1 - kept), 1};
    if (added.r + added.g + added.b == 0) return;
    auto& silhouette = paint.texture->silhouette;
    if (!silhouette)
        silhouette = std::make_unique<Texture>(paint.texture->width, paint.texture->height,
                                               [make = paint.texture->makePixels] { return White(make()); });
    s.Add(silhouette.get(), true, added, corners, indices);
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
    if (!state->sum) state->BeginLayer(mask, side, 1);
}

void Painter::EndMask() {
    if (!state->sum) state->EndLayer();
}

void Painter::BeginFade(float alpha) {
    if (state->sum)
        state->tint.a *= alpha;  // until the next SetTint
    else
        state->BeginLayer(-1, MaskSide::Inside, alpha);
}

void Painter::EndFade() {
    if (!state->sum) state->EndLayer();
}
