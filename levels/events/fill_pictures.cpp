/*
 * Empties pictures so that they can be filled, previews such a fill by key, and builds a staggered
 * grid of picture cells. GenObject must run before GenCat, which draws its suggestions from the
 * indices that AddCell collected. Those indices point into spriteRenderers, so the two lists are
 * only valid together.
 */
#include "levels/events/fill_pictures.h"

#include <algorithm>
#include <cstdlib>
#include <string>

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/scene/object.h"
#include "engine/scene/scene.h"
#include "engine/screen/input.h"

static void Empty(Picture& picture) {
    picture.reveal = Reveal::Outwards;
    picture.SetRevealed(0);
}

void ChangeMaterial::Start() {
    if (auto picture = Get<Picture>()) Empty(*picture);
}

void FillColor::Awake() {
    if (spriteRenderer) Empty(*spriteRenderer);
}

void FillColor::Update() {
    constexpr float perSecond = 2;
    if (input.IsKeyPressed("a")) isFill = true;
    if (input.IsKeyPressed("s")) isFill = false;
    // At 2 a second a full fill takes half a second. The clamp makes next equal fill at either
    // end, so the picture is then left alone.
    const float next = std::clamp(fill + (isFill ? perSecond : -perSecond) * gameTime.delta, 0.f, 1.f);
    if (next == fill || !spriteRenderer) return;
    fill = next;
    spriteRenderer->SetRevealed(fill);
}

void GenItem::GenObject() {
    for (auto& cell : spriteRenderers)
        if (cell) cell->object->Destroy();
    // Cleared before the check below, so a missing model or empty art list leaves an empty grid
    // and no stale indices.
    spriteRenderers.clear();
    idCatSpecial.clear();
    if (!objctPool || !content || spriteNormal.empty()) return;

    // In hundredths of a unit, so that cells exactly on a limit are not left to rounding.
    constexpr int rows = 14, top = 730, rowStep = 120, cellStep = 130;
    constexpr int left = -570, staggeredLeft = -645, right = 720, edge = 570;
    // Even rows run from -570 to 600, ten cells with eight inside the edge; odd rows run from -645
    // to 655, eleven cells with nine inside.
    for (int row = 0; row < rows; ++row)
        for (int x = row % 2 ? staggeredLeft : left; x <= right; x += cellStep)
            AddCell({float(x) / 100, float(top - row * rowStep) / 100}, row, std::abs(x) >= edge);
}

void GenItem::AddCell(Vector2 place, int row, bool isBackground) {
    Object& cell = content->AddChild("Cell");
    cell.SetLocalPosition(place);
    const bool isMirrored = RandomInt(0, 1) == 1;
    auto addPicture = [&](Object& owner, int order) {
        auto& picture = owner.Add<Picture>();
        picture.width = objctPool->width;
        picture.height = objctPool->height;
        picture.color = objctPool->color;
        picture.flipX = isMirrored;
        picture.SetOrder(order);
        return &picture;
    };
    // Each row takes two orders, so row 3 uses 6 for the cell and 7 for its overlay.
    Picture* own = addPicture(cell, 2 * row);
    own->art = spriteNormal[size_t(RandomInt(0, int(spriteNormal.size()) - 1))];
    auto& setup = cell.Add<ItemSetup>();
    setup.spriteRenderer = addPicture(cell.AddChild("Color"), 2 * row + 1);
    setup.isBG = isBackground;
    // Taken before the push below, so the size is this cell's own index.
    if (!isBackground) idCatSpecial.push_back(int(spriteRenderers.size()));
    spriteRenderers.push_back(own);
}

void GenItem::GenCat() {
    constexpr int groups = 12;
    std::string chosen = "Các index được chọn:";
    const int count = int(idCatSpecial.size());
    for (int group = 0, first = 0; group < groups && first < count; ++group) {
        // Groups of 8 and 9 match the inner cells of even and odd rows, which gives one pick per
        // row for the first twelve rows.
        const int end = std::min(first + (group % 2 ? 9 : 8), count);
        chosen += " " + std::to_string(idCatSpecial[size_t(RandomInt(first, end - 1))]);
        first = end;
    }
    LogDebug(chosen);
}

COMPONENT(ChangeMaterial, Component)
COMPONENT(FillColor, Component)
COMPONENT(ItemSetup, Component)
COMPONENT(GenItem, Component)
