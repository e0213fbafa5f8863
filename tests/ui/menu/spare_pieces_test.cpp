// Pieces for menus of another shape, which no view of today's wires: cards, rows, looks, and questions about tracking.
#include "core/player/user_data.h"
#include "engine/base/log.h"
#include "tests/support/views_test.h"
#include "ui/common/ui_popup_loading.h"
#include "ui/menu/level_holders.h"
#include "ui/menu/swipe_detector.h"
#include "ui/menu/ui_screen_main_menu_book.h"
#include "ui/menu/ui_skin.h"
#include "ui/settings/tracking_consent.h"

namespace {

// The pieces are built from YAML inside the tests: a field names the child that it gets, and self
// is the object itself. What a piece does is mostly read off by which children it shows.
class SparePiecesTest : public ViewsTest {
  protected:
    Object& Build(const std::string& yaml) {
        return game->UIController->screenConten->Adopt(BuildObject(Data::Parse(yaml, "test.yaml"), ""));
    }
    /// The children of these names that are shown.
    static std::string Seen(const Object& parent, std::initializer_list<const char*> names) {
        // Names come back in the order asked for, not in that of the children, and each one has to
        // name a child of the parent.
        std::string seen;
        for (auto name : names)
            if (parent.Find(name)->IsShown()) seen += std::string(seen.empty() ? "" : " ") + name;
        return seen;
    }
};

TEST_F(SparePiecesTest, AHouseIsLockedOpenOrDone) {
    auto& view = Build(R"(
object: House
button: {}
components:
  - UiPreviewLevelFantasy: {button: self, groundUnlock: Grass, groundLock: Rock, stairLeft: Left, stairRight: Right, homeStart: Empty, homeComplete: Full, levelTxt: Number}
children:
  - {object: Grass, image: card-frame}
  - {object: Rock, image: card-frame}
  - {object: Left, image: card-frame}
  - {object: Right, image: card-frame}
  - {object: Empty, image: {art: }}
  - {object: Full, image: {art: }}
  - {object: Number, label: ""}
)");
    auto& house = *view.Get<UiPreviewLevelFantasy>();
    const DataOfLevel level{.Id = 901, .Index = 1, .gameModeState = GameModeState::Fantasy, .folder = "Level/Level901"};
    game->DataController->dataIcon = {{901, "cup", "hat"}};
    // Initialize and UpdateLogic run anew at each look, so progress stored in between is taken in.
    // The house is locked without an entry, open with an entry of zero stars, and done with three.
    const auto seen = [&] {
        house.Initialize(level, *game->DataController->thumbnailInfoById(901));
        house.UpdateLogic();
        return Seen(view, {"Grass", "Rock", "Left", "Right", "Empty", "Full"});
    };
    EXPECT_EQ(seen(), "Rock Right");
    house.PlayGame();
    EXPECT_FALSE(IsOpen(PopupState::Loading));
    UserData::UpdateLevelProgress(901, 0, GameModeState::Fantasy);
    EXPECT_EQ(seen(), "Grass Right Empty");
    EXPECT_EQ(view.Find("Empty")->Get<Image>()->art, Art::Find("cup"));
    UserData::UpdateLevelProgress(901, 3, GameModeState::Fantasy);
    EXPECT_EQ(seen(), "Grass Right Full");
    EXPECT_EQ(view.Find("Full")->Get<Image>()->art, Art::Find("hat"));
    // Goes through the Button this time, which the YAML put on the house itself; the locked try
    // above called PlayGame directly.
    view.Get<Button>()->Click();
    EXPECT_TRUE(IsOpen(PopupState::Loading));
}

TEST_F(SparePiecesTest, RowsHoldOneCardOrTwo) {
    auto& view = Build(R"(
object: Rows
children:
  - object: Two
    hidden: true
    components: [UITwoLevelsHolder: {left: Two/Left, right: Two/Right}]
    children:
      - {object: Left, button: {}, components: [UILevelPreview: {btn: self}]}
      - {object: Right, button: {}, components: [UILevelPreview: {btn: self}]}
  - object: One
    components: [UIOneLevelHolder: Floor]
    children:
      - object: Floor
        button: {}
        components: [UILevelPreviewIOS: {btn: self, numberFloorImage: Floor/Sign, floorImage: Floor/Wall, elevator: Floor/Lift, rootCharacterHolders: [Floor/Wall]}]
        children: [{object: Sign, image: card-frame}, {object: Wall, image: card-frame}, {object: Lift}]
  - {object: Guest, hidden: true, at: [3, 3]}
)");
    DataOfLevel level{.Id = 1, .Index = 1};
    auto& two = *view.Find("Two")->Get<UITwoLevelsHolder>();
    two.Initialize();
    // Without a level the row stays hidden, so Activate has to be called again once the right side
    // has one.
    two.Activate();
    EXPECT_FALSE(two.object->IsShown()) << "there is nothing to show";
    two.SetRight(&level);
    two.Activate();
    two.Show();
    EXPECT_EQ(Seen(*two.object, {"Left", "Right"}), "Right");
    two.Hide();
    EXPECT_EQ(Seen(*two.object, {"Left", "Right"}), "");

    auto& one = *view.Find("One")->Get<UIOneLevelHolder>();
    one.Initialize();
    one.SetLevel(&level);
    one.Reload();
    // This cast is to a reference, so a center of another type throws bad_cast instead of giving
    // null.
    auto& floor = dynamic_cast<UILevelPreviewIOS&>(*one.center);
    EXPECT_EQ(Seen(*floor.object, {"Wall", "Lift"}), "Wall");
    floor.SetFloorSprite(Art::Find("cup"));
    floor.SetNumberFloorSprite(Art::Find("hat"));
    EXPECT_EQ(floor.object->Find("Wall")->Get<Image>()->art, Art::Find("cup"));
    EXPECT_EQ(floor.object->Find("Sign")->Get<Image>()->art, Art::Find("hat"));
    auto& guest = *view.Find("Guest");
    // The YAML lists one holder, the Wall, so 0 is the only place. A number beyond it leaves the
    // guest hidden; place 0 moves the guest under the Wall and shows it, although it was built
    // hidden.
    floor.SetCharacter(guest, 1);
    EXPECT_FALSE(guest.IsShown()) << "there is no such place";
    floor.SetCharacter(guest, 0);
    EXPECT_EQ(guest.Parent(), floor.object->Find("Wall"));
    EXPECT_TRUE(guest.IsShown());
}

TEST_F(SparePiecesTest, ALookIsEarnedByWatchingAds) {
    auto& view = Build(R"(
object: Look
components:
  - UISkin: {skinImage: Picture, tick: Tick, btn: Choose, selectBtnImg: Select, selectTxt: SelectText, adBtnImg: Watch, adTxt: Count, characterName: Name}
children:
  - {object: Picture, image: {art: }}
  - {object: Tick}
  - {object: Choose, button: {}}
  - {object: Select}
  - {object: SelectText}
  - {object: Watch}
  - {object: Count, label: ""}
  - {object: Name, label: ""}
)");
    auto& look = *view.Get<UISkin>();
    // Requirement is the number of ads. The callback redraws the look, and the loop below reads
    // the new count without a Reload of its own.
    look.Initialize({.Id = 2, .Name = "Pirate", .Icon = Art::Find("hat"), .Requirement = 2}, [&] { look.Reload(); });
    look.Reload();
    // Each round taps once and is paid once. After 0/2 and 1/2 the second payment meets the
    // requirement, and the look is both earned and selected.
    for (const char* count : {"0/2", "1/2"}) {
        EXPECT_EQ(Seen(view, {"Tick", "Choose", "Select", "Watch"}), "Choose Watch");
        EXPECT_EQ(view.Find("Count")->Get<Label>()->text, count);
        look.OnButtonClick();
        lateAds.Pay();
    }
    EXPECT_EQ(Seen(view, {"Tick", "Choose"}), "Tick");
    EXPECT_EQ(UserData::SelectedSkin, 2);
    // Takes the selection away, so the next tap shows that an earned look is selected again
    // without a payment.
    UserData::SelectedSkin = 0;
    look.OnButtonClick();
    EXPECT_EQ(UserData::SelectedSkin, 2) << "an earned one costs nothing";
}

TEST_F(SparePiecesTest, ALoadingScreenCanShowTheLevel) {
    auto& view = Build(R"(
object: Loading
components: [UIPopupLoading: {levelSquareImg: Card}, ClipPlayer: {clips: {open: {time: 0.4}}}]
children:
  - {object: Card, image: card-frame}
)");
    auto& loading = *view.Get<UIPopupLoading>();
    loading.Initialize(*game->UIController);
    EXPECT_FLOAT_EQ(loading.GetAnimationClipDuration("open"), 0.4f);
    // A clip that the player does not have lasts zero seconds instead of raising an error.
    EXPECT_EQ(loading.GetAnimationClipDuration("close"), 0);
    loading.SetLevelSquareImg(Art::Find("cup"));
    EXPECT_EQ(view.Find("Card")->Get<Image>()->art, Art::Find("cup"));
}

TEST_F(SparePiecesTest, AMarkStandsUntilTheHintIsTold) {
    ASSERT_TRUE(Startup::EnterLevel("Level/Level904"));
    auto& mark = Build("{object: Mark, hidden: true, components: [ActiveObjHint]}");
    // NoteTold at the end of the first round is what makes the second differ: Show is still found
    // and called, but the mark no longer stands.
    for (bool isNew : {true, false}) {
        EXPECT_TRUE(CallOperation(mark, "Show"));
        EXPECT_EQ(mark.IsShown(), isNew);
        game->NoteTold();
    }
}

TEST_F(SparePiecesTest, SwipesAreToldFromOtherGestures) {
    // Static, because the listener captures nothing and can reach it that way; cleared, because it
    // would keep its text if the test ran twice in one process.
    static std::string swipes;
    swipes.clear();
    auto& view = Build("{object: Area, box: {size: [600, 600]}, components: [SwipeDetector: {swipeArea: self}]}");
    view.Get<SwipeDetector>()->Init(dynamic_cast<UIScreenMainMenuBook&>(*ui->ShowScreen(ScreenState::MainMenuBook)));
    ListenToLog([](LogLevel, std::string_view text) {
        if (text.starts_with("swiped ")) swipes += std::string(text.substr(7)) + " ";
    });
    const Vector2 middle = Camera::Main()->ToScreen(view.Position());
    // These are offsets from the middle. The first two are long and nearly level, 90 is too short,
    // and 150 by 200 goes further along the other axis, so two of the four count.
    for (Vector2 way : {Vector2{150, 20}, {-150, 20}, {90, 0}, {150, 200}}) {
        input.Press(0, middle);
        // The waits put press, move and release in separate frames: 0.05 seconds are three at
        // sixty a second.
        Wait(0.05);
        input.Move(0, middle + way);
        Wait(0.05);
        input.Release(0, middle + way);
        Wait(0.05);
    }
    ListenToLog({});
    EXPECT_EQ(swipes, "right left ");
}

TEST_F(SparePiecesTest, AQuestionAboutTrackingIsAskedOnceAndAYesIsThanked) {
    auto& question = *Build("{object: Question, components: [UIPopupRequestIDFA]}").Get<UIPopupRequestIDFA>();
    question.Initialize();
    question.Show();
    question.Continue();
    EXPECT_FALSE(question.object->IsShown());
    EXPECT_EQ(settings.GetInt("RequestIDFA"), 1);

    auto& view = Build(R"(
object: Offer
components: [PopupGiftIDFA: {closeBtn: Close, giftObj: Gift, itemObj: Thanks}]
children: [{object: Close}, {object: Gift}, {object: Thanks}]
)");
    auto& offer = *view.Get<PopupGiftIDFA>();
    // A refusal closes the offer at once; a consent leaves it open with the thanks alone, and
    // these are gone after 1.1 seconds. The refusal comes first, so the same offer must also come
    // back whole when shown again.
    for (bool isAllowed : {false, true}) {
        offer.Show();
        EXPECT_EQ(Seen(view, {"Close", "Gift", "Thanks"}), "Close Gift");
        offer.Continue();
        offer.ActionComplete(isAllowed);
        EXPECT_EQ(view.IsShown(), isAllowed);
        if (isAllowed) EXPECT_EQ(Seen(view, {"Close", "Gift", "Thanks"}), "Thanks");
        Wait(1.1);
        EXPECT_FALSE(view.IsShown());
    }
}

}  // namespace
