/*
 * Finds pictures by name, keeps them in memory and supplies textures of a fitting size. Find
 * resolves a name to a data path and loads the picture; its source, which is SVG text, an encoded
 * PNG or plain pixels, is drawn anew for each size that is needed. TextureFor reuses a texture of
 * nearly the right width where it can, judging by the widths noted in earlier frames. ForgetUnused
 * drops pictures that nobody else holds and sizes not marked as used, so a Texture reference must
 * not be kept across it.
 */
#include "engine/graphics/art.h"

#include <charconv>
#include <map>
#include <utility>

#include "engine/base/files.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/scene/description.h"

namespace {

constexpr int SmallestWidth = 32;
constexpr int WidthSteps = 256;  // in a pixel, for telling whether a size changes
// A picture of more pixels than a full-HD screen, which is a backdrop, is drawn coarser, down to this share of its
// width: that halves its memory, and at such a density nobody sees it.
constexpr float ScreenPixels = 1080 * 1920, CoarsestShare = 0.72f;

Files::Kept<std::map<std::string, std::shared_ptr<Art>, std::less<>>> loaded;  // by data path

using Index = std::map<std::string, std::string, std::less<>>;  // names below art/ to data paths

void Build(Index& index) {
    for (auto& path : Files::List("art")) {
        const size_t start = path.rfind('/') + 1, end = path.rfind('.');
        auto [known, isNew] = index.emplace(path.substr(start, end - start), path);
        // The entry that is there stays, so the earlier path in the list wins.
        if (!isNew) LogWarning(path + " has the same name as " + known->second + ", which is taken for it");
    }
}

std::string FindPath(std::string_view name, std::string_view folder) {
    const bool hasFolder = name.find('/') != name.npos;  // the index knows the others
    // The given folder comes before art, and .svg before .png. A name without a folder may also be
    // found through the index, where art/ui/cup.svg is known as cup.
    for (std::string_view place : {folder, hasFolder ? std::string_view("art") : std::string_view()}) {
        if (place.empty()) continue;
        for (const char* ending : {".svg", ".png"}) {
            std::string path = std::string(place) + "/" + std::string(name) + ending;
            if (Files::Find(path)) return path;
        }
    }
    static Files::Kept<Index> index;
    if (index->empty()) Build(*index);
    auto known = index->find(name);
    return known == index->end() ? "" : known->second;
}

/// The value of an attribute in the opening tag; empty when it has none.
std::string_view Attribute(std::string_view tag, std::string_view name) {
    for (size_t at = tag.find(name); at != tag.npos; at = tag.find(name, at + 1)) {
        const size_t quote = at + name.size() + 1;
        // A match within a longer name does not count: asked for width, the search passes over
        // stroke-width. The equals sign must follow directly, and either kind of quote may enclose
        // the value.
        const bool isWhole = at > 0 && std::isspace(static_cast<unsigned char>(tag[at - 1]));
        if (!isWhole || quote >= tag.size() || tag[quote - 1] != '=') continue;
        const size_t end = tag.find(tag[quote], quote + 1);
        return end == tag.npos ? std::string_view() : tag.substr(quote + 1, end - quote - 1);
    }
    return {};
}

/// A length in pixels; 0 when it depends on something outside the picture.
float Length(std::string_view text) {
    float number = 0;
    auto [end, problem] = std::from_chars(text.data(), text.data() + text.size(), number);
    const std::string_view unit(end, size_t(text.data() + text.size() - end));
    // "24" and "24px" give 24, while "100%" and "5mm" give 0.
    return problem == std::errc() && (unit.empty() || unit == "px") ? number : 0;
}

std::string_view OpeningTag(std::string_view svg) {
    const size_t start = svg.find("<svg");
    return start == svg.npos ? "" : svg.substr(start, svg.find('>', start) - start);
}

Vector2 SvgSize(std::string_view svg) {
    const std::string_view tag = OpeningTag(svg);
    const Vector2 size = {Length(Attribute(tag, "width")), Length(Attribute(tag, "height"))};
    // One missing or relative side is enough to fall back on the view box.
    return size.x > 0 && size.y > 0 ? size : Art::ViewBox(svg).Size();
}

/// From the table of its folder, as art/ui/ui.yaml is for art/ui.
Edges ReadBorders(const std::string& dataPath) {
    const size_t name = dataPath.rfind('/') + 1;
    // For art/ui/cup.svg, name is 7, the table is art/ui/ui.yaml and the entry is cup. A path
    // without a folder has no table.
    if (name < 2) return {};
    const std::string folder = dataPath.substr(0, name - 1);
    const std::string table = folder + "/" + folder.substr(folder.rfind('/') + 1) + ".yaml";
    if (!Files::Find(table)) return {};
    Edges borders;
    Reader reader;
    if (auto slices = Data::Load(table)["slices"].Find(dataPath.substr(name, dataPath.rfind('.') - name)))
        ReadValue(reader, *slices, borders);
    return borders;
}

/// These would be left out silently.
void ReportWhatIsNotDrawn(const std::string& dataPath, std::string_view svg) {
    for (const char* part : {"<use", "<text", "<image", "<style", "<filter", "<mask", "clip-path="})
        if (svg.find(part) != svg.npos) LogError(dataPath + ": '" + part + "' is not drawn; use plain shapes");
}

}  // namespace

