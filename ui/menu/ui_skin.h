// A choice among the player's looks. Some are earned by watching ads.
#pragma once

#include <functional>
#include <string>

#include "engine/widgets/button.h"
#include "engine/widgets/image.h"
#include "engine/widgets/label.h"

struct DataOfSkin {
    // Also the index into the saved progress, so it counts from 0.
    int Id = 0;
    std::string Name;
    std::shared_ptr<Art> Icon;
    // With 0 the skin is earned from the start, as no progress already meets it.
    int Requirement = 0;  // ads to watch
    FIELDS(DataOfSkin, Id, Name, Icon, Requirement)
};

class UISkin : public Component {
  public:
    void Initialize(const DataOfSkin& data, std::function<void()> onChoseSkinCallback);
    void Reload();
    void OnButtonClick();

    FIELDS(UISkin, skinImage, tick, btn, selectBtnImg, selectTxt, adBtnImg, adTxt, characterName)
    REQUIRED(UISkin, skinImage, tick, btn, selectBtnImg, selectTxt, adBtnImg, adTxt)

  private:
    int Progress() const;
    void Earn();
    void Select();

    Ref<Image> skinImage;
    // Takes the place of the button while this skin is the selected one.
    Ref<Object> tick;
    Ref<Button> btn;
    Ref<Object> selectBtnImg, selectTxt, adBtnImg;
    Ref<Label> adTxt, characterName;
    DataOfSkin dataOfSkin;
    // May be empty. Runs after a selection and after an ad that counts, even if more ads are
    // needed.
    std::function<void()> callback;
};
