// Each refusal of the data check, on a small level that is sound but for one mistake.
#include "app/check/check.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <map>

#include "app/startup.h"
#include "core/davir_game_ctrl.h"
#include "core/level/level.h"
#include "engine/base/files.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "tests/support/world.h"

namespace CheckTestA {
// Two component classes share this short name in different namespaces, so that a level naming just
// 'Twin' is ambiguous, while 'CheckTestB::Twin' picks one.
class Twin : public Component {};
}  // namespace CheckTestA
namespace CheckTestB {
class Twin : public Component {
  public:
    // No level in these tests fills this reference. Start therefore uses an empty one, which is
    // the mistake that the in-play test expects to find in the log under Level900/Lonely.
    Ref<Object> partner;
    void Start() override { partner->Hide(); }
};
}  // namespace CheckTestB
// The full names differ, so registering both is allowed. Registering the same name again ends the
// program, as the test of 'StagedLevel' shows.
COMPONENT(CheckTestA::Twin, Component)
COMPONENT(CheckTestB::Twin, Component)

namespace {

using DataFiles = std::map<std::string, std::string>;
// The keys of DataFiles are paths relative to the test folder, and the values are the texts of the
// files. The 900 in this path is also what the case with 'Id: 90' is compared with.
const std::string home = "levels/Level/Level900/";

/// A draft whose win list stands on line 2, and whose extra child on line 6.
DataFiles LevelWith(const std::string& step, const std::string& child = "{object: Nothing}") {
    return {{home + "card.yaml", "draft: true"},
            {home + "texts.yaml", "greeting: Hello there, and welcome to this level!"},
            {home + "level.yaml", "object: Level900\ncomponents: [StagedLevel: {levelLength: 1, winActions: [" + step +
                                      "]}, LevelConfiguration: {IntroKey: greeting}]\nchildren:\n"
                                      "  - {object: Girl, character: mia}\n  - {object: Room}\n  - " +
                                      child}};
}
// The win step is one that passes the check, so that the child is the only mistake.
DataFiles LevelWithChild(const std::string& child) { return LevelWith("Girl.Hide", child); }
DataFiles LevelWithFiles(DataFiles files) {
    // Merging into a map keeps the entries that are already there. A card.yaml given by the caller
    // therefore wins over the one of LevelWith, and files that the caller leaves out are filled
    // in.
    files.merge(LevelWith("Girl.Hide"));
    return files;
}
// The place decides whether the check accepts this object: at [0, 0] it passes, at [0, 4.6] it
// lies wholly under Header.
std::string ThingAt(const std::string& place) {
    return "{object: Thing, at: " + place + ", collider: {size: 0.4}, components: [Item::ItemTap]}";
}

class CheckTest : public testing::Test {
  protected:
    // Sets up a world with just these files in the test folder. It can be called many times in one
    // test, because it first undoes what the previous call left.
    void Use(const DataFiles& files) {
        // Without this, a file of the previous case would remain in the folder and could add its
        // mistake to the next one. The first call finds no folder, which remove_all accepts.
        TearDown();
        for (auto& [path, text] : files) Files::Write(folder + "/" + path, text);
        // The game's own data folders are needed too, since the levels here use characters, sounds
        // and components' pictures that the test does not write.
        Startup::Prepare({.dataFolders = {folder, "data", "build/made"}});
    }
    // Runs after each test as well as from Use. The world goes first, then the files it was built
    // from.
    void TearDown() override {
        ResetWorld();
        std::filesystem::remove_all(folder);
    }
    static bool Has(const std::string& text, const std::string& part) { return text.find(part) != text.npos; }

