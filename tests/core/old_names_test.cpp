// Scenes from elsewhere: fields and steps under the names of data/old_names.yaml.
#include <gtest/gtest.h>

#include "core/audio/audio_ctrl.h"
#include "core/characters/delay_action.h"
#include "core/level/screen_pieces.h"
#include "core/level/staged_level.h"
#include "core/scenery/object_pool.h"
#include "core/scenery/scene_motions.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/scene/template.h"
#include "tests/support/world.h"
#include "ui/settings/ui_popup_settings.h"

namespace {

// Checks the table of old field names from two sides: its entries must lead to fields that exist,
// and a scene written with old names must fill the present ones. The first test only walks the
// table, asking Known for the fields of each owner. The second builds a level from text and
// compares both the resulting components and the logged warnings. SetUp names the data folders
// before the table is loaded, and TearDown resets the world.
class OldNames : public testing::Test {
  protected:
    void SetUp() override { Files::SetDataFolders({"data", "build/made"}); }
    void TearDown() override { ResetWorld(); }

    static std::vector<std::string_view> Known(const std::string& owner) {
        // These records are asked for their fields directly and are tried before the class
        // registry. Component is listed with no fields, so an entry under it can name a new field
        // only in the form with a dot.
        static const std::map<std::string, std::vector<std::string_view>> records{
            {"Component", {}},
            {"VoiceInfo", FieldNames<VoiceInfo>()},
            {"PrefabPool", FieldNames<MyPool::PrefabPool>()},
            {"AudioContainerSO", FieldNames<AudioContainerSO>()},
            {"ContentSoundTextBubble", FieldNames<ContentSoundTextBubble>()},
            {"ChangeAxisValue", FieldNames<ChangeAxisValue>()},
            {"SoundSwitcher", FieldNames<SoundSwitcher>()}};
        if (auto record = records.find(owner); record != records.end()) return record->second;
        auto known = ClassDescription::All().find(owner);
        // A failed EXPECT does not stop the test, so the next line has to check for the end again
        // before it reads the entry. An unknown owner yields an empty list and the walk goes on.
        EXPECT_NE(known, ClassDescription::All().end()) << "there is no " << owner;
        return known == ClassDescription::All().end() ? std::vector<std::string_view>() : known->second.FieldNames();
    }
};

TEST_F(OldNames, EachLeadsToAFieldThatIsRead) {
    auto& names = Data::Load("old_names.yaml");
    for (size_t i = 0; i < names.names.size(); ++i) {
        const auto known = Known(names.names[i]);
        // Names and items run in parallel on both levels: names[i] is the owner and items[i] its
        // entries, where names[k] is the old name and items[k] the text of the new one.
        for (size_t k = 0; k < names.items[i].names.size(); ++k) {
            SCOPED_TRACE(names.names[i] + "." + names.items[i].names[k]);
            // An old name that is still a field of its owner would give the same scene text two
            // meanings.
            EXPECT_EQ(std::ranges::count(known, names.items[i].names[k]), 0) << "this field is read";
            const std::string now = names.items[i].items[k].text;
            const auto dot = now.find('.');
            // With a dot, the part before it names another owner and the rest a field of that
            // owner. Without one, the field belongs to the same owner. An empty text leads nowhere
            // and gets only the check above.
            if (dot != now.npos)
                EXPECT_EQ(std::ranges::count(Known(now.substr(0, dot)), now.substr(dot + 1)), 1) << now;
            else if (!now.empty())
                EXPECT_EQ(std::ranges::count(known, now), 1) << now;
        }
    }
}

TEST_F(OldNames, ASceneThatUsesThemLoadsAndIsToldOnceWhatNothingReads) {
    std::vector<std::string> warnings;
    ListenToLog([&](LogLevel level, std::string_view line) {
        if (level == LogLevel::Warning) warnings.emplace_back(line);
    });
    const Data scene = Data::Parse(R"(
object: Level52
components:
  - Level_52:
      maxProcess: 3
      winAction: [{type: HideObject, obj: Cup}, {type: Delay, duration: 0.5}, {type: Function, function: Cup.Show}]
      itemDragBases: [Cup]
      contentItemDrags: [{sprite: icon-back, idTarget: 4, count: 2}]
  - PuzzleLevelVoiceHandle: {voices: [{VoiceId: Intro, multiLanguageVoices: [{SupportedLanguageKey: 0}]}]}
children:
  - {object: Cup, components: [ItemDrag_61: {startPos: Cup, isActiveHandTut: false}]}
  - {object: Door, components: [Item::ItemTap: {level: Level52}, SwipeOnSprite: {xLimit: 8}]}
)",
                                   "scene.yaml");
    const auto level = BuildAndValidate(scene, "levels");
    // The listener writes into a local vector, so it is replaced before the test returns and
    // TearDown runs.
    ListenToLog({});

    auto& staged = *level->Get<StagedLevel>();
    EXPECT_EQ(staged.levelLength, 3);
    EXPECT_EQ(staged.winActions.size(), 3u);
    EXPECT_EQ(staged.itemDrags.at(0)->object, level->Find("Cup"));
    // The text lists neither an ItemBar nor, below, a TutorialHand: old fields can lead to
    // components that the scene never names.
    EXPECT_EQ(level->Get<ItemBar>()->contentItemDrags.at(0).count, 2);
    EXPECT_EQ(level->Find("Cup")->Get<TutorialHand>()->startPos, level->Find("Cup"));
    EXPECT_FALSE(level->Find("Cup")->Get<TutorialHand>()->showsAtStart);
    EXPECT_EQ(warnings, (std::vector<std::string>{"scene.yaml:12: nothing reads Item::ItemTap.level",
                                                  "scene.yaml:12: nothing reads SwipeOnSprite.xLimit"}));
}

}  // namespace
