// Other cards, and rows of cards, for menus of another shape. They act where a view wires them.
#pragma once

#include <vector>

#include "ui/menu/ui_level_preview.h"

/// A card that is a floor of a house, with a lift and people.
class UILevelPreviewIOS : public UILevelPreview {
  public:
    void Refresh() override;
    /// The lift is never shown.
    virtual void ShowElevator(bool value);
    virtual void ShowElevatorCable(bool value);
    void SetFloorSprite(std::shared_ptr<Art> sprite);
    void SetNumberFloorSprite(std::shared_ptr<Art> sprite);
    void SetCharacter(Object& character, int index);

    FIELDS(UILevelPreviewIOS, numberFloorImage, floorImage, elevatorCable, elevator, rootCharacterHolders)
    REQUIRED(UILevelPreviewIOS, numberFloorImage, floorImage)

  private:
    Ref<Image> numberFloorImage, floorImage;
    Ref<Object> elevatorCable, elevator;
    std::vector<Ref<Object>> rootCharacterHolders;
};

/// A house on the fantasy map, reached by stairs from one side and then the other.
class UiPreviewLevelFantasy : public Component {
  public:
    void Initialize(const DataOfLevel& data, const ThumbnailInfo& thumbnailInfo);
    void UpdateLogic();
    void PlayGame();

    FIELDS(UiPreviewLevelFantasy, button, groundUnlock, groundLock, stairLeft, stairRight, homeStart, homeComplete,
           levelTxt)
    REQUIRED(UiPreviewLevelFantasy, button, groundUnlock, groundLock, stairLeft, stairRight, homeStart, homeComplete)

  private:
    bool IsOpen() const;

    Ref<Button> button;
    Ref<Image> groundUnlock, groundLock, stairLeft, stairRight, homeStart, homeComplete;
    Ref<Label> levelTxt;
    DataOfLevel dataOfLevel;
    ThumbnailInfo links;
};

class UIOneLevelHolder : public Component {
  public:
    Ref<UILevelPreview> center;

    void Initialize() { center->Initialize(); }
    void SetLevel(DataOfLevel* level) { center->SetLevel(level); }
    void Reload() { center->Reload(); }
    void Activate() { object->Show(); }
    void Deactivate() { object->Hide(); }

    FIELDS(UIOneLevelHolder, center)
    REQUIRED(UIOneLevelHolder, center)
};

class UITwoLevelsHolder : public Component {
  public:
    Ref<UILevelPreview> left, right;

    void Initialize();
    void SetLeft(DataOfLevel* dataOfLevel) { left->SetLevel(dataOfLevel); }
    void SetRight(DataOfLevel* dataOfLevel) { right->SetLevel(dataOfLevel); }
    void SetIdLeft(int id) { left->SetIdSpecial(id); }
    void SetIdRight(int id) { right->SetIdSpecial(id); }
    /// Only with a level to show.
    void Activate();
    void Show();
    void Hide();
    Box* GetRectTransform() const { return object->GetBox(); }

    FIELDS(UITwoLevelsHolder, left, right)
    REQUIRED(UITwoLevelsHolder, left, right)

  private:
    bool isShowed = false;
};

/// Marks the middle of a row.
class UILevelPreviewCenter : public Component {};