    // The path is the same for each test of this class, so the tests rely on TearDown to start
    // from an empty folder.
    const std::string folder = testing::TempDir() + "check_test";
};

TEST_F(CheckTest, PassesASoundLevel) {
    // The counterpart of the refusals below: the same skeleton with a known animation, an existing
    // text key and a Thing in the middle of the screen. If this failed, the refusals would prove
    // little.
    Use(LevelWith("Girl.Play: cheer, ShowToastMessage: [greeting, 2]", ThingAt("[0, 0]")));
    EXPECT_TRUE(CheckData("Level900"));
}

TEST_F(CheckTest, RefusesEachMistakeOfALevelWithFileAndLine) {
    // The only clip is 'turn', so the 'trun' of two cases below is a misspelt state and not a
    // missing Animator.
    const std::string mill = "{object: Mill, components: [Animator: {clips: {turn: {}}}]}";
    const std::pair<DataFiles, std::string> cases[] = {
        {LevelWithFiles({{home + "card.yaml", "{draft: true, linkWinSprite: nonsense}"}}),
         "there is no picture 'nonsense'"},
        {LevelWith("Girl.Play: nonsense"), "level.yaml:2: the character has no animation 'nonsense'"},
        {LevelWith("Pose: [Girl, nonsense]"), "level.yaml:2: the character has no animation 'nonsense'"},
        {LevelWith("Walk: [Girl, Room, then: nonsense]"), "level.yaml:2: the character has no animation 'nonsense'"},
        {LevelWith("Attach: [Room, Girl.nonsense]"), "level.yaml:2: the character has no bone 'nonsense'"},
        {LevelWith("Girl.Feel: nonsense"), "level.yaml:2: the character has no mood 'nonsense'"},
        {LevelWith("ChangeSpineAnimation: [Girl, nonsense]"), "level.yaml:2: the character has no animation"},
        {LevelWith("ChangeSpineSkin: [Girl, nonsense]"), "level.yaml:2: the character has no skin"},
        {LevelWith("ChangeSpineSlotStatus: [Girl, nonsense]"), "level.yaml:2: the character has no slot"},
        {LevelWith("ShowToastMessage: [nokey, 2]"), "level.yaml:2: there is no text 'nokey'"},
        {LevelWith("ShowToastMessage: [greting, 2]"), "there is no text 'greting'. Did you mean 'greeting'?"},
        {LevelWith("Grl.Play: cheer"), "there is no object 'Grl'. Did you mean 'Girl'?"},
        {LevelWith("Girl.Plai: cheer"), "no call of 'Girl'. Did you mean 'Play'?"},
        {LevelWith("Shaek: Girl"), "no call of 'Level900'. Did you mean 'Shake'?"},
        {LevelWith("Shake: {waht: Girl}"), "Shake has no field 'waht'. Did you mean 'what'?"},
        {LevelWith("When: {Lamp.brigt: []}", "{object: Lamp, states: [dark, bright]}"),
         "level.yaml:2: 'Lamp' is never 'brigt'. Did you mean 'bright'?"},
        {LevelWith("Lamp.Become: lit", "{object: Lamp, states: [dark, bright]}"),
         "level.yaml:2: 'Lamp' is never 'lit'"},
        {LevelWith("OpenStep: Room"), "level.yaml:2: no list counts this step: `CountStep: Room`"},
        {LevelWith("PlayAnimator: [Mill, trun]", mill), "level.yaml:2: 'Mill' has no state 'trun'"},
        {LevelWith("Mill.Play: trun", mill), "level.yaml:2: 'Mill' has no state 'trun'"},
        {LevelWith("Boy.SetSkin: nonsense", "{object: Boy, character: tom, components: [SpineAnimationHandle]}"),
         "level.yaml:2: the character has no skin"},
        {LevelWithChild("{object: Boy, character: tom, components: [AnimHander, DragDrop::ItemDropAnim: {animHander: "
                        "Boy, nameAnim: nonsense}]}"),
         "level.yaml:6: the character has no animation 'nonsense'"},
        {LevelWithChild("{object: Crow, picture: cloud, components: [Bird: {spriteRenderer: Crow}]}"),
         "level.yaml:6: two 'birdSprites' are expected"},
        {LevelWithChild("{object: Cup, onTab: []}"), "an object has no 'onTab'. Did you mean 'onTap'?"},
        {LevelWithChild("{object: Cup, at: 1}"), "level.yaml:6: two numbers are expected: [x, y]"},
        {LevelWithChild("{object: Cup, at: [1.4]}"), "level.yaml:6: two numbers are expected: [x, y]"},
        {LevelWithFiles({{home + "texts.yaml", "greeting: {en: Hi, vn: Ho}"}}), "'vn' is none of the languages: en"},
        {LevelWithChild("{object: Boy, character: {who: tom, skin: nonsense}}"),
         "level.yaml:6: the character has no skin"},
        {LevelWithChild("{object: Paper, components: [TurnOnPaper_32]}"), "TurnOnPaper_32 needs 'paper'"},
        {LevelWithChild("{object: One, components: [Twin]}"),
         "level.yaml:6: 'Twin' could be any of: CheckTestA::Twin CheckTestB::Twin"},
        {LevelWithChild("{object: Cup, components: [Item::ItemDrag: {idTarget: 3}]}"),
         "level.yaml:6: no target has this id"},
        {LevelWithChild("{object: Wave, steps: [Pose: [$who, cheer]]}"),
         "level.yaml:6: nothing does this list with the values that it takes"},
        {LevelWithFiles({{home + "level.yaml", "object: Level900\ncomponents: [LevelConfiguration: {Id: 90}]"}}),
         "level.yaml:2: the Id of this level is the number of its folder"},
        {LevelWithChild("{object: Again, from: level.yaml}"), "level.yaml:6: 'level.yaml' includes itself"},
        {LevelWithChild(ThingAt("[0, -4.5]") + "\n  - " + ThingAt("[0, -4]") + "\n  - " + ThingAt("[0, -3.5]") +
                        "\n  - " + ThingAt("[0, -3]")),
         "level.yaml:6: 100% of 'Thing' is hidden at the start, under Toast"},
        {LevelWithChild(ThingAt("[0, 4.6]")), "level.yaml:6: 100% of 'Thing' is hidden at the start, under Header"},
        {LevelWithFiles({{home + "texts.yaml", "greeting: Hi\nfree: At last"}}), "texts.yaml:2: 'free' is also a text"},
        {LevelWithFiles({{home + "card.yaml", "{}"}}), "texts.yaml:1: 'greeting' lacks these languages: vi id"},
        {LevelWithFiles({{home + "card.yaml", "{}"}}), "a finished level needs a win.play"},
        {LevelWithFiles({{home + "card.yaml", "gameModeState: Story"}}),
         "card.yaml:1: a level of this mode belongs in"},
        {{{home + "level.yaml", "object: Level900"}}, "this level has no card.yaml"},
        {{}, "there is no level 'Level900'"},
    };
    for (auto& [files, expected] : cases) {
        // The whole world is prepared anew for each case, so no case depends on the order of the
        // list.
        Use(files);
        // The expected message is printed on failure because the loop would otherwise not tell
        // which case it was.
        EXPECT_FALSE(CheckData("Level900")) << expected;
        ExpectErrors({expected});
    }
}

TEST_F(CheckTest, RefusesMistakesAcrossLevels) {
    // One set of files holds all the mistakes, as they concern different files and do not mask
    // each other. In the music list, the first line names a level that exists with a tune that
    // does not, and the second line the reverse.
    Use({{"art/one/twin.svg", ""},
         {"art/two/twin.svg", ""},
         {"levels/EventHallowen/Level900/card.yaml", "{}"},
         {"levels/EventHallowen/Level902/card.yaml", "draft: true"},
         {"levels/HomeDecor/Level52/card.yaml", "{}"},
         {"music/levels.yaml", "Level/Level52: no_such_tune\nLevel/Level951: BG1"}});
    // Without a name the check covers all levels, the game's own included, which is how
    // HomeDecor/Level52 can clash with a card that is not written here.
    EXPECT_FALSE(CheckData());
    // Taken once into a string, so that several parts can be looked for, and one found absent, in
    // the same output.
    const std::string errors = TakeErrors();
    for (auto expected : {"art/two/twin.svg:1: this picture has the same name as art/one/twin.svg",
                          "Level900/card.yaml:1: finished event levels count from 1", "has a card with the same id",
                          "music/levels.yaml:1: there is no sound 'no_such_tune'",
                          "music/levels.yaml:2: there is no level 'Level/Level951'"})
        EXPECT_TRUE(Has(errors, expected)) << expected << " is not in:\n" << errors;
    // Level902 is numbered as oddly as Level900 but is a draft, and the rule about counting from 1
    // is for finished levels.
    EXPECT_FALSE(Has(errors, "Level902/card.yaml:1: finished event"));
}

TEST_F(CheckTest, ASecondClassOfANameEndsTheProgram) {
    // In this style the dying child runs the test program afresh instead of going on from a fork,
    // which matters when the parent may have threads.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    // The name is already taken by the component that the levels above use, so this single call is
    // the second registration.
    EXPECT_DEATH(ClassDescription::Register("StagedLevel"), "'StagedLevel' is registered twice");
}

TEST_F(CheckTest, InPlayMistakesAreLoggedAndTheGameGoesOn) {
    // These are mistakes that the data check would refuse. CheckData is not called here, so the
    // level is entered with them.
    Use(LevelWith(
        "ChangeSpineSkin: [Girl, noskin], ChangeSpineSlotStatus: [Girl, noslot], ShowToastMessage: [nokey, 2]",
        "{object: Lonely, components: [CheckTestB::Twin]}"));
    Startup::LaunchToMenu();
    ASSERT_TRUE(Startup::EnterLevel("Level900"));
    // Gives Start of the lonely Twin its turn before the win list runs.
    Startup::Step(2);
    // Runs the win list directly, without playing the level. The unknown text is the last of its
    // three steps, so the message about 'nokey' also shows that the unknown skin and slot did not
    // end the list.
    CallOperation(*DavirGameCtrl::CurrentLevel()->object, "Win");
    ExpectErrors({"Level900/Lonely", "an empty Ref<Object>", "'nokey'"});
}

TEST_F(CheckTest, ALevelNamedAtTheStartIsPlayedFromItsFolderWithItsCard) {
    // Number 900 exists in two folders, Level and Level3, whose root objects have different names.
    // That name tells below which of the two was loaded.
    auto files = LevelWithFiles({{home + "card.yaml", "linkWinSprite: rainbow"},
                                 {"levels/Level/Level901/card.yaml", "draft: true"},
                                 {"levels/Level3/Level900/level.yaml", "{object: Harder, components: [StagedLevel]}"}});
    Use(files);
    // Settings are stored before the launch that reads them. The second pairs level 900 with the 7
    // that TimeToGet3Start returns below.
    settings.SetText("cf_difficulty_level", "900,3");
    settings.SetText("cf_star_level", "900:7");
    Startup::Launch({.level = "Level/Level900"});
    Startup::Step(10);

    auto& game = *DavirGameCtrl::Instance;
    // Stops the test here if no level was opened, since the next lines dereference it.
    ASSERT_TRUE(game.CurrentLevel());
    EXPECT_EQ(game.CurrentLevel()->object->name, "Level900");
    EXPECT_EQ(game.LevelCtrl->dataOfLevel.linkWinSprite, "rainbow");
    // The controller's level is the Index from the list of levels, which need not equal the number
    // 900 of the folder.
    EXPECT_EQ(game.LevelCtrl->level, game.DataController->levels.GetLevelById(900)->Index);
    EXPECT_EQ(game.LevelCtrl->TimeToGet3Start(900), 7);
    // Level901 has a card, but as a draft it is not in the list of levels.
    EXPECT_FALSE(game.DataController->levels.GetLevelById(901));

    // Loaded this way, the same level comes from Level3, to which the difficulty setting points.
    // Starting it by its folder name above gave the plain one.
    game.LoadNewLevel(*game.DataController->levels.GetLevelById(900), true);
    EXPECT_EQ(game.CurrentLevel()->object->name, "Harder");
}

}  // namespace
