// The SDK's own popups and screens.
#include <gtest/gtest.h>

#include "sdk/foundation/popup_manager.h"
#include "sdk/foundation/screen_manager.h"
#include "tests/support/world.h"

using namespace GamePlugins;

namespace {
// The classes are empty because the tests need only distinct types to ask for; what sets them
// apart is the fields the yaml below gives them.
struct News : BasePopup {};
struct Offer : BasePopup {};
struct Note : BasePopup {};
struct Lobby : BaseScreen {};
struct Shop : BaseScreen {};
COMPONENT(News, BasePopup)
COMPONENT(Offer, BasePopup)
COMPONENT(Note, BasePopup)
COMPONENT(Lobby, BaseScreen)
COMPONENT(Shop, BaseScreen)

const char* const popups = R"(
object: Manager
canvas: 40
components:
  - GamePlugins::PopupManager: {canvas: self, parent: Popups, transparent: Popups/Dark, fade: Fade, prefabs: [News, Offer, Note]}
children:
  - {object: Popups, children: [{object: Dark, hidden: true}]}
  - {object: Fade, hidden: true, image: {color: black}}
  - object: News
    hidden: true
    components: [News: {isCache: true}, ClipPlayer: {clips: {show: {time: 0.2, 0: {angle: 0}}, hide: {time: 0.5, 0: {angle: 0}}}}]
  - {object: Offer, hidden: true, components: [Offer: {backBtn: Back}], children: [{object: Back, button: {}}]}
  - {object: Note, hidden: true, components: [Note: {usingDefaultTransparent: false}]}
)";
// Two Shops and a Lobby already lie under Screens, and the prefab is a third Shop outside it. The
// prefab sets isCache, First does not, and the prefab's clips last 0.4 and 0.5 seconds; the waits
// in the tests are chosen around these numbers.
const char* const screens = R"(
object: Manager
canvas: 30
components: [GamePlugins::ScreenManager: {canvas: self, parent: Screens, prefabs: [Shop]}]
children:
  - object: Screens
    children:
      - {object: Old, hidden: true, components: [Shop]}
      - {object: First, components: [Lobby], children: [{object: Deep}]}
      - {object: Banner}
      - {object: Second, components: [Shop]}
  - object: Shop
    hidden: true
    components: [Shop: {isCache: true}, ClipPlayer: {clips: {show: {time: 0.4, 0: {angle: 0}}, hide: {time: 0.5, 0: {angle: 0}}}}]
)";

class SdkViewsTest : public testing::Test {
  protected:
    void TearDown() override { ResetWorld(); }
    static Object& Build(const char* yaml) {
        return scene.Root().Adopt(BuildObject(Data::Parse(yaml, "test.yaml"), ""));
    }
    // Runs whole frames of 0.05 seconds. The added 0.5 rounds to the nearest count, so a product
    // that falls just under a whole number does not lose a frame: 0.55 seconds gives 11 frames,
    // 0.1 gives 2.
    static void Wait(double seconds) {
        for (int frame = 0; frame < int(seconds * 20 + 0.5); ++frame) scene.Frame(0.05);
    }
};

TEST_F(SdkViewsTest, PopupsWaitUntilOthersHaveLeft) {
    struct Case {
        const char* what;
        bool overlay;
        bool isStill;
        float waits;
        bool staysOpen;
    };
    // Only the second case has to wait, because News must play out its hide clip of 0.5 seconds
    // before Offer shows. With overlay News stays open, and with time held Offer is active at once
    // and News is gone a frame later.
    for (auto [what, overlay, isStill, waits, staysOpen] :
         {Case{"above the other", true, false, 0, true},
          {"in its place", false, false, 0.5f, false},
          {"in its place while the time stands still", false, true, 0, false}}) {
        SCOPED_TRACE(what);
        Build(popups);
        auto news = PopupManager::ShowPopup<News>();
        Wait(0.1);
        std::optional<TimeHold> hold;
        if (isStill) hold.emplace("the test");
        auto offer = PopupManager::ShowPopup<Offer>({}, {}, overlay);
        EXPECT_EQ(offer->object->IsActive(), waits == 0);
        EXPECT_EQ(PopupManager::GetCurrentPopup(), offer);
        Wait(waits + 0.05);
        EXPECT_TRUE(offer->object->IsActive());
        EXPECT_EQ(news->object->IsActive(), staysOpen);
        EXPECT_EQ(PopupManager::HasPopup<News>(), staysOpen);
        // Each case needs a world of its own, so this runs inside the loop; the fixture calls it
        // once more after the last case.
        TearDown();
    }
}

