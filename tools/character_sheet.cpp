// Draws characters on one sheet, each figure with its name beneath it. `./dev cast` runs it.
#include <algorithm>
#include <cmath>
#include <filesystem>
#include <iostream>
#include <set>

#include "engine/animation/skeleton.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/nearest.h"
#include "engine/base/numbers.h"
#include "engine/graphics/painter.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "engine/text/text.h"

namespace {

constexpr const char* usage = R"(./dev cast [--out X.png] [--size PIXELS_PER_UNIT] WHO[=WHAT,...] ...

WHO   anna                            a file of data/characters
      data/levels/Level/Level51/wife.yaml
      '{like: person, build: man}'    written in place
WHAT  poses, moods                    all of them (the default is both; of several characters, idle)
      hat, hair, top, ...             all parts of that kind
      walk, walk@0.2, walk:sad, sad   one pose; after so many seconds; in a mood; a mood alone
      walk@all                        six frames of it
      'hold+item_r umbrella'          wearing or holding something (a picture that some data file names))";

// The first two are in pixels, the margin in units of the scene.
constexpr float sheetWidth = 1800, labelHeight = 24, margin = 0.12f;
const TextStyle labelStyle{.size = 14, .color = {0.2f, 0.1f, 0.3f, 1}};

/// One cell of the sheet.
struct Figure {
    std::shared_ptr<const SkeletonData> data;
    // Also becomes the name of the figure's object, from which the layout takes the text beneath
    // it.
    std::string label, animation = "idle";
    float time = -1;  // below 0: a telling moment
    std::vector<std::pair<std::string, std::string>> worn;
};

std::shared_ptr<const SkeletonData> LoadCharacter(const std::string& who) {
    // A character written in place has no file, so it is given a path that stands in for one.
    if (who.starts_with('{')) return SkeletonData::Read(Data::Parse(who, "characters/(command line)"));
    if (!who.ends_with(".yaml")) return SkeletonData::Load("characters/" + who + ".yaml");
    // Paths are loaded relative to a data folder, so all up to the last `data/` is cut:
    // data/levels/Level/Level51/wife.yaml becomes levels/Level/Level51/wife.yaml.
    const size_t data = who.rfind("data/");
    return SkeletonData::Load(data == who.npos ? who : who.substr(data + 5));
}

/// All that can follow `kind:` in a character's file.
std::set<std::string> PartsOf(const SkeletonData& data, const std::string& kind) {
    // Variants that the character defines for this kind come first; drawings are searched only
    // when there are none but "none".
    auto mixes = data.Variants(kind);
    std::erase(mixes, "none");
    if (!mixes.empty()) return {mixes.begin(), mixes.end()};
    std::set<std::string> all, prefixed;
    for (int slot : data.FindSlots(kind)) {
        const std::string folder = data.slots[slot].folder + "/";
        for (auto& [name, path] : *data.drawings) {
            if (name.starts_with(folder)) all.insert(name.substr(folder.size()));
            // One folder may serve several kinds. For the kind hat and a folder head,
            // head/hat-straw is noted as hat-straw in `all` and as straw in `prefixed`. One
            // prefixed name is enough for the others to be dropped.
            if (name.starts_with(folder + kind + "-")) prefixed.insert(name.substr(folder.size() + kind.size() + 1));
        }
        for (auto& [name, attachment] : (*data.attachments)[slot]) all.insert(name);
    }
    return prefixed.empty() ? all : prefixed;
}