std::shared_ptr<Art> Art::Find(std::string_view name, std::string_view folder) {
    const std::string path = FindPath(name, folder);
    if (path.empty()) return nullptr;
    auto known = loaded->find(path);
    if (known != loaded->end()) return known->second;
    // A failure is kept too, as a null, so that it is logged once and not at each request.
    // ForgetUnused drops it, and the next request tries again.
    return (*loaded)[path] = Load(path);
}

std::shared_ptr<Art> Art::Load(const std::string& dataPath) {
    auto content = Files::Read(Files::Find(dataPath).value_or(""));
    if (!content) return nullptr;
    std::shared_ptr<Art> art;
    if (dataPath.ends_with(".svg")) {
        ReportWhatIsNotDrawn(dataPath, *content);
        art = MakeFromSvg(std::move(*content));
    } else {
        art = std::make_shared<Art>();
        const Vector2 size = Bitmap::PngSize(*content);
        const bool isTooLarge = std::max(size.x, size.y) > Bitmap::longestSide;
        if (isTooLarge) LogError(Format("{0} has a side of more than {1} pixels", dataPath, Bitmap::longestSide));
        if (isTooLarge) return nullptr;
        art->naturalSize = size / PixelsPerUnit;
        // The PNG stays encoded in memory; Source::Draw decodes it each time.
        art->source = std::make_shared<Source>(std::string(), Bitmap(), std::move(*content));
    }
    if (art) {
        const size_t start = dataPath.rfind('/') + 1;
        art->name = dataPath.substr(start, dataPath.rfind('.') - start);
        art->borders = ReadBorders(dataPath);
    }
    if (art && art->naturalSize.x > 0 && art->naturalSize.y > 0) return art;
    LogError(dataPath + " is no picture, or one without a size");
    return nullptr;
}

Rect Art::ViewBox(std::string_view svg) {
    std::string numbers(Attribute(OpeningTag(svg), "viewBox"));
    std::ranges::replace(numbers, ',', ' ');
    Vector2 corner, size;
    const int count = std::sscanf(numbers.c_str(), "%f %f %f %f", &corner.x, &corner.y, &size.x, &size.y);
    // "0 0 24,48" gives a size of 24 by 48. Fewer than four numbers give an empty area, which
    // counts as no size.
    return count == 4 ? Rect{corner, corner + size} : Rect{};
}

std::shared_ptr<Art> Art::MakeFromSvg(std::string svg) {
    auto art = std::make_shared<Art>();
    art->naturalSize = SvgSize(svg) / PixelsPerUnit;
    art->source = std::make_shared<Source>(std::move(svg), Bitmap(), std::string());
    return art->naturalSize.x > 0 && art->naturalSize.y > 0 ? art : nullptr;
}

std::shared_ptr<Art> Art::Make(Bitmap pixels) {
    auto art = std::make_shared<Art>();
    art->naturalSize = Vector2{float(pixels.width), float(pixels.height)} / PixelsPerUnit;
    art->source = std::make_shared<Source>(std::string(), std::move(pixels), std::string());
    return art;
}

void Art::ForgetUnused() {
    // A count of 1 is the table's own share.
    std::erase_if(*loaded, [](auto& entry) { return entry.second.use_count() <= 1; });
    for (auto& [path, art] : *loaded) {
        // It points into sizes, so it must go before they do. It also answers without setting
        // isUsed; once cleared, the next request goes through the search, which marks the texture
        // again.
        art->steady = {};
        std::erase_if(art->sizes, [](Drawn& drawn) { return !std::exchange(drawn.isUsed, false); });
    }
}

