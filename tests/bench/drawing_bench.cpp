// What the engine adds to the cost of drawing: three hundred turned pictures, drawn through a scene, against the same
// triangles, pixels and order handed straight to the renderer.
#include <SDL2/SDL.h>
#include <benchmark/benchmark.h>

#include <chrono>
#include <cmath>
#include <filesystem>

#include "engine/base/files.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/painter.h"
#include "engine/graphics/picture.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"

namespace {

// Times two ways of drawing one picture and fails when the engine takes more than AllowedRatio of
// the plain renderer's time. Star, PlaceOf and AngleOf feed both sides, so the shapes, places and
// turns agree. The benchmark writes the art files first, then builds both drawers, compares their
// pixels once and only then measures them in turn. Each Draw ends by reading the pixels back,
// which puts the painting itself inside the measured time.
constexpr int Kinds = 12, Count = 300;
constexpr float Wide = 0.8f;  // of a picture, in world units
constexpr double AllowedRatio = 0.9;

// Corners alternate between reach 48 and reach 20, clockwise from the top. With 4 points there are
// 8 corners, 45 degrees apart, and the first lies at (50, 2).
std::string Star(int points) {
    std::string path;
    for (int i = 0; i < 2 * points; ++i) {
        const float angle = Pi * float(i) / float(points), reach = i % 2 ? 20 : 48;
        path += (i ? "L" : "M") + std::to_string(50 + reach * std::sin(angle)) + " " +
                std::to_string(50 - reach * std::cos(angle));
    }
    return "<svg xmlns='http://www.w3.org/2000/svg' width='100' height='100'><path fill='#FFB02E' d='" + path +
           "z'/><circle cx='50' cy='50' r='14' fill='#F8312F'/></svg>";
}

// Fifteen to a row, twenty rows: index 299 is column 14 of row 19, at about (2.58, 4.71).
// Neighbours are closer than a picture is wide, so they overlap and the drawing order shows.
Vector2 PlaceOf(int index) { return {float(index % 15) * 0.37f - 2.6f, float(index / 15) * 0.49f - 4.6f}; }
// In degrees. Each frame adds one, so no picture keeps its angle from one frame to the next.
float AngleOf(int index, int frame) { return float(index * 37 + frame); }

/// The pictures as objects of a scene.
class ThroughTheEngine {
  public:
    ThroughTheEngine() {
        camera = &scene.Root().AddChild("Camera").Add<Camera>();
        camera->background = {0, 0, 0};
        for (int i = 0; i < Count; ++i) {
            Object& object = scene.Root().AddChild("Star");
            object.SetPosition(PlaceOf(i));
            auto& picture = object.Add<Picture>();
            // The art is looked up here, so the files must be written and the data folder set
            // before this is constructed.
            picture.art = Art::Find("star" + std::to_string(i % Kinds));
            picture.width = Wide;
            objects.push_back(&object);
        }
    }
    ~ThroughTheEngine() { scene.Clear(); }

    void Draw(int frame, Bitmap& seen) {
        for (int i = 0; i < Count; ++i) objects[size_t(i)]->SetLocalAngle(AngleOf(i, frame));
        painter.Begin(device.screenSize, camera->WorldToScreen(), camera->background);
        scene.Draw(painter);
        painter.Read(seen);
        painter.End();
    }

