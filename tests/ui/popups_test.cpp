// Popups that sell, give and set things, opened from the data that the game uses and tapped as a player would.
#include "core/audio/audio_ctrl.h"
#include "core/level/staged_level.h"
#include "core/player/open_day.h"
#include "engine/widgets/image.h"
#include "sdk/analytics/log_event_manager.h"
#include "sdk/foundation/game_res.h"
#include "tests/support/views_test.h"
#include "ui/gameplay/level_help.h"
#include "ui/gameplay/ui_screen_gameplay.h"
#include "ui/menu/unlock_popups.h"

namespace {

/// Leaves it open how it shows them.
class HelpInTheScene : public StagedLevel {
  public:
    // The mode decides where help goes: with this one neither hints nor answers leave a popup
    // open, as the test with this class checks.
    GameModeState Mode() const override { return GameModeState::FindObject; }
};
COMPONENT(HelpInTheScene, StagedLevel)

class ThirdStepIsDue : public StagedLevel {
  public:
    // Makes a later step the due one. Needs a level with at least three hints.
    Hint* GetHint() override { return GetHints()[2]; }
};
COMPONENT(ThirdStepIsDue, StagedLevel)

class PopupsTest : public ViewsTest {
  protected:
    /// A running level whose hints are these.
    Level& Play(const std::vector<std::string>& hints, const std::string& kind = "DragDrop::LevelDragDrop") {
        // One Thing is written per hint, so {"wash", "dig"} gives two children with one hint each,
        // in that order. The kind must be registered as a component.
        std::string yaml = "object: Level\ncomponents: [" + kind + ": {levelLength: 9}]\nchildren:\n";
        for (auto& hint : hints)
            yaml += "  - {object: Thing, collider: Box, components: [Item::ItemTapBase: {hint: {DemoValue: " + hint +
                    "}}]}\n";
        ui->ShowScreen(ScreenState::GamePlay);
        auto& level = *game->LevelCtrl->object->Adopt(BuildObject(Data::Parse(yaml, "test.yaml"), "")).Get<Level>();
        // Set by hand, as the level is built from text here and not loaded by LevelCtrl; it stands
        // before the level is initialized and begins.
        game->LevelCtrl->currentLevel = &level;
        level.Initialize();
        level.TryToBegin();
        Wait(0.1);
        return level;
    }
    std::string Solution() {
        std::string lines;
        for (auto step : Open(PopupState::Answers).object->GetAllBelow<SolutionStep>(false))
            lines += step->text->text + (step->tick->IsShown() ? ", done; " : "; ");
        return lines;
    }
};

// Help with a level

TEST_F(PopupsTest, HelpIsSoldForCoinsOnce) {
    struct Case {
        PopupState offer, help;
        int coins, left;
    };
    // Coins and what is left show the price: 100 for a hint, 200 for the answers. Where both
    // numbers are equal, the player is too poor: the button is grey, the offer stays and no help
    // opens.
    for (auto [offer, help, coins, left] : {Case{PopupState::GetHint, PopupState::Hint, 90, 90},
                                            {PopupState::GetHint, PopupState::Hint, 500, 400},
                                            {PopupState::GetAnswers, PopupState::Answers, 190, 190},
                                            {PopupState::GetAnswers, PopupState::Answers, 500, 300}}) {
        auto& level = Play({"look"});
        settings.SetInt("game_res_gold", coins);
        Ref<PopupUI> popup = &Open(offer);
        EXPECT_TRUE(level.IsPaused);
        EXPECT_EQ(Part(*popup, "Buy").Get<Image>()->art, Art::Find(coins == left ? "button-grey" : "button-orange"));
        // Two taps must cost one price: 500 becomes 400 for a hint, not 300.
        TapTwice(*popup, "Buy");
        EXPECT_EQ(GameRes::getRes(RES_type::GOLD, 0), left);
        EXPECT_EQ(ui->IsOpen(help), left < coins);
        EXPECT_EQ(ui->IsOpen(offer), left == coins);
        EXPECT_TRUE(level.IsPaused);
        ui->GetPopup<PopupUI>()->Hide();
        // Help once told is free in this level, so the memory of it is wiped, or the next row
        // would pay nothing.
        settings.Delete("user_told_help");
        game->LevelCtrl->UnloadLevel();
        Wait(0.1);
    }
}

TEST_F(PopupsTest, AKnownHintCostsNoSecondAd) {
    Play({"look"});
    auto& offer = Open(PopupState::GetHint);
    AdsHelper::Instance->clearCurrAds("gift_default");
    StandIns::AdPlugin().fill = AdPluginControls::Fill::None;
    TapTwice(offer, "Watch");
    EXPECT_TRUE(ui->IsOpen(PopupState::GetHint)) << "no ad, no harm";

    StandIns::AdPlugin().fill = AdPluginControls::Fill::All;
    Wait(3);
    AdsHelper::Instance->loadGift4ThisTurn("default", 1);
    Wait(0.1);
    TapTwice(offer, "Watch");
    EXPECT_EQ(lateAds.Asked(), 1);
    // The ad has been asked for, so closing is refused until Pay brings the reward; otherwise what
    // was earned would be lost.
    TapTwice(offer, "Close");
    EXPECT_TRUE(ui->IsOpen(PopupState::GetHint)) << "the reward is on its way";
    lateAds.Pay();
    ASSERT_TRUE(ui->IsOpen(PopupState::Hint));
    EXPECT_EQ(log.Count("sink_reward_use_hint"), 1) << "sold";
    EXPECT_EQ(log.Count("use_hint"), 1) << "shown";
    ui->GetPopup<PopupUI>()->Hide();

    // Asked stays at one: the hint is known by now, and the same button opens it without an ad.
    TapTwice(Open(PopupState::GetHint), "Watch");
    EXPECT_TRUE(ui->IsOpen(PopupState::Hint));
    EXPECT_EQ(lateAds.Asked(), 1);
}

TEST_F(PopupsTest, AnAdMayAlsoBuyTheOtherHelp) {
    for (auto [offer, call, help] : {std::tuple{PopupState::GetAnswers, "TryToShowHintByAd", PopupState::Hint},
                                     {PopupState::GetHint, "TryToShowAnswersByAd", PopupState::Answers}}) {
        Play({"look"});
        settings.Delete("user_told_help");
        CallOperation(*Open(offer).object, call);
        lateAds.Pay();
        EXPECT_TRUE(ui->IsOpen(help)) << call;
        ui->GetPopup<PopupUI>()->Hide();
        game->LevelCtrl->UnloadLevel();
        Wait(0.1);
    }
}

TEST_F(PopupsTest, OtherModesShowHelpInTheScene) {
    auto& level = Play({"look"}, "HelpInTheScene");
    settings.SetInt("game_res_gold", 1000);
    TapTwice(Open(PopupState::GetAnswers), "Buy");
    EXPECT_TRUE(game->isShowAnswer);
    TapTwice(Open(PopupState::GetHint), "Buy");
    EXPECT_TRUE(game->isShowTut);
    EXPECT_FALSE(ui->GetPopup<PopupUI>());
    EXPECT_FALSE(level.IsPaused);
}

TEST_F(PopupsTest, AnswersCountWhatIsDone) {
    auto& level = Play({"wash", "dig", "dig", "dig", "rest"});
    auto hints = level.GetHints();
    // These are wash, the first dig and the last dig. Equal steps in a row share one line, so two
    // of three digs done reads "2/3" and the line is not ticked.
    for (size_t done : {0, 1, 3}) hints[done]->IsPassed = true;
    EXPECT_EQ(Solution(), "1. wash, done; 2. dig (2/3); 3. rest; ");
}

// GetHint names plant, the third step, as due. It moves ahead of dig, which is still open, but
// stays behind the finished wash, and the numbers follow the new order.
TEST_F(PopupsTest, WhatCanBeDoneNowIsTheFirstOpenAnswer) {
    Play({"wash", "dig", "plant", "rest"}, "ThirdStepIsDue").GetHints()[0]->IsPassed = true;
    EXPECT_EQ(Solution(), "1. wash, done; 2. plant; 3. dig; 4. rest; ");
}

TEST_F(PopupsTest, ASolutionThatWasOpenedStaysFreeWithItsHintsWhenItsLevelIsReplayed) {
    // Opening the answers in the first round is what frees the second; the stored memory is left
    // alone between them, unlike in the tests that sell help.
    for (bool isKnown : {false, true}) {
        Play({"look"});
        EXPECT_EQ(game->LevelCtrl->HasShowedAnswers(), isKnown);
        EXPECT_EQ(game->IsHelpFree(), isKnown);
        Wait(0.3);
        for (const char* button : {"Hints", "Answers"})
            EXPECT_EQ(ui->GetActiveScreen()->object->FindBelow(button)->Find("Badge")->IsShown(), !isKnown) << button;
        Open(PopupState::Answers).Hide();
        game->LevelCtrl->UnloadLevel();
        Wait(0.1);
    }
}

TEST_F(PopupsTest, ALastStepThatWasOnItsWayStillWins) {
    auto& level = Play({"look"});
    Open(PopupState::Revive);
    dynamic_cast<StagedLevel&>(level).Win();
    EXPECT_FALSE(ui->GetPopup<PopupUI>()) << "nobody can give up what is won, or take the offer along";
    EXPECT_EQ(level.Result(), LevelResult::Win);
}

TEST_F(PopupsTest, ACardThatOpensByItselfTakesNoTapThatWasMeantForTheScene) {
    auto& level = Play({"look"});
    input.Press(0, {200, 300});
    Wait(0.1);
    auto popup = ui->ShowPopup(PopupState::Revive);
    Wait(1);
    // The finger was down before the card came, and a tap is refused for a moment after it lifts
    // as well. The same button works once another 0.3 seconds have passed.
    input.Release(0, {200, 300});
    Wait(0.2);
    TapTwice(*popup, "Decline");
    EXPECT_EQ(level.Result(), LevelResult::None);
    Wait(0.3);
    TapTwice(*popup, "Decline");
    EXPECT_EQ(level.Result(), LevelResult::Lose);
}

TEST_F(PopupsTest, AThumbThatRestsOnTheSceneLeavesTheCardToOtherFingers) {
    auto& level = Play({"look"});
    // Not released in this test: even after three seconds under the card, a resting finger must
    // not hold back finger 1.
    input.Press(0, {200, 300});
    Wait(0.1);
    auto popup = ui->ShowPopup(PopupState::Revive);
    Wait(3);
    const Vector2 place = Camera::Main()->ToScreen(Part(*popup, "Decline").Position());
    input.Press(1, place);
    Wait(0.04);
    input.Release(1, place);
    Wait(0.04);
    EXPECT_EQ(level.Result(), LevelResult::Lose);
}

// Settings

TEST_F(PopupsTest, SwitchesAreStored) {
    auto& popup = Open(PopupState::Setting);
    for (auto [row, key] : {std::pair{"Music", "music_setting"}, {"Sound", "sound_setting"}})
        for (int stored : {0, 1}) {
            Part(popup, row).Get<Button>()->Click();
            // The default of -1 keeps a setting that was not stored from passing as 0.
            EXPECT_EQ(settings.GetInt(key, -1), stored);
            EXPECT_EQ(Part(popup, row).Find("On")->IsShown(), stored == 1);
        }
}

TEST_F(PopupsTest, ALanguageIsChosenForTheWholeGame) {
    Play({"look"}).ShowToastMessageById("free", 3);
    auto& hud = dynamic_cast<UIScreenGameplay&>(*GameplayScreen::Current());
    hud.ShowToast("got_it", 3);  // by somebody else than the level
    auto& pause = Open(PopupState::Pause);
    Part(pause, "Language").Get<Button>()->Click();
    auto list = ui->GetPopup<PopupUI>();
    auto choose = [&](const std::string& name) {
        for (auto& button : Part(*list, "Languages").Children())
            if (button->IsShown() && button->Find("Name")->Get<Label>()->text == name) button->Get<Button>()->Click();
    };
    choose("English");
    EXPECT_TRUE(list->isShowing) << "that is it already";
    choose("Deutsch");
    EXPECT_FALSE(list->isShowing);
    EXPECT_EQ(Text(pause, "Value"), "Deutsch");
    EXPECT_EQ(Part(pause, "Music").Find("Name")->Get<Label>()->text, "Musik");
    // Looked up after the switch, so the toast that was already up must have changed to German as
    // well.
    EXPECT_EQ(hud.beginText->text, MutilLanguage::getStringWithKey("got_it"));
    EXPECT_EQ(settings.GetInt("user_selected_supported_language"), int(SupportedLanguage::German));
}

TEST_F(PopupsTest, APauseLeavesTheToastThatIsUp) {
    auto& level = Play({"look"});
    level.ShowToastMessageById("free", 3);
    int toasts = 0;
    // Listens from here on, so the toast above is not counted, but one sent again by the pause
    // would be.
    level.ShowToast.Add(ui, [&](const std::string&, float) { ++toasts; });
    Open(PopupState::Pause);
    EXPECT_EQ(toasts, 0);
}

TEST_F(PopupsTest, APausedLevelGoesOnOrHome) {
    auto& level = Play({"look"});
    TapTwice(Open(PopupState::Pause), "Continue");
    EXPECT_FALSE(level.IsPaused);
    TapTwice(Open(PopupState::Pause), "Home");
    EXPECT_EQ(log.Count("backmenu_ingame"), 1);
    EXPECT_FALSE(game->LevelCtrl->currentLevel);
    EXPECT_EQ(lateAds.Asked(), 0);
}

// Gifts

TEST_F(PopupsTest, WatchedAdsAreExchangedOnce) {
    struct Case {
        int watched;
        float bar;
        int hints, left;
    };
    // Two ads fill half the bar and are too few to claim. Five fill it and bring one hint for two
    // taps, 3 to 4, and the streak goes back to 0, with no surplus kept.
    for (auto [watched, bar, hints, left] : {Case{2, 0.5f, 3, 2}, {5, 1, 4, 0}}) {
        UserData::SetHintPoints(3);
        UserData::WatchedAdVideosStreak = watched;
        // A Ref turns empty when the popup is gone, which is how the end of the row tells whether
        // it closed by itself.
        Ref<PopupUI> popup = &Open(PopupState::RewardExchange);
        EXPECT_EQ(Part(*popup, "Fill").Get<Image>()->amount, bar);
        TapTwice(*popup, "Claim");
        EXPECT_EQ(UserData::HintPoints(), hints);
        EXPECT_EQ(UserData::WatchedAdVideosStreak, left);
        Wait(2);
        EXPECT_EQ(bool(popup), left > 0) << "it closes by itself after a gift";
        if (popup) popup->Hide();
        Wait(0.1);
    }
}

TEST_F(PopupsTest, OneLevelIsUnlockedForAnAd) {
    scene.Root().AddChild("Log").Add<LogInGame::LogEventManager>();
    // A decoy: level 58 must not get into the log of an unlocking that concerns the level with
    // Index 5.
    game->LevelCtrl->level = game->LevelCtrl->levelId = 58;  // the one played last
    DataOfLevel level;
    level.Id = 77;
    level.Index = 5;
    auto& popup = Open(PopupState::UnlockLevel);
    dynamic_cast<UIPopupUnlockLevel&>(popup).SetData(level);
    TapTwice(popup, "Unlock");
    TapTwice(popup, "Close");
    EXPECT_EQ(lateAds.Asked(), 1);
    EXPECT_FALSE(UserData::IsUnlockedLevel(77, GameModeState::Normal));
    lateAds.Pay();
    EXPECT_TRUE(UserData::IsUnlockedLevel(77, GameModeState::Normal));
    EXPECT_FALSE(ui->IsOpen(PopupState::UnlockLevel));
    std::string logged;
    for (int line = 0; line < 3; ++line) logged += settings.GetText("logs_cache_" + std::to_string(line)) + "\n";
    // The comma belongs to the search, so 50 or 58 would not match; Id 77 would not either, as the
    // log takes the Index.
    EXPECT_NE(logged.find(R"("current_level":5,)"), std::string::npos) << logged;
}

TEST_F(PopupsTest, AllLevelsAreOpenForADay) {
    PlayerPrefsUtil::cf_number_of_ads_to_unlock_all_level = 3;
    Ref<PopupUI> popup = &Open(PopupState::UnlockAllLevel);
    for (int watched : {1, 2, 3}) {
        TapTwice(*popup, "Watch");
        lateAds.Pay();
        Wait(0.1);
        EXPECT_EQ(lateAds.Asked(), watched);
        EXPECT_EQ(PlayerPrefsUtil::unlock_all_level, watched == 3);
    }
    EXPECT_FALSE(Part(*popup, "Watch").IsShown());
    EXPECT_TRUE(Part(*popup, "Play").IsShown());

    struct Case {
        double hoursLater;
        const char* text;
    };
    // The hours add up: 1, then 23.5, then 24.5 since the opening. That leaves 23 hours, half an
    // hour and nothing, less the moments that passed. After the end the ads are to be watched
    // anew.
    for (auto [hours, text] : {Case{1, "Time left: 22:59:59"}, {22.5, "Time left: 00:29:59"}, {1, "Ads to go: 3"}}) {
        popup->Hide();
        Wait(0.1);
        device.Step(hours * 3600);
        popup = &Open(PopupState::UnlockAllLevel);
        // Fourteen characters reach as far as the hours and the colon after them, "Time left:
        // 22:", because minutes and seconds depend on the small waits in between.
        EXPECT_EQ(Text(*popup, "Description").substr(0, 14), std::string(text).substr(0, 14)) << text;
    }
    EXPECT_FALSE(PlayerPrefsUtil::unlock_all_level);
    popup->Hide();

    // Four are counted where three are enough now, and still one ad is to go rather than none or
    // fewer.
    settings.SetInt("ads_count_unlock_all_level", 4);
    EXPECT_EQ(Text(Open(PopupState::UnlockAllLevel), "Description"), "Ads to go: 1") << "it cost more until now";
    ui->CloseAllPopups();

    OpenDay::Begin();
    device.Step(23 * 3600);
    EXPECT_GT(OpenDay::SecondsLeft(), 0);
    const int64_t rightTime = device.UnixMilliseconds();
    // In milliseconds, 1000 times 48 hours is 2000 days back. The int64_t comes first, since the
    // product does not fit in 32 bits.
    device.SetWallClock(rightTime - int64_t(1000) * 48 * 3600'000);
    EXPECT_GT(OpenDay::SecondsLeft(), 0);
    device.SetWallClock(rightTime);
    EXPECT_NEAR(OpenDay::SecondsLeft(), 3600, 2) << "a wrong clock in between changes nothing";
    device.SetWallClock(device.UnixMilliseconds() - int64_t(1000) * 24 * 3600'000);
    EXPECT_GT(OpenDay::SecondsLeft(), 0);
    // Passing time alone ends the day, though the wall clock still stands about 1000 days behind
    // the start.
    device.Step(24 * 3600);
    EXPECT_EQ(OpenDay::SecondsLeft(), 0) << "also with the popup closed, and the clock set back";
    PlayerPrefsUtil::unlock_all_level = true;
    settings.SetText("last_time_unlock_all_level", "yesterday");
    EXPECT_EQ(OpenDay::SecondsLeft(), 0) << "an unreadable date is long ago";
}

}  // namespace