Bitmap Art::Source::Draw(int width, int height) const {
    // The first source that is filled decides; one that cannot be drawn gives an empty bitmap.
    if (!svg.empty()) return Bitmap::DrawSvg(svg, width, height).value_or(Bitmap());
    if (png.empty()) return pixels.ScaledDown(width, height);
    return Bitmap::Decode(png).value_or(Bitmap()).ScaledDown(width, height);
}

Art::PixelSize Art::SizeFor(int width) const {
    // A bitmap gains nothing from enlarging, so it stays within its own width, while an SVG may be
    // drawn at any.
    if (source->svg.empty()) width = std::min(width, int(std::lround(naturalSize.x * PixelsPerUnit)));
    // A soft picture, such as a glow, may say that it gains nothing from more pixels.
    if (const int largest = int(Length(Attribute(OpeningTag(source->svg), "data-largest"))))
        width = std::min(width, largest);
    // The height follows from the natural proportions: 4 by 1 units at a width of 30 give 7.5,
    // rounded to 8. A very flat picture still gets one row.
    return {width, std::max(1, int(std::lround(float(width) * naturalSize.y / naturalSize.x)))};
}

Art::SeenWidths::Change Art::SeenWidths::Note(float width, int frame) {
    // Near means within a pixel or one percent, whichever is more: at 300 pixels, exact is 76800
    // and near is 768, which is 3 pixels.
    const int exact = int(width * WidthSteps), near = std::max(WidthSteps, exact / 100);
    auto wasBetween = [&](int least, int most) {
        return std::ranges::any_of(last, [&](const Seen& seen) {
            // Widths first noted in this same frame are left out, or a second drawing within one
            // frame would pass for a steady one.
            return seen.firstFrame != frame && seen.steps >= least && seen.steps <= most;
        });
    };
    if (wasBetween(exact - 1, exact + 1)) return Steady;
    // At 300 pixels, an earlier 301 means Swaying, an earlier 299 alone means Slow, and nothing
    // within 3 pixels means Fast.
    const Change change = !wasBetween(exact - near, exact + near) ? Fast
                          : wasBetween(exact, exact + near)       ? Swaying  // not only growing
                                                                  : Slow;
    // The places are overwritten in turn; a width that is there already keeps its first frame.
    if (!std::ranges::count(last, exact, &Seen::steps)) last[next++ % last.size()] = {exact, frame};
    return change;
}

Texture& Art::TextureFor(const Painter& painter, const Affine& place, Vector2 size) {
    // The width at which the picture covers both sides: with a natural size of 2 by 1, an area of
    // 2 by 3 needs max(2, 6) = 6.
    const float wide = std::max(size.x, size.y * naturalSize.x / naturalSize.y);
    return TextureFor(painter, wide * painter.PixelsPerUnit(place));
}

Texture& Art::TextureFor(const Painter& painter, float pixels) {
    // Compares with the width as it was asked for, before the reductions below change it.
    if (steady.texture && steady.pixels == pixels) return *steady.texture;
    const float asked = pixels;
    // In a tall picture the height is the longer side and has to keep to the limit as well.
    const float longest = pixels * std::max(1.0f, naturalSize.y / naturalSize.x);
    if (longest > Bitmap::longestSide) pixels *= Bitmap::longestSide / longest;
    const float area = pixels * pixels * naturalSize.y / naturalSize.x;
    // Twice the pixels of the screen would call for a factor of 0.707, which the limit raises to
    // 0.72.
    if (area > ScreenPixels) pixels *= std::max(CoarsestShare, std::sqrt(ScreenPixels / area));
    // The 0.01 keeps a rounding error from costing a pixel: 100.004 gives 100, not 101.
    auto widthFor = [](float wide) { return std::max(SmallestWidth, int(std::ceil(wide - 0.01f))); };
    const int wanted = widthFor(pixels);

    // While a picture grows or shrinks, what is there serves as long as nobody sees the difference. One that changes
    // slowly, as in a zoom, is made with room to grow, or it would be made again every few frames.
    struct Served {
        float blurred, coarse;  // by how much a texture may be too small, and too large
    };
    // Indexed by the kind of change, so the rows must keep the order of that enum.
    static constexpr Served served[] = {
        {1.02f, 1.4f},  // Steady
        {1.1f, 1.4f},   // Swaying
        {1.4f, 1.4f},   // Slow
        {1.4f, 2.5f},   // Fast
    };
    const auto change = seenWidths.Note(pixels, painter.FrameNumber());
    const auto [blurred, coarse] = served[change];
    Drawn* best = nullptr;
    for (auto& drawn : sizes) {
        const float ratio = float(wanted) / float(drawn.width);
        // The smallest that will do wins. For a slowly changing width of 200, a texture of 150
        // (ratio 1.33) is taken before one of 260 (0.77); once the width is steady, 150 is too
        // blurred and 260 serves.
        if (ratio <= blurred && ratio >= 1 / coarse && (!best || drawn.width < best->width)) best = &drawn;
    }
    if (best) {
        best->isUsed = true;
        // Remembered only when steady, because the shortcut skips the noting that a changing width
        // needs.
        if (change == SeenWidths::Steady) steady = {asked, best->texture.get()};
        return *best->texture;
    }

    const bool needsRoom = change == SeenWidths::Slow || change == SeenWidths::Swaying;
    // The room of 35 percent stays below the 1.4 that the table allows, so the new texture suits
    // the present width too. It ends at 1024: 400 becomes 540, 900 becomes 1024, and 1500 stays.
    const auto [width, height] =
        SizeFor(needsRoom ? widthFor(std::min(pixels * 1.35f, std::max(pixels, 1024.f))) : wanted);
    // SizeFor may have cut the width down to one that exists, as for a bitmap 100 pixels wide that
    // is asked for at 300. Without this, each such request would add another copy.
    if (auto same = std::ranges::find(sizes, width, &Drawn::width); same != sizes.end()) {  // its largest size
        same->isUsed = true;
        return *same->texture;
    }
    // Shares the source instead of pointing to the Art, so it can still draw when the Art is gone.
    auto draw = [source = source, width = width, height = height] { return source->Draw(width, height); };
    return *sizes.emplace_back(width, std::make_unique<Texture>(width, height, draw)).texture;
}