TEST_F(SdkViewsTest, TheSamePopupOpensOnce) {
    Build(popups);
    int gone = 0;
    auto news = PopupManager::ShowPopup<News>({}, [&] { ++gone; });
    auto offer = PopupManager::ShowPopup<Offer>();
    EXPECT_EQ(PopupManager::ShowPopup<News>({}, [&] { ++gone; }), news);
    EXPECT_EQ(PopupManager::GetCurrentPopup(), news);
    EXPECT_EQ(PopupManager::ShowPopup<News>({}, [&] { ++gone; }, false), news) << "it does not hide itself";
    EXPECT_TRUE(news->object->IsActive());
    EXPECT_FALSE(offer->isShowed);
    // Three callbacks were handed in for one popup and it is hidden twice, yet the count has to
    // end at 1.
    news->Hide();
    news->Hide();
    Wait(1);
    EXPECT_EQ(gone, 1);
    EXPECT_FALSE(PopupManager::HasPopup());
    EXPECT_EQ(PopupManager::ShowPopup<News>(), news) << "it was kept";
}

TEST_F(SdkViewsTest, TheDarkLiesBehindTheTopmostThatWantsIt) {
    auto& manager = Build(popups);
    auto dark = manager.Find("Popups/Dark");
    auto offer = PopupManager::ShowPopup<Offer>();
    auto news = PopupManager::ShowPopup<News>();
    auto note = PopupManager::ShowPopup<Note>();
    // Note sets usingDefaultTransparent to false, so the dark goes directly behind News, the next
    // popup below, and stays there when Note closes.
    EXPECT_EQ(dark->SiblingIndex() + 1, news->object->SiblingIndex());
    PopupManager::SequenceHidePopup();
    EXPECT_FALSE(note->isShowed);
    EXPECT_EQ(dark->SiblingIndex() + 1, news->object->SiblingIndex());
    news->Hide();
    Wait(0.6);
    EXPECT_EQ(dark->SiblingIndex() + 1, offer->object->SiblingIndex());
    EXPECT_FALSE(PopupManager::SequenceHidePopup());
    EXPECT_FALSE(dark->IsShown());
}

TEST_F(SdkViewsTest, APopupComesToTheTopAgainAndBlackCoversAChange) {
    auto& manager = Build(popups);
    int finished = 0;
    auto news = PopupManager::ShowPopup<News>([&] { ++finished; }), covered = news;
    auto offer = PopupManager::ShowPopup<Offer>();
    covered->Reshow();
    EXPECT_EQ(PopupManager::GetCurrentPopup(), news);
    EXPECT_GT(news->object->SiblingIndex(), offer->object->SiblingIndex());
    // No frame has run yet, so this first count does not come from a clip that played to its end.
    // The second one does, once the 0.2 seconds have passed.
    EXPECT_EQ(finished, 1);
    Wait(0.25);
    EXPECT_EQ(finished, 2) << "its show clip again";
    offer->backBtn->Click();
    EXPECT_FALSE(offer->isShowed);
    news->ChangeSortOrder(0);
    EXPECT_EQ(news->object->SiblingIndex(), 0u);

    bool isBlack = false;
    Object& fade = *manager.Find("Fade");
    // The callback has to run while the black picture covers the view. It writes to a local by
    // reference, so the wait below must outlast the fade.
    PopupManager::Instance()->OnFade([&] { isBlack = fade.IsShown() && fade.Get<Image>()->Alpha() > 0.9f; });
    Wait(1);
    EXPECT_TRUE(isBlack);
    EXPECT_FALSE(fade.IsShown());
}

TEST_F(SdkViewsTest, WhatLiesAboveTheOnlyScreenStays) {
    std::string alone = screens;
    alone.replace(alone.find("Second,"), 7, "Second, hidden: true,");
    EXPECT_TRUE(Build(alone.c_str()).Find("Screens")->Find("Banner")->IsShown());
}

TEST_F(SdkViewsTest, OneScreenIsOnShow) {
    auto& all = *Build(screens).Find("Screens");
    // Banner is no screen, but it lies between First and Second and is hidden here, unlike in the
    // test above where First is the only screen on show.
    for (auto [name, isShown] : {std::pair{"Old", false}, {"First", true}, {"Banner", false}, {"Second", false}})
        EXPECT_EQ(all.Find(name)->IsShown(), isShown) << name;
    auto& manager = *ScreenManager::Instance();
    Wait(0.1);
    EXPECT_EQ(manager.currentScreen->object->name, "First");

    int finished = 0;
    auto shop = ScreenManager::ShowScreen<Shop>([&] { ++finished; });
    EXPECT_EQ(manager.currentScreen.Get(), shop);
    Wait(0.45);
    // The callback comes later than the clip's 0.4 seconds alone would put it: not within the
    // first 9 frames, but by the 11th.
    EXPECT_EQ(finished, 0);
    Wait(0.1);
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(all.Find("First"), nullptr) << "it was not to be kept";

    shop->GotoForeground();
    Wait(0.55);
    EXPECT_EQ(finished, 2) << "its show clip again";

    shop->Hide();
    auto old = manager.CheckExistScreen<Shop>();
    // The hide clip of shop still has 0.5 seconds to run when the other Shop is shown, so its end
    // arrives after the current screen has changed and must not clear it.
    old->Show();
    Wait(0.6);
    EXPECT_EQ(manager.currentScreen.Get(), old) << "who leaves late takes nothing from the next one";
    EXPECT_FALSE(shop->object->IsActive());
    manager.Release();
    Wait(0.1);
    EXPECT_EQ(all.Find("Shop"), nullptr);
}

}  // namespace