/// The cells that one WHAT stands for.
std::vector<Figure> Expand(const std::shared_ptr<const SkeletonData>& data, const std::string& what) {
    std::vector<Figure> figures;
    if (what == "poses") {
        for (auto& [name, animation] : *data->animations)
            if (name != "life") figures.push_back({.data = data, .label = name, .animation = name});
        return figures;
    }
    const std::string kind = what == "moods" ? "mood" : what;
    // A pose goes before a kind of part with the same name.
    if (!data->FindAnimation(what) && !data->FindSlots(kind).empty()) {
        for (auto& part : PartsOf(*data, kind))
            figures.push_back({.data = data, .label = part, .worn = {{kind, part}}});
        return figures;
    }

    const auto worn = Split(what, '+'), mood = Split(worn.at(0), ':'), time = Split(mood.at(0), '@');
    Figure figure{.data = data, .label = what, .animation = std::string(time.at(0))};
    if (mood.size() > 1) figure.worn.emplace_back("mood", mood[1]);
    for (size_t i = 1; i < worn.size(); ++i) {
        // Only the first space parts the kind from what is worn: "item_r umbrella" puts umbrella
        // on item_r.
        const size_t space = worn[i].find(' ');
        figure.worn.emplace_back(worn[i].substr(0, space), worn[i].substr(space + 1));
    }
    const Animation* animation = data->FindAnimation(figure.animation);
    // A mood alone is shown on the idle pose: sad becomes idle with the mood sad, and the label
    // stays sad.
    if (!animation && PartsOf(*data, "mood").contains(figure.animation)) {
        figure.worn.emplace_back("mood", std::exchange(figure.animation, "idle"));
        animation = data->FindAnimation(figure.animation);
    }
    if (!animation) {
        // An unknown word costs only its own cells. The others are still drawn, and `main` returns
        // 1 at the end because of the logged error.
        LogError("there is no pose, mood or kind of part '" + figure.animation + "'" +
                 Nearest(figure.animation).Among(*data->animations).Among(PartsOf(*data, "mood")).Question());
        return {};
    }
    if (time.size() > 1 && time[1] == "all" && animation) {
        constexpr int frames = 6;
        for (int frame = 0; frame < frames; ++frame) {
            // A pose that plays once is shown up to its very end, so its length is divided by 5. A
            // loop ends where it begins, so it is divided by 6 to avoid the same picture twice:
            // 1.2 seconds give 0, 0.2, and so on to 1.0.
            figure.time = animation->length * float(frame) / (animation->once ? frames - 1 : frames);
            figure.label = figure.animation + " " + std::to_string(figure.time).substr(0, 4);
            figures.push_back(figure);
        }
        return figures;
    }
    // A time that can't be read becomes 0, the start of the pose. Without an @ it stays at -1,
    // which `AddToScene` replaces.
    if (time.size() > 1) figure.time = ParseNumber<float>(time[1]).value_or(0);
    return {figure};
}

Skeleton& AddToScene(const Figure& figure) {
    auto& skeleton = scene.Root().AddChild(figure.label).Add<Skeleton>();
    skeleton.who.data = figure.data;
    skeleton.animation = figure.animation;
    // May be null: `main` builds idle figures without asking `Expand` whether the character has
    // that pose.
    const Animation* animation = figure.data->FindAnimation(figure.animation);
    skeleton.loop = !animation || !animation->once;
    Puppet& body = skeleton.Body();
    for (auto& [kind, what] : figure.worn) body.Wear(kind, what);
    // The end of a pose that plays once, where its result shows, or 40% into a loop: 0.4 seconds
    // of 1.
    const float telling = animation ? animation->length * (animation->once ? 1 : 0.4f) : 0;
    const float time = figure.time < 0 ? telling : figure.time;
    // `Advance` adds the same time again, which brings it to 0 in the picture.
    body.lifeTime = -time;  // never in mid-blink
    body.Advance(time);
    return skeleton;
}

/// In pixels.
struct Layout {
    Vector2 size;
    std::vector<std::pair<std::string, Vector2>> labels;  // by the middle of their upper edge
};

/// Puts the figures into the scene in rows, like words on a page, each row on a ground line.
Layout LayOutFigures(const std::vector<Figure>& figures, float pixelsPerUnit) {
    Layout layout;
    auto& [size, labels] = layout;
    // Figures wait here until their row is full, as the height of the ground line depends on the
    // tallest of them.
    std::vector<std::pair<Skeleton*, Rect>> row;  // with their bounds, x as on the sheet
    float x = 0;
    auto finishRow = [&] {
        // A figure that hangs from its origin is lifted on to the ground line.
        static constexpr float bottom = -0.2f;
        // A figure whose lowest point is at -1.5 goes up by 1.3; one that reaches down to -0.1
        // stays.
        auto lift = [](const Rect& bounds) { return std::max(0.f, bottom - bounds.min.y); };
        float top = 0;
        for (auto& [skeleton, bounds] : row) top = std::max(top, bounds.max.y + lift(bounds));
        // Measured down from the top of the sheet, where `size.y` is still the lower end of the
        // row before. With 100 pixels per unit and a first row 1.8 high, the ground is at 1.92 and
        // the row ends at 2.12 * 100 + 24 = 236 pixels.
        const float ground = size.y / pixelsPerUnit + margin + top;
        size = {std::max(size.x, x * pixelsPerUnit), (ground - bottom) * pixelsPerUnit + labelHeight};
        for (auto& [skeleton, bounds] : row) {
            // Heights are negative here because the scene's y grows upwards and the sheet begins
            // at 0.
            skeleton->object->SetLocalPosition({bounds.min.x - skeleton->LocalBounds().min.x, lift(bounds) - ground});
            labels.push_back(
                {skeleton->object->name, {(bounds.min.x + bounds.max.x) / 2 * pixelsPerUnit, size.y - labelHeight}});
        }
        row.clear();
        x = 0;
    };
    for (auto& figure : figures) {
        Skeleton& skeleton = AddToScene(figure);
        const Rect bounds = skeleton.LocalBounds();
        // A long name can widen a cell beyond its figure, so that neighbouring labels don't run
        // into each other.
        const float width =
            std::max(bounds.Size().x, LayOutText(figure.label, labelStyle).size.x / pixelsPerUnit) + margin;
        // A figure wider than the whole sheet still gets a row, as an empty row is never finished
        // here.
        if (!row.empty() && (x + width) * pixelsPerUnit > sheetWidth) finishRow();
        const float left = x + (width - bounds.Size().x) / 2;
        row.push_back({&skeleton, {{left, bounds.min.y}, {left + bounds.Size().x, bounds.max.y}}});
        x += width;
    }
    // The last row is still waiting when the loop ends.
    finishRow();
    size = {std::ceil(size.x), std::ceil(size.y)};
    return layout;
}