  private:
    Painter painter;
    Camera* camera;
    std::vector<Object*> objects;
};

/// The same with nothing but the library.
class Straight {
  public:
    Straight() {
        SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
        SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
        SDL_InitSubSystem(SDL_INIT_VIDEO);
        // The window can be tiny and hidden because Draw paints into frameTexture, which has the
        // screen's size.
        window = SDL_CreateWindow("", 0, 0, 16, 16, SDL_WINDOW_HIDDEN | SDL_WINDOW_OPENGL);
        renderer = SDL_CreateRenderer(window, 0, SDL_RENDERER_TARGETTEXTURE);
        frameTexture = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET,
                                         int(device.screenSize.x), int(device.screenSize.y));
        page = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, PageSide, PageSide);
        SDL_SetTextureScaleMode(page, SDL_ScaleModeLinear);
        const auto add = SDL_BLENDOPERATION_ADD;
        const auto one = SDL_BLENDFACTOR_ONE, rest = SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA;
        // Adds the source colour as it is and weakens only what lies below, which is right only
        // for colours already multiplied by their alpha, as AddPicture makes them.
        SDL_SetTextureBlendMode(page, SDL_ComposeCustomBlendMode(one, rest, add, one, rest, add));
        for (int i = 0; i < Kinds; ++i) AddPicture(i);
    }
    ~Straight() {
        // This frees the renderer's textures too, so they are not destroyed one by one.
        SDL_DestroyRenderer(renderer);
        SDL_DestroyWindow(window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    void Draw(int frame, Bitmap& seen) {
        SDL_SetRenderTarget(renderer, frameTexture);
        SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
        SDL_RenderClear(renderer);
        corners.clear();
        indices.clear();
        for (int i = 0; i < Count; ++i) AddQuad(i, frame);
        SDL_RenderGeometry(renderer, page, corners.data(), int(corners.size()), indices.data(), int(indices.size()));
        SDL_RenderReadPixels(renderer, nullptr, SDL_PIXELFORMAT_RGBA32, seen.bytes.data(), seen.width * 4);
    }

  private:
    static constexpr int PageSide = 2048;
    static float Scale() { return device.screenSize.y / 10; }
    // Taking 0.01 off before rounding up keeps a product a hair above 80 from becoming 81. A
    // screen 960 high gives 76.8 and so 77.
    static int Side() { return int(std::ceil(Wide * Scale() - 0.01f)); }

    void AddPicture(int kind) {
        Bitmap picture = *Bitmap::DrawSvg(Star(kind + 4), Side(), Side());
        // i | 3 is the alpha byte of the same pixel: for byte 5 it is byte 7. Adding 127 rounds to
        // the nearest, so 100 at alpha 129 becomes 51.
        for (size_t i = 0; i < picture.bytes.size(); ++i)
            if (i % 4 != 3) picture.bytes[i] = uint8_t((picture.bytes[i] * picture.bytes[i | 3] + 127) / 255);
        // The two pixels between pictures keep linear filtering from mixing in a neighbour. All
        // kinds share one row, so Side() may be at most 168 for the last to fit the page.
        const SDL_Rect area{kind * (Side() + 2), 0, Side(), Side()};
        SDL_UpdateTexture(page, &area, picture.bytes.data(), Side() * 4);
    }

    void AddQuad(int index, int frame) {
        const Vector2 place = PlaceOf(index) * Vector2{Scale(), -Scale()} + device.screenSize / 2;
        const float half = Wide * Scale() / 2, angle = Radians(AngleOf(index, frame));
        // Pixel y grows downwards, hence the minus signs. At angle 0 right is (half, 0) and up is
        // (0, -half); growing angles turn the picture counterclockwise.
        const Vector2 right = {half * std::cos(angle), -half * std::sin(angle)}, up = {right.y, -right.x};
        const float left = float(index % Kinds * (Side() + 2)) / PageSide, side = float(Side()) / PageSide;
        const int first = int(corners.size());
        auto add = [&](Vector2 at, float u, float v) {
            corners.push_back({{at.x, at.y}, {255, 255, 255, 255}, {u, v}});
        };
        add(place - right - up, left, side);
        add(place + right - up, left + side, side);
        add(place + right + up, left + side, 0);
        add(place - right + up, left, 0);
        // Two triangles share the diagonal from corner 0 to corner 2. Adding first points them at
        // this picture's own four corners.
        for (int corner : {0, 1, 2, 0, 2, 3}) indices.push_back(first + corner);
    }

    SDL_Window* window;
    SDL_Renderer* renderer;
    SDL_Texture *frameTexture, *page;
    std::vector<SDL_Vertex> corners;
    std::vector<int> indices;
};

// The mean difference per byte, alpha included. Both bitmaps must have the same size, as the loop
// runs over the bytes of a.
double Difference(const Bitmap& a, const Bitmap& b) {
    double sum = 0;
    for (size_t i = 0; i < a.bytes.size(); ++i) sum += std::abs(a.bytes[i] - b.bytes[i]);
    return sum / double(a.bytes.size());
}

double Milliseconds(const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

void ThreeHundredTurnedPictures(benchmark::State& state) {
    const std::string folder = std::filesystem::temp_directory_path() / "drawing_bench";
    for (int i = 0; i < Kinds; ++i) Files::Write(folder + "/art/star" + std::to_string(i) + ".svg", Star(i + 4));
    Files::SetDataFolders({folder});

    ThroughTheEngine engine;
    Straight straight;
    Bitmap seen(int(device.screenSize.x), int(device.screenSize.y)), wanted = seen;
    for (int frame = 0; frame < 3; ++frame) {
        engine.Draw(frame, seen);
        straight.Draw(frame, wanted);
    }
    if (Difference(seen, wanted) > 0.5) return state.SkipWithError("the two draw different pictures");

    // By turns, so that what else the machine does falls on both. The quickest frames are the least disturbed.
    std::vector<double> engineTimes, straightTimes;
    int frame = 0;
    for (auto _ : state) {
        engineTimes.push_back(Milliseconds([&] { engine.Draw(frame, seen); }));
        straightTimes.push_back(Milliseconds([&] { straight.Draw(frame, wanted); }));
        ++frame;
    }
    auto quick = [](std::vector<double>& times) {
        std::ranges::sort(times);
        // A quarter of the way up the sorted times: entry 75 of 300. Sorting in place makes the
        // second call for the ratio give the same value.
        return times[times.size() / 4];
    };
    state.counters["engine_ms"] = quick(engineTimes);
    state.counters["straight_ms"] = quick(straightTimes);
    const double ratio = quick(engineTimes) / quick(straightTimes);
    state.counters["ratio"] = ratio;
    if (ratio > AllowedRatio) state.SkipWithError("the engine costs too much");
}
BENCHMARK(ThreeHundredTurnedPictures)->Iterations(300)->Unit(benchmark::kMillisecond);

}  // namespace
