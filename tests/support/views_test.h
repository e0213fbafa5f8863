// Views that are tapped as a player would, with ads that come when the test wants them.
#pragma once

#include "engine/widgets/label.h"
#include "tests/support/game_test.h"
#include "tests/support/held_ads.h"
#include "tests/support/recorded_events.h"

/// An ad that ends when the test wants it. The next one is ready afterwards.
struct LateAds : HeldAds {
    int Asked() const { return int(shown.size()); }
    void Pay() const {
        input.reward();
        Close();
    }
    void Close() const {
        input.close();
        Startup::Step(70);  // a late reward may still arrive
        AdsHelper::Instance->loadGift4ThisTurn("default", 1);
        Startup::Step(15);
    }
};

class ViewsTest : public GameTest {
  protected:
    void SetUp() override {
        GameTest::SetUp();
        StandIns::AdPlugin().views = &lateAds;
        MutilLanguage::Instance().setLang("en");
        Wait(0.1);
        ui = UICtrl::Instance.Get();
    }

    PopupUI& Open(PopupState state) {
        auto popup = ui->ShowPopup(state);
        EXPECT_TRUE(popup);
        Wait(0.6);
        return *popup;
    }
    static Object& Part(const PopupUI& popup, const char* name) { return *popup.object->FindBelow(name); }
    static std::string Text(const PopupUI& popup, const char* name) { return Part(popup, name).Get<Label>()->text; }
    /// By finger, and again as fast as fingers are.
    static void TapTwice(const PopupUI& popup, const char* name) {
        const Vector2 place = Camera::Main()->ToScreen(Part(popup, name).Position());
        for (int i = 0; i < 2; ++i) {
            input.Press(0, place);
            Wait(0.04);
            input.Release(0, place);
            Wait(0.04);
        }
    }

    LateAds lateAds;
    RecordedEvents log{"engine_analytics"};
    UICtrl* ui = nullptr;
};
