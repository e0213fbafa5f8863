/*
 * Runs the cross promotion of other games against a loopback server, from a game's stored text up
 * to the promo button and the list view. A test puts games into PromoList, asks FIRhelper for the
 * next game, a page or a native slot, and sends clicks through the same helper, while Attribution
 * writes down what gets reported. A served icon carries its game's letter in its width, so the
 * picture on screen can be read back as text. Wait lets the scene and downloads run; device.Step
 * moves the clock by hours in one go.
 */
#include "engine/scene/template.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/analytics/promo/list_other_game.h"
#include "sdk/analytics/promo/more_game_ob.h"
#include "sdk/analytics/promo/wrapper_bt_other_game.h"
#include "sdk/foundation/mutil_language.h"
#include "tests/support/web_test.h"

namespace {
struct Attribution : AttributionService {
    std::string heard;
    void LogCrossPromoteImpression(const std::string& appId, const std::string&, const TextParams&) override {
        heard += "saw " + appId + ";";
    }
    void LogCrossPromoteClick(const std::string& appId, const std::string& campaign, const TextParams& own) override {
        // A click has to bring at least one parameter, because the first is read without a check
        // on the count.
        heard += "clicked " + appId + " " + campaign + " " + own.at(0).first + "=" + own.at(0).second + ";";
    }
};

struct PromoTest : WebTest {
    void SetUp() override {
        WebTest::SetUp();
        Files::SetDataFolders({"data", "build/made"});
        MutilLanguage::Instance().initRes();
        fir = &sdk->Add<FIRhelper>();
        analyticsServices.attribution = &attribution;
        server.AnswerWith("/", [](auto& request) { return LoopbackServer::Reply{.body = Png(request.path[1])}; });
    }

    /// A game for each letter. Its icon is as wide as that letter's code.
    std::vector<PromoGameOb> Store(std::string_view letters) {
        std::vector<PromoGameOb> games;
        for (char letter : letters) {
            PromoGameOb& game = games.emplace_back();
            game.name = game.appid = letter;
            game.pkg = "com.game." + game.name;
            game.setImg(server.Url("/" + game.name));
        }
        PromoList::Store(games);
        return games;
    }
    static std::string Name(const PromoGamePtr& game) { return game ? game->name : "-"; }
    std::string Turns(int count) {
        std::string names;
        while (count--) names += Name(fir->nextGamePromo());
        return names;
    }
    static std::string Page() {
        std::string names;
        for (auto& game : FIRhelper::getListGamePromo(3)) names += game->name;
        return names;
    }
    // The helper gets a fresh copy, so it can recognise a clicked game only by its values, not by
    // its pointer.
    void Click(const PromoGameOb& game) { fir->onClickPromoGame(std::make_shared<PromoGameOb>(game)); }
    // Gives '-' for a hidden view, '?' for the default picture, otherwise the letter: a 65 pixel
    // icon has a natural width of 0.65, which times 100 is 'A'. Rounding is needed because 0.65 is
    // not exact in binary.
    static char Shown(const PromoGame& view) {
        if (!view.object->IsActive()) return '-';
        return view.uiImg->art == view.spDefault ? '?' : char(std::lround(view.uiImg->art->NaturalSize().x * 100));
    }
    static void ShowAgain(Object& object) {
        object.Hide();
        object.Show();
        Wait(0.1);
    }

