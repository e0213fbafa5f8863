// What winning and losing have in common: a message, a picture, and buttons that make room for the ads below them.
#pragma once

#include "core/views/popups.h"
#include "engine/widgets/box.h"
#include "engine/widgets/image.h"
#include "engine/widgets/label.h"
#include "ui/common/offer_popup.h"

class UIPopupResult : public OfferPopup, public ResultPopup {
  public:
    void Show(std::function<void()> onClose) override;
    void Hide() override;

    void SetDataOfLevel(const DataOfLevel& dataOfLevel) override;
    void SetFinalMessage(const FinalMessage& message) override;
    /// nullptr keeps the view's own picture.
    void SetPreviewImage(std::shared_ptr<Art> sprite);

    FIELDS(UIPopupResult, titleText, previewImage, descriptionText, listBtnObj, nativeObj)
    REQUIRED(UIPopupResult, listBtnObj)

  protected:
    struct Style {
        std::string placement;
        float lowButtons;  // where the buttons stand when no ad needs the room
        bool replacesCollapsible;
    };
    explicit UIPopupResult(Style style) : style(std::move(style)) {}

    virtual std::string PictureLink() const = 0;
    /// Shows the ads that remote configuration selects.
    void ShowAds();
    void ShowBanner(const std::string& placement, bool isCollapsible);
    void HideBanners();
    /// nullptr after the last level of its list.
    DataOfLevel* NextOf(const DataOfLevel& level) const;

    DataOfLevel data;
    Ref<TextMutil> titleText;

  private:
    void ShowCollapsible();
    void ShowRectangle();
    void CheckMoveBtnObj();
    void HearBanner();

    const Style style;
    Ref<Image> previewImage;
    Ref<Label> descriptionText;
    Ref<Box> listBtnObj;
    Ref<Object> nativeObj;
    // Once the collapsible banner is closed
    bool showsRectangleLater = false, lowersButtonsLater = false;
};