const Bitmap& Art::Outline() const {
    constexpr int OutlineWidth = 256;
    if (!outline.IsEmpty()) return outline;
    const auto [width, height] = SizeFor(OutlineWidth);
    outline = source->Draw(width, height);
    // A picture that fails to draw gets a single pixel, so that it is not tried again and AlphaAt
    // has something to read.
    if (outline.IsEmpty()) outline = Bitmap(1, 1);
    return outline;
}

float Art::AlphaAt(Vector2 part) const {
    if (!Rect{{0, 0}, {1, 1}}.Contains(part)) return 0;
    const Bitmap& pixels = Outline();
    const int x = std::min(int(part.x * float(pixels.width)), pixels.width - 1);
    // Rows count from the top and part.y from the bottom: 0.75 in 100 rows is row 25. The limit
    // catches a part.y of 0, which would give row 100.
    const int y = std::min(int((1 - part.y) * float(pixels.height)), pixels.height - 1);
    return float(pixels.At(x, y)[3]) / 255;
}

bool Art::IsSolidAt(const Rect& frame, Vector2 point) const {
    constexpr float shade = 0.4f;
    const Vector2 from = point - frame.min, size = frame.Size();
    // In a frame from x = 2 to 6, a point at 3 lies at part 0.25. An alpha of 0.4 or less, such as
    // a faint shadow, does not count as solid.
    return frame.Contains(point) && AlphaAt({from.x / size.x, from.y / size.y}) > shade;
}

bool Art::TouchesItsEdge() const {
    if (touchesItsEdge) return *touchesItsEdge;
    // Coarse, because this is asked of every turned picture in a level's first frame.
    constexpr int Seen = 64, Width = 48;
    const auto [width, height] = SizeFor(Width);
    const Bitmap pixels = source->Draw(width, height);
    // The answer for a picture that cannot be drawn is remembered too.
    if (pixels.IsEmpty()) return *(touchesItsEdge = false);
    bool touches = false;
    for (int x = 0; x < pixels.width; ++x)
        touches |= pixels.At(x, 0)[3] > Seen || pixels.At(x, pixels.height - 1)[3] > Seen;
    for (int y = 0; y < pixels.height; ++y)
        touches |= pixels.At(0, y)[3] > Seen || pixels.At(pixels.width - 1, y)[3] > Seen;
    return *(touchesItsEdge = touches);
}

void ReadValue(Reader& reader, const Data& data, std::shared_ptr<Art>& value) {
    value = data.text.empty() ? nullptr : Art::Find(data.text, reader.folder);
    // An empty text means that no picture is wanted, and is not reported.
    if (value || data.text.empty()) return;
    Nearest nearest(data.text);
    nearest.AmongFiles(reader.folder, {".svg", ".png"}).AmongFiles("art", {".svg", ".png"});
    Reader::Problem(data, "there is no picture '" + data.text + "'" + nearest.Question());
}
