/*
 * Sizes and places the enabled canvases so that they stay fixed to the main camera. They enter a
 * file-wide list in OnEnable and leave it in OnDisable, and FollowCamera walks that list. Follow
 * and SafeMargin both convert through ScreenPixels, so sizes and insets share one measure.
 */
#include "engine/widgets/canvas.h"

#include <algorithm>

#include "engine/graphics/camera.h"
#include "engine/platform/device.h"
#include "engine/screen/display.h"
#include "engine/widgets/box.h"

static std::vector<Canvas*> canvases;
static constexpr int aboveAllScenes = 1000;

Canvas::Canvas() { SetLayer(aboveAllScenes); }

void Canvas::Awake() {
    if (!object->GetBox()) object->Add<Box>();
    if (coversWindow) SetLayer(windowLayer);
}
void Canvas::OnEnable() {
    canvases.push_back(this);
    object->Rearrange();
}
void Canvas::OnDisable() { std::erase(canvases, this); }

// A 1080 x 2400 screen has a ratio of 2.22, so its width rules: 1080 / 1080 = 1. At 1536 x 2048
// the ratio is 1.33, a tablet, and the height rules: 2048 / 1920 = 1.07.
float Canvas::ScreenPixels() const {
    const Vector2 screen = device.screenSize;
    const bool isTablet = std::max(screen.x, screen.y) < tabletRatio * std::min(screen.x, screen.y);
    return isTablet ? screen.y / design.y : screen.x / design.x;
}

Edges Canvas::SafeMargin() const {
    const Rect& safe = device.safeArea;
    const Vector2 screen = device.screenSize;
    const Edges covered{safe.min.x, screen.y - safe.max.y, screen.x - safe.max.x, safe.min.y};
    return covered * (1 / ScreenPixels());
}

void Canvas::FollowCamera() {
    for (auto canvas : canvases) canvas->Follow();
}

void Canvas::Follow() {
    auto camera = Camera::Main();
    if (!camera) return;
    const float scale = ScreenPixels();
    const Vector2 window = display.WindowSize();
    object->GetBox()->SetSize((coversWindow ? window : device.screenSize) / scale);
    object->SetPosition(coversWindow ? camera->ToWorld(window / 2 - display.Picture().min)
                                     : camera->object->Position());
    const float worldUnits = scale * camera->View().Size().y / device.screenSize.y;
    // The parent's scale is divided out, because only the local scale can be set here.
    const Vector2 around = object->Parent()->WorldScale();
    object->SetLocalScale({worldUnits / around.x, worldUnits / around.y});
}

COMPONENT(Canvas, SortingGroup)
SHORT_FORM(Canvas, "canvas", order)
