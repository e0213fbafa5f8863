// Draws characters in every pose and mood on one sheet, to look at them all at once:
//
//     character_sheet sheet.png DATA_FOLDERS 60 anna ben=walk,run@0.2,idle:sad
//
// 60 is the size of a unit in pixels. After @ stand the seconds that have passed, after : a mood.
#include <iostream>
#include <sstream>

#include "engine/animation/skeleton.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/graphics/painter.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "engine/text/text.h"

namespace {

constexpr Vector2 cell = {2.7f, 3.8f};
constexpr int columns = 13;

std::vector<std::string> Split(const std::string& text, char at) {
    std::vector<std::string> parts;
    std::istringstream all(text);
    for (std::string part; std::getline(all, part, at);) parts.push_back(part);
    return parts;
}

std::vector<std::string> AllOf(const SkeletonData& data) {
    std::vector<std::string> all;
    for (auto& [name, animation] : data.animations)
        if (name != "life") all.push_back(name + "@" + std::to_string(animation.length * 0.3f));
    for (auto& mood : data.Variants("mood")) all.push_back("idle:" + mood);
    return all;
}

void Add(const std::shared_ptr<const SkeletonData>& data, const std::string& shown, Vector2 place) {
    auto mood = Split(shown, ':'), time = Split(mood[0], '@');
    auto& object = scene.Root().AddChild(shown);
    object.SetLocalPosition(place);
    auto& skeleton = object.Add<Skeleton>();
    skeleton.who.data = data;
    skeleton.animation = time[0];
    if (mood.size() > 1) skeleton.mood = mood[1];
    skeleton.Body().Advance(time.size() > 1 ? std::stof(time[1]) : 0);
}

}  // namespace

int main(int count, char** arguments) {
    if (count < 5) return std::cerr << "character_sheet OUT.png DATA[:DATA] PIXELS CHARACTER[=animation,...] ...\n", 2;
    Files::SetDataFolders(Split(arguments[2], ':'));

    const float pixelsPerUnit = std::stof(arguments[3]);
    int figures = 0;
    for (int i = 4; i < count; ++i) {
        auto character = Split(arguments[i], '=');
        auto data = SkeletonData::Load("characters/" + character[0] + ".yaml");
        if (!data) return 1;
        for (auto& shown : character.size() > 1 ? Split(character[1], ',') : AllOf(*data)) {
            Add(data, shown,
                {cell.x * (float(figures % columns) + 0.5f), -cell.y * (float(figures / columns) + 0.88f)});
            ++figures;
        }
    }
    int rows = (figures + columns - 1) / columns;
    Vector2 size = cell * Vector2{float(std::min(figures, columns)), float(rows)} * pixelsPerUnit;

    Painter painter;
    device.screenSize = size;
    if (!painter.Begin(size, Affine::Turned(0, {pixelsPerUnit, pixelsPerUnit}, {0, size.y}), {0.8f, 0.91f, 0.85f, 1}))
        return 1;
    scene.Draw(painter);
    Bitmap sheet = painter.Read();
    painter.End();
    TextStyle style{.size = 13, .color = {0.2f, 0.1f, 0.3f, 1}};
    for (auto& figure : scene.Root().Children()) {
        auto name = Split(figure->name, '@')[0];
        auto label = LayOutText(name.starts_with("idle:") ? name.substr(5) : name, style);
        Vector2 foot = figure->Position() * Vector2{pixelsPerUnit, -pixelsPerUnit};
        DrawText(label, {foot.x - label.size.x / 2, foot.y + 6}, sheet);
    }
    scene.Clear();
    return sheet.SavePng(arguments[1]) && !LoggedErrors() ? 0 : 1;
}
