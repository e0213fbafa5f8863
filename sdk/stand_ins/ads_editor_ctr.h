// What the simulated ad plugin draws (data/views/Ads/Simulator.yaml): a card for each full-screen ad, banners in strips
// beside the game's picture, and rectangles in the room that the end popups leave.
#pragma once

#include <map>

#include "engine/widgets/label.h"
#include "sdk/stand_ins/ad_plugin.h"

/// Names an ad, and passes on what the player does with it.
class SimulatedAdView : public Component {
  public:
    Ref<Label> network, placement;
    FIELDS(SimulatedAdView, network, placement)
    REQUIRED(SimulatedAdView, network, placement)

    void Fill(const SimulatedAd& ad, SimulatedAdInput newInput);
    void OnClick() { input.click(); }
    virtual void Close() { input.close(); }
    OPERATIONS(SimulatedAdView, OnClick, Close)

  protected:
    SimulatedAdInput input;
};

/// A full-screen card. It silences the game, and closes by itself before the coordinator would take it for stuck.
class FullEditorCtr : public SimulatedAdView {
  public:
    float longestSeconds = 25;
    FIELDS(FullEditorCtr, longestSeconds)

    void Close() override;
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

  private:
    float secondsSeen = 0;  // without those that the app was in the background
};

/// A rewarded card. It has paid when its count is over, even if the game is closed beneath it.
class GiftEditorCtr : public FullEditorCtr {
  public:
    int seconds = 3;
    Ref<Label> count;
    Ref<Object> waiting, earned;
    FIELDS(GiftEditorCtr, seconds, count, waiting, earned)
    REQUIRED(GiftEditorCtr, count, waiting, earned)

    void Start() override { CountDown(); }

  private:
    Routine CountDown();
};

/// Is the plugin's views for as long as it is active.
class AdsEditorCtr : public Component, public SimulatedAdViews {
  public:
    /// Hidden originals. A banner's height, in design pixels of the window, is that of its strip.
    Ref<Object> fullEditor, giftEditor, bannerEditor, expandedEditor, rectEditor;
    FIELDS(AdsEditorCtr, fullEditor, giftEditor, bannerEditor, expandedEditor, rectEditor)
    REQUIRED(AdsEditorCtr, fullEditor, giftEditor, bannerEditor, expandedEditor, rectEditor)

    void ShowFullScreen(const SimulatedAd& ad, SimulatedAdInput input) override;
    void ShowBanner(const SimulatedAd& ad, const SimulatedAdPlace& place, SimulatedAdInput input) override;
    void HideBanner(const SimulatedAd& ad) override;

    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    void OnPause(bool paused) override;

  private:
    struct Banner {
        Ref<Object> view;
        bool isTop = false;
        float stripHeight = 0;  // 0 for a rectangle
    };
    struct Strip {
        float height = 0;
        double lastUsed = 0;
        float pixels = 0;
    };
    void OpenBanner(const Object& original, const SimulatedAd& ad, bool isTop, SimulatedAdInput input);
    float StripHeight(bool isTop);

    std::map<std::pair<int, AdKind>, Banner> banners;
    Strip top, bottom;
};