    FIRhelper* fir = nullptr;
    Attribution attribution;
};

TEST_F(PromoTest, StoredTextsKeepPlainValuesAndSurviveOddOnes) {
    PromoGameOb game = PromoList::GameFromJson(JsonDecoder::DecodeText(
        R"({"des":"é","pkg":"p","name":"n","appid":"1","icon":"i/a,b","link":"l","ad_h":"abc","ad_v":"abcd"})"));
    PromoList::Store({&game, 1});
    // The three characters of ad_h are dropped while the four of ad_v are kept, and the keys come
    // out in a fixed order, not that of the input.
    EXPECT_EQ(settings.GetText("cf_game_promo"),
              R"({"games":[{"name":"n","pkg":"p","appid":"1","icon":"i/a,b","link":"l","ad_v":"abcd","des":"é"}]})");
    game.des = "say \"hi\"\n\\";
    PromoList::Store({&game, 1});
    EXPECT_EQ(PromoList::Load().at(0).des, game.des);

    // The second record holds the format's own separators and text that already looks escaped, so
    // a plain replacement of commas would not bring it back. The %20 of the first must stay as it
    // is.
    MoreGameOb plain{"Cats", "http://a/b%20c", "7", 1, 0, "ad", ""}, odd{"a,b;c", "%2C%25%", "", 0, 1, "", "x:y"}, read;
    EXPECT_EQ(plain.ToString(), "name:Cats,icon:http://a/b%20c,gid:7,play:1,stic:0,ads:ad");
    EXPECT_EQ(odd.ToString().find(';'), std::string::npos);
    // The same object is read into twice, so the empty fields of the second record must overwrite
    // what the first left there.
    for (auto& record : {plain, odd}) EXPECT_TRUE(read.fromString(record.ToString()) && read == record);
    // Refused are a record of bare commas, one without play and one whose play is no number.
    for (auto text : {",,,,,,,,,,", "name:a,icon:b,gid:c,ads:d", "name:a,icon:b,gid:c,play:x,ads:d"})
        EXPECT_FALSE(read.fromString(text)) << text;
}

TEST_F(PromoTest, TheButtonRotatesOverUnclickedGamesAndClicksExpireAfterADay) {
    const auto games = Store("ABC");
    EXPECT_EQ(Turns(4), "ABCA");
    Click(games[0]);
    EXPECT_EQ(attribution.heard, "clicked A cross_promo_campaign af_promo_appid=com.velmora.puzzle;");
    EXPECT_EQ(Name(fir->getGamePromo()), "B");
    // A is skipped from now on, and the turn goes on from B, the current game: C, B, C.
    EXPECT_EQ(Turns(3), "CBC");
    Wait(0.3);
    EXPECT_EQ(Name(FIRhelper::getGameHasIcon()), "B");

    device.Step(3600);
    Click(games[1]);
    Click(games[2]);
    // With all three clicked the button has nothing to offer, but the search for a game with an
    // icon still answers with A.
    EXPECT_EQ(Turns(1) + Name(FIRhelper::getGameHasIcon()), "-A");
    // A was clicked 24.5 hours ago and is free again. B and C were clicked an hour later, at 23.5
    // hours, so A is the sole choice for both turns.
    device.Step(23.5 * 3600);
    CrossPromotion::checkOvertimePromoClick();
    EXPECT_EQ(Turns(2), "AA");
}

TEST_F(PromoTest, ListsMoveInPagesWithClickedGamesLast) {
    Store("");
    EXPECT_EQ(Page() + Turns(1), "-");
    const auto games = Store("ABCDE");
    EXPECT_EQ(Page(), "ABC");
    // The page wraps round at the end of the list, which leaves B as the start of the next one.
    EXPECT_EQ(Page(), "DEA");
    for (int clicked : {1, 2, 4}) Click(games[clicked]);
    // From B on, the unclicked games are D and A. They fill two places, and the clicked B takes
    // the third.
    EXPECT_EQ(Page(), "DAB");
}

TEST_F(PromoTest, NativeSlotsTakeGamesWithAFittingPicture) {
    auto games = Store("ABC");
    games[0].imgH = games[2].imgH = "wide.png";
    PromoList::Store(games);
    const auto horizontal = [&] { return Name(fir->getGame4Native(MyAdNativeOrient::Horizontal)); };
    EXPECT_EQ(horizontal(), "A");
    fir->onclickNativePromo(fir->promotion.gameNtPromoCurr);
    // No time has passed, so a click ends the hold on the current game at once. B is passed over
    // for want of a wide picture.
    EXPECT_EQ(horizontal(), "C");
    fir->onclickNativePromo(fir->promotion.gameNtPromoCurr);
    EXPECT_EQ(horizontal(), "A") << "all were clicked, so it begins again";
    EXPECT_EQ(settings.GetText("mem_game_ntpromo_click"), "");
    EXPECT_EQ(Name(fir->getGame4Native(MyAdNativeOrient::Vertical)), "A") << "held for 10 s";
    device.Step(10.1);
    // Once the hold is over the orientation counts again, and no game here has a tall picture.
    EXPECT_EQ(Name(fir->getGame4Native(MyAdNativeOrient::Vertical)), "-");
}

TEST_F(PromoTest, TheButtonWaitsForItsIconCyclesItsFramesAndMovesOnAfter90Seconds) {
    auto games = Store("AB");
    // Two addresses split by a comma make two frames, told apart by the widths 65 and 97.
    games[0].setImg(server.Url("/A") + "," + server.Url("/a"));
    PromoList::Store(games);
    Object& button = *Instantiate("views/pieces/promo-button.yaml", scene.Root());
    PromoGame& view = *button.GetBelow<PromoGame>();
    Wait(0.3);
    // The icon was not there when the button was first shown, so it stays hidden even after the
    // download, until it is shown again.
    EXPECT_EQ(Shown(view), '-');
    ShowAgain(button);
    std::string frames;
    // Counted from the show, with its own 0.1 s, the looks fall at 0.2, 0.5, 3.9 and 4.25 s.
    for (double seconds : {0.1, 0.3, 3.4, 0.35}) {
        Wait(seconds);
        frames += Shown(view);
    }
    EXPECT_EQ(frames, "AaaA");
    device.Step(80);
    ShowAgain(button);
    EXPECT_EQ(Shown(view), 'A');
    device.Step(10);
    ShowAgain(button);
    EXPECT_EQ(Shown(view), 'B');
    // One impression for each of the three repeated shows; the first show, which stayed hidden,
    // reported none.
    EXPECT_EQ(std::exchange(attribution.heard, ""), "saw A;saw A;saw B;");

    button.Destroy();
    Wait(0.02);
    PromoGame& second = *Instantiate("views/pieces/promo-button.yaml", scene.Root())->GetBelow<PromoGame>();
    Wait(0.1);
    EXPECT_EQ(Shown(second), 'B') << "a destroyed view leaves the shared record whole";
    second.uiBt->Click();
    EXPECT_TRUE(attribution.heard.starts_with("saw B;clicked B"));

    Object& other = scene.Root().AddChild("Other");
    auto& place = other.Add<PromoGame>();
    // A game handed in directly is the one its click reports, although the rotation stands at B.
    place.intitGame(other.Add<Button>(), other.Add<Image>(), std::make_shared<PromoGameOb>(games[0]));
    attribution.heard.clear();
    other.Get<Button>()->Click();
    EXPECT_TRUE(attribution.heard.starts_with("clicked A")) << attribution.heard;
}

TEST_F(PromoTest, TheListShowsAsManySlotsAsThereAreGames) {
    const Data view = Data::Parse(
        "{object: Panel, children: [{from: views/pieces/more-games.yaml}],"
        " components: [ListOtherGame: {obList: MoreGames, obPref: PromoGame, spGameDef: icon-star}]}",
        "test");
    Object& panel = scene.Root().Adopt(BuildObject(view, "views"));
    const auto slots = [&] {
        std::string shown;
        for (auto slot : panel.GetAllBelow<PromoGame>()) shown += Shown(*slot);
        return shown;
    };
    Wait(0.1);
    EXPECT_FALSE(panel.Find("MoreGames")->IsShown());

    server.Answer("/Y", {.status = 404});
    Store("ABC");
    panel.Get<ListOtherGame>()->showListOther();
    // Looked at before any download can finish, so all three slots still have the default picture.
    EXPECT_EQ(slots(), "???");
    Store("XY");
    ShowAgain(panel);
    Wait(0.5);
    // X has its icon, Y keeps the default after the 404, and the third slot is hidden because
    // there are just two games.
    EXPECT_EQ(slots(), "X?-") << "pictures of the earlier games come late, and are dropped";

    panel.Get<ListOtherGame>()->showListOther();
    panel.Destroy();
    // Gives downloads begun just before the panel was destroyed the time to come back.
    Wait(0.3);
}
}  // namespace
