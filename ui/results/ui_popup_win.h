// After a won level: its stars, coins, and the way to the next one.
#pragma once

#include <vector>

#include "engine/widgets/button.h"
#include "ui/results/ui_popup_result.h"

class UIPopupWin : public UIPopupResult {
  public:
    UIPopupWin() : UIPopupResult({"popup_win", -400, true}) {}

    void Show(std::function<void()> onClose) override;
    void SetDataOfLevel(const DataOfLevel& dataOfLevel) override;
    void SetStars(int stars) override;

    // Buttons

    void Claim();
    /// Twice as much for an ad.
    void Claimx2();
    void ReturnToMenu();

    FIELDS(UIPopupWin, vfxStars, souvenir, crown, claimBtn, claimX2Btn, coinText, confetti, news, newsText, newsFill,
           goldenCard, goldenPicture, chests, waitingMark)
    REQUIRED(UIPopupWin, vfxStars, souvenir, crown, claimBtn, claimX2Btn, news, newsText, newsFill, goldenCard,
             goldenPicture, waitingMark)
    OPERATIONS(UIPopupWin, Claim, Claimx2, ReturnToMenu)

  private:
    std::string PictureLink() const override { return data.linkWinSprite; }
    static bool IsTimeToRate();
    Routine SoundStar(int stars);
    void TellNews();
    /// Of a way to something, in wins or stars.
    void Tell(Object& picture, const char* text, int number, int done, int left);
    Routine FillNews();
    void NextLevel();
    void GoToMenu();
    void Return();
    /// After an interstitial, or when it is time, after the question for a rating.
    void Go(const std::string& placement, std::function<void()> where);

    std::vector<Ref<Object>> vfxStars;  // one for each star, in order
    Ref<Image> souvenir;                // the picture that the book has of the level from now on
    Ref<Object> crown;                  // for three stars
    Ref<Object> claimBtn, claimX2Btn;
    Ref<Label> coinText;   // what the win pays
    Ref<Object> confetti;  // for three stars
    Ref<Button> news;      // what the win brings the player nearer to. It leads to what waits for him.
    Ref<Label> newsText;
    Ref<Image> newsFill;
    float partDone = 0;  // of the way
    Ref<Object> goldenCard;
    Ref<Image> goldenPicture;
    std::vector<Ref<Object>> chests;
    Ref<Object> waitingMark;  // on the way to what has been earned, until it is taken
    bool isShowRate = false;
};
