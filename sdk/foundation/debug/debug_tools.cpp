/*
 * Takes screenshots on a key press, scrolls a strip of cloned pages, keeps an object level with a
 * content box, and lists pictures with their paths. For a screenshot, Update asks the derived
 * class for a file name and passes it to the Save routine. TestPage measures its strip in Start,
 * and its Update relies on that step. The picture lists depend on GenerateAssetBundle or the scene
 * having filled spritesToBundle first.
 */
#include "sdk/foundation/debug/debug_tools.h"

#include <algorithm>

#include "engine/base/files.h"
#include "engine/base/format.h"
#include "engine/platform/device.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "engine/screen/input.h"
#include "engine/screen/screen.h"

COMPONENT(ScreenshotKey, Component)
COMPONENT(_ScreenCapture, ScreenshotKey)
COMPONENT(OrvexSDK::Tools::ScreenCaptureTool, ScreenshotKey)
COMPONENT(TestPage, Component)
COMPONENT(Test, Component)
COMPONENT(GenAssetBundle, Component)

// Screenshots

void ScreenshotKey::Update() {
    if (input.IsKeyPressed(keyCode)) Save(Files::Home() + "/" + NextFile());
}

Routine ScreenshotKey::Save(std::string path) {
    // The capture waits until the frame is fully drawn; the file name was already fixed at the key
    // press.
    co_await EndOfFrame();
    const auto picture = Screen::Capture();
    if (!picture || !Files::Write(path, picture->EncodePng())) LogWarning("no screenshot was saved as " + path);
}

std::string _ScreenCapture::NextFile() {
    settings.SetInt("image", settings.GetInt("image") + 1);
    const DateTime now = device.LocalTime();
    return Format("Image/Res{0}{1}{2}.png", now.hour, now.minute, now.second);
}

std::string OrvexSDK::Tools::ScreenCaptureTool::NextFile() {
    const DateTime now = device.LocalTime();
    // The hour is on a 12-hour clock: 0 gives 11 % 12 + 1 = 12, and 13 gives 24 % 12 + 1 = 1.
    return "Screenshots/" + folderName + (folderName.empty() ? "" : "/") +
           Format("{0:00}-{1:00}-{2:0000}_{3:00}-{4:00}-{5:00}.png", now.month, now.day, now.year,
                  (now.hour + 11) % 12 + 1, now.minute, now.second);
}

// Layout trials

void TestPage::Start() {
    Object& strip = *tagPrefab->object;
    for (auto holder : {content.Get(), &strip})
        for (auto& old : holder->Children())
            if (old->name.starts_with("Page ")) old->Destroy();

    const Vector2 pageSize = Ref<Box>(pagePrefab->GetBox())->Size();
    pageStep = pageSize.x + spacing;
    // Measured between the centres of the first and last page. Ten pages 300 wide with spacing 50
    // give a step of 350, a length of 3150 and a strip 3450 wide, whose page centres run from
    // -1575 to 1575.
    const float length = pageStep * float(pageCount - 1);
    tagPrefab->SetSize({length + pageSize.x, pageSize.y});
    tagPrefab->SetAt({length / 2, 0});
    for (int index = 0; index < pageCount; ++index) {
        Object& page = Clone(*pagePrefab, strip);
        page.name = Format("Page {0}", index + 1);
        page.Show();
        page.GetBox()->SetAt({pageStep * float(index) - length / 2, 0});
    }
}

void TestPage::Update() {
    // Each key test counts as 0 or 1, so both keys together cancel out. The outer max keeps the
    // page at 0 even if pageCount is 0.
    currentPage = std::max(0, std::min(currentPage + input.IsKeyPressed("d") - input.IsKeyPressed("a"), pageCount - 1));
    const Vector2 at = tagPrefab->At();
    const float wanted = pageStep * (float(pageCount - 1) / 2 - float(currentPage));
    // The clamp below needs a lower bound that is not above the upper one, hence the absolute
    // speed. It also ends the move exactly at the wanted place.
    const float reach = std::abs(moveSpeed) * gameTime.delta;
    tagPrefab->SetAt({at.x + std::clamp(wanted - at.x, -reach, reach), at.y});
}

void Test::Update() {
    if (!contentRect || !objectToFollow || !viewportRect)
        return LogError("Please assign the content, object to follow, and viewport RectTransforms.");
    // A content 2000 high at y 100 in a viewport 600 high puts the object at 100 + 700 = 800.
    const float y = contentRect->object->LocalPosition().y + (contentRect->Size().y - viewportRect->Size().y) / 2;
    objectToFollow->SetLocalPosition({objectToFollow->LocalPosition().x, y});
}

// Pictures

void GenAssetBundle::GenerateAssetBundle() {
    const auto pictures = object->GetAllBelow<Picture>();
    spritesToBundle.assign(pictures.begin(), pictures.end());
    LogDebug("Asset Bundle generation logic goes here.");
}

void GenAssetBundle::GenerateSpriteBinds() {
    // Starting empty keeps a second run from doubling the entries.
    binds.clear();
    for (auto& picture : spritesToBundle) {
        if (!picture)
            LogWarning("SpriteRenderer is null!");
        else if (!picture->art)
            LogWarning("Sprite is null in object: " + picture->object->Path());
        else
            binds.push_back({picture->object->Path(), picture->art});
    }
    LogDebug(Format("Đã tạo {0} bind entries.", binds.size()));
}

void GenAssetBundle::GetSpriteBinds() {
    sprites.clear();
    for (auto& picture : spritesToBundle)
        if (picture && picture->art) sprites.push_back(picture->art);
}
