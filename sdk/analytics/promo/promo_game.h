// A button that shows one promoted game: the frames of its icon in turn. A tap opens the game.
#pragma once

#include "engine/widgets/button.h"
#include "engine/widgets/image.h"
#include "sdk/analytics/promo/cross_promotion.h"

class PromoGame : public Component {
  public:
    Ref<Button> uiBt;
    Ref<Image> uiImg;
    std::shared_ptr<Art> spDefault;  // shown until the first frame has arrived

    void intitGame(PromoGamePtr game);
    void intitGame(Button& button, Image& image, PromoGamePtr game);
    /// Shows the view with this first frame and loads the others; nullptr loads the first too.
    void show(std::shared_ptr<Art> sprite);
    void onclickOtherGame();

    /// Reports an impression if a real picture is loaded.
    void OnEnable() override;

    FIELDS(PromoGame, uiBt, uiImg, spDefault)

  private:
    void LoadFrame(size_t index);
    void CycleWhenComplete();
    Routine Cycle();

    PromoGamePtr gameOb;
    std::vector<std::shared_ptr<Art>> ListTT;  // a slot for each frame; empty until the first has arrived
    Handle cycle;
    int binding = 0;  // counts the calls of intitGame, so that a frame that comes late is dropped
};
