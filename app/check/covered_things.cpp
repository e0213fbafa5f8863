/*
 * Plays a level's opening until the level takes input, then measures how much of each touchable
 * thing lies under the pictures of the gameplay screen. The covers are gathered once as
 * rectangles, each thing is sampled as a grid of points, and a thing with more than half of its
 * points covered is reported at its place in the level's data. PlayOpening has to come first and
 * return true, since CheckCoveredThings relies on a current level and a current screen.
 */
#include "app/check/covered_things.h"

#include <algorithm>

#include "app/startup.h"
#include "core/davir_game_ctrl.h"
#include "core/level/cut_scene_controller.h"
#include "core/level/level.h"
#include "core/level/own_level.h"
#include "core/touch/interactable.h"
#include "core/touch/zoom_map.h"
#include "core/views/gameplay_screen.h"
#include "engine/base/format.h"
#include "engine/widgets/image.h"
#include "engine/widgets/scroll_view.h"
#include "ui/gameplay/hand_tut.h"

namespace {

// Invokes the button's handlers directly, without a touch. A comic whose button is not yet active
// is left alone and gets its turn in a later frame.
void CloseFinishedComics(const Level& level) {
    for (auto comic : level.object->GetAllBelow<CutSceneController>(false))
        if (comic->nextBtn && comic->nextBtn->object->IsActive()) comic->nextBtn->clicked();
}

struct Cover {
    Rect area;
    std::string name;
};

// A cover is the bounding rectangle of a picture, so a round picture hides its corners too. Fully
// transparent images hide nothing, and whatever belongs to a HandTut is left out.
std::vector<Cover> CoversOf(const GameplayScreen& screen) {
    std::vector<Cover> covers;
    for (auto image : screen.object->GetAllBelow<Image>(false))
        if (image->IsOn() && image->Alpha() > 0 && !image->object->GetAbove<HandTut>())
            covers.push_back({image->Bounds(), image->object->name});
    return covers;
}

// One interactable that is not Drop is enough. An object that has only Drop ones counts only if it
// also has a Control.
bool IsToTouch(const Object& object) {
    if (object.GetAbove<ZoomMap>() || object.GetAbove<ScrollView>()) return false;
    auto isTouched = [](auto item) { return item->TypeOfInteraction != InteractionType::Drop; };
    return object.Get<Control>() || std::ranges::any_of(object.GetAll<BaseInteractableObject>(), isTouched);
}

/// Points spread evenly over what takes the finger, as far as the thing's own pictures reach.
std::vector<Vector2> SamplesOf(const Object& thing) {
    constexpr int steps = 24;
    auto collider = thing.Get<Collider>();
    auto pictures = thing.GetAllBelow<Renderer>(false);
    std::vector<Vector2> corners, touchable, visible;
    if (collider)
        corners = collider->Outline();
    else if (!pictures.empty())
        corners = {pictures[0]->Bounds().min, pictures[0]->Bounds().max};
    if (corners.empty()) return {};

    // Starting from the first corner keeps the origin out of the area when the thing lies
    // elsewhere.
    Rect area{corners[0], corners[0]};
    for (auto corner : corners) area.Include(corner);
    std::vector<Rect> drawn;
    for (auto picture : pictures) drawn.push_back(picture->Bounds());
    for (int i = 0; i < steps * steps; ++i) {
        // The half puts each point in the middle of its cell. In an area 48 wide the columns are 2
        // apart, the first at 1 and the last at 47.
        const Vector2 point =
            area.min + area.Size() * Vector2{float(i % steps) + 0.5f, float(i / steps) + 0.5f} / steps;
        if (collider && !collider->Contains(point)) continue;
        touchable.push_back(point);
        if (std::ranges::any_of(drawn, [&](auto& bounds) { return bounds.Contains(point); })) visible.push_back(point);
    }
    // A collider may lie where nothing is drawn; then all its points count, so that such a thing
    // is still checked.
    return visible.empty() ? touchable : visible;
}

// Searches depth first, so of several objects with the same name the first in the file is found.
const Data* FindWritten(const Data& data, const std::string& name) {
    if (data["object"].text == name) return &data;
    for (auto& child : data["children"].items)
        if (auto found = FindWritten(child, name)) return found;
    return nullptr;
}

/// Where it stands in the level's file, or else the nearest parent that does.
const Data& PlaceOf(const Object& thing, const Data& source) {
    for (auto object = &thing; object; object = object->Parent())
        if (auto found = FindWritten(source, object->name)) return *found;
    return source;
}

void CheckThing(const Object& thing, const std::vector<Cover>& covers, const Data& source) {
    const auto samples = SamplesOf(thing);
    size_t hidden = 0;
    const Cover* culprit = nullptr;
    for (auto point : samples) {
        // The first cover over a point counts, so overlapping covers do not count it twice.
        auto cover = std::ranges::find_if(covers, [&](auto& one) { return one.area.Contains(point); });
        if (cover == covers.end()) continue;
        ++hidden;
        culprit = &*cover;
    }
    // Also returns when there are no samples, which keeps the division below from zero and ensures
    // that a culprit was found. Of 576 samples, 288 hidden ones are let pass and 289 are reported
    // as 50%.
    if (hidden * 2 <= samples.size()) return;
    auto [min, max] = culprit->area;
    Reader::Problem(
        PlaceOf(thing, source),
        Format("{0}% of '{1}' is hidden at the start, under {2} (x {3:0.00} to {4:0.00}, y {5:0.00} to {6:0.00})",
               int(100 * hidden / samples.size()), thing.name, culprit->name, min.x, max.x, min.y, max.y));
}

}  // namespace

bool PlayOpening() {
    constexpr int longestOpening = 60 * 30, toastSlide = 20;  // frames
    for (int frame = 0; frame < longestOpening; ++frame) {
        // Asked anew in each frame, because a step can end the level or replace it.
        auto level = DavirGameCtrl::CurrentLevel();
        if (!level || OwnLevel::IsInputOn(*level->object)) break;
        CloseFinishedComics(*level);
        Startup::Step();
    }
    Startup::Step(toastSlide);
    // Running into the frame limit is no failure in itself; what counts is that a level and its
    // screen are there.
    return DavirGameCtrl::CurrentLevel() && GameplayScreen::Current();
}

void CheckCoveredThings(const Data& source) {
    auto& level = *DavirGameCtrl::CurrentLevel();
    if (level.isMoveCamera) return;
    const auto covers = CoversOf(*GameplayScreen::Current());
    level.object->Visit(false, [&](const Object& object) {
        if (IsToTouch(object)) CheckThing(object, covers, source);
    });
}
