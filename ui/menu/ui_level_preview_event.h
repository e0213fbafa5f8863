// A level on the map of a seasonal event. They open one after the other.
#pragma once

#include <vector>

#include "core/views/level_card.h"
#include "engine/widgets/button.h"
#include "engine/widgets/image.h"
#include "engine/widgets/label.h"

class UILevelPreviewEvent : public LevelCard {
  public:
    DataOfLevel* level = nullptr;

    DataOfLevel* Level() const override { return level; }
    void Initialize(DataOfLevel* data);
    /// Shows how far the player is.
    void UpdateLogic();
    void OnClickHandle();

    FIELDS(UILevelPreviewEvent, button, thumbnail, lockNotice, completeNotice, nextNotice, crown, stars, levelText)

  private:
    Ref<Button> button;
    Ref<Image> thumbnail;
    Ref<Object> lockNotice, completeNotice;
    Ref<Object> nextNotice;  // on the stop to play next
    Ref<Object> crown;       // on one that was won with three stars
    std::vector<Ref<Object>> stars;
    Ref<Label> levelText;
};