bool DrawSheet(const std::vector<Figure>& figures, float pixelsPerUnit, const std::string& path) {
    const auto [size, labels] = LayOutFigures(figures, pixelsPerUnit);
    Painter painter;
    device.screenSize = size;
    // Moves the scene's 0 to the upper edge of the picture, so that the rows below it fall inside.
    if (!painter.Begin(size, Affine::Turned(0, {pixelsPerUnit, pixelsPerUnit}, {0, size.y}), {0.8f, 0.91f, 0.85f, 1}))
        return false;
    scene.Draw(painter);
    Bitmap sheet = painter.Read();
    painter.End();
    // Names are written into the finished bitmap, whose y counts down from the top, unlike the
    // scene's.
    for (auto& [text, place] : labels) {
        auto label = LayOutText(text, labelStyle);
        DrawText(label, {place.x - label.size.x / 2, place.y}, sheet);
    }
    scene.Clear();
    return sheet.SavePng(path);
}

}  // namespace

/// The first argument lists the data folders, with colons between them.
int main(int count, char** arguments) {
    std::string out = "cast.png";
    // 0, also what an unreadable number gives, lets the count of figures decide: up to 9 get 200
    // pixels per unit, 16 get 150, and 100 or more get 60.
    float pixelsPerUnit = 0;
    std::vector<std::string> cast;
    for (int i = 2; i < count; ++i) {
        const std::string argument = arguments[i];
        if (argument == "--out" && i + 1 < count)
            out = arguments[++i];
        else if (argument == "--size" && i + 1 < count)
            pixelsPerUnit = std::strtof(arguments[++i], nullptr);
        else
            cast.push_back(argument);
    }
    // Comes before the data folders are read: a character in `cast` means that the first argument
    // is there, too. An option without its value also ends up in `cast`.
    if (cast.empty() || cast[0].starts_with('-')) {
        std::cerr << usage << "\n";
        return 2;
    }
    const auto dataFolders = Split(arguments[1], ':');
    Files::SetDataFolders({dataFolders.begin(), dataFolders.end()});

    std::vector<Figure> figures;
    for (auto& entry : cast) {
        const size_t equals = entry.find('=');
        const std::string who = entry.substr(0, equals);
        auto data = LoadCharacter(who);
        if (!data) return 1;
        // Of several characters, one without = gets a single idle cell. A lone one goes on to all
        // its poses and moods.
        if (equals == entry.npos && cast.size() > 1) {
            figures.push_back({.data = data, .label = who[0] == '{' ? "" : std::filesystem::path(who).stem()});
            continue;
        }
        const std::string wanted = equals == entry.npos ? "poses,moods" : entry.substr(equals + 1);
        for (auto what : Split(wanted, ','))
            if (!what.empty()) std::ranges::copy(Expand(data, std::string(what)), std::back_inserter(figures));
    }
    // Few figures are drawn large.
    if (pixelsPerUnit <= 0) pixelsPerUnit = std::clamp(600 / std::sqrt(float(figures.size())), 60.f, 200.f);
    if (figures.empty() || !DrawSheet(figures, pixelsPerUnit, out)) return 1;
    std::cout << out << "\n";
    // The sheet is written even after errors; the result tells that something on it may be
    // missing.
    return LoggedErrors() ? 1 : 0;
}
