/*
 * Checks which text a key gives when several sources offer one. The fixture writes a small game's
 * text files to a temporary folder, and the tests add downloads, JSON language files or a level's
 * own texts, then switch the language to load them. Lookups go through the static functions of the
 * shared MutilLanguage, while TextMutil passes the result to a label. Files have to be written
 * before the language is set, since that is when they are read.
 */
#include "sdk/foundation/mutil_language.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "engine/base/data.h"
#include "engine/base/files.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "engine/widgets/label.h"
#include "sdk/foundation/text_mutil.h"
#include "tests/support/world.h"

// The folder's name contains the process id, so that test processes running at once don't share
// files. MutilLanguage is one object for all tests, which is why its level and language are put
// back after each.
class MutilLanguageTest : public testing::Test {
  protected:
    void SetUp() override {
        // The gaps are deliberate: "coins" has no Turkish text, and "title" is one plain text for
        // all languages.
        Files::Write(folder + "/texts/menu.yaml",
                     "play: {en: play NOW, vi: chơi ngay, tr: ilk oyun}\n"
                     "coins: {en: 'You have {0} coins', vi: 'Bạn có {0} xu'}\n"
                     "title: The game\n");
        Files::Write(folder + "/levels/Level14/texts.yaml", "title: {en: ' The Cold House ', vi: Ngôi nhà lạnh}\n");
        Files::SetDataFolders({folder});
        Use("default");
    }
    void TearDown() override {
        ResetWorld();
        texts.UseTextsOf("");
        Use("default");
        std::filesystem::remove_all(folder);
    }
    void Use(const char* language) { texts.setLang(language); }

    std::string folder = std::filesystem::temp_directory_path() / ("texts_" + std::to_string(getpid()));
    MutilLanguage& texts = MutilLanguage::Instance();
};

TEST_F(MutilLanguageTest, WhatADownloadLacksOrMisspellsIsShownAsShipped) {
    // Without a space after the colon, YAML reads "en:Go" as a key with no value, so "play" has no
    // English text. That entry is reported and the shipped one stays in full, Vietnamese included.
    // "coins" is absent from the download and stays too, while the valid "title" is replaced.
    Files::Write(folder + "/download/texts/menu.yaml", "play: {en:Go}\ntitle: {en: A newer game}\n");
    Files::SetOverlayFolders({folder + "/download"});
    Use("vi");
    ExpectErrors({"texts/menu.yaml:1: 'play' has no English text"});
    EXPECT_EQ(MutilLanguage::getStringWithKeyNormal("play"), "chơi ngay");
    EXPECT_EQ(MutilLanguage::getStringWithKeyNormal("coins"), "Bạn có {0} xu");
    EXPECT_EQ(MutilLanguage::getStringWithKeyNormal("title"), "A newer game");
}

TEST_F(MutilLanguageTest, ShowsTheStoredLanguageCompletedWithEnglish) {
    Use("vi");
    // Loads again without naming a language, so "vi" must come from what setLang has stored.
    texts.initRes();
    EXPECT_EQ(texts.LanguageCode(), "vi");
    EXPECT_EQ(MutilLanguage::getStringWithKeyNormal("play"), "chơi ngay");
    EXPECT_EQ(MutilLanguage::getStringWithKeyNormal("title"), "The game");
    // A key without a text is shown as it is; a language without texts falls back to English.
    EXPECT_EQ(MutilLanguage::getStringWithKeyNormal("no_such_text"), "no_such_text");
    Use("xx");
    EXPECT_EQ(MutilLanguage::getStringWithKeyNormal("play"), "play NOW");
}

TEST_F(MutilLanguageTest, LanguageFilesFromElsewhereComeBeforeTheGamesTexts) {
    Files::Write(folder + "/Langs/default.json", R"({"play": "Go!", "news": "News", "level": 5})");
    Files::Write(folder + "/Langs/vi.json",
                 R"({"coins": "{0} xu", "news": "Tin", "levels/Level14/title": "Nhà băng"})");
    Files::Write(folder + "/Langs/tr.json", R"({"b":"x"})");
    Files::Write(folder + "/download/Langs/vi.json", R"({"news": "Tin mới"})");
    Files::SetOverlayFolders({folder + "/download"});
    const std::string noText = "Langs/default.json: 'level' is no text";
    const struct {
        const char *language, *play, *coins, *news;
    } cases[] = {{"vi", "chơi ngay", "{0} xu", "Tin mới"},
                 {"tr", "ilk oyun", "You have {0} coins", "News"},  // too short a file is none
                 {"default", "Go!", "You have {0} coins", "News"}};
    for (auto& [language, play, coins, news] : cases) {
        Use(language);
        // The number under "level" is reported at every load, while the rest of its file is used.
        ExpectErrors({noText});
        EXPECT_EQ(MutilLanguage::getStringWithKeyNormal("play"), play) << language;
        EXPECT_EQ(MutilLanguage::getStringWithKeyNormal("coins"), coins) << language;
        EXPECT_EQ(MutilLanguage::getStringWithKeyNormal("news"), news) << language;
        // The key stands only in the tr.json that is too short to count, so the lookup gives the
        // key itself, for Turkish as well.
        EXPECT_EQ(MutilLanguage::getStringWithKeyNormal("b"), "b");
    }
    texts.UseTextsOf("levels/Level14");
    EXPECT_EQ(MutilLanguage::getStringWithKeyNormal("title"), " The Cold House ");
    Use("vi");
    ExpectErrors({noText});
    // A language file can name a level's text by its path. That beats the level's own Vietnamese
    // title.
    EXPECT_EQ(MutilLanguage::getStringWithKeyNormal("title"), "Nhà băng");

    // An array in place of an object makes the whole file void, and "play" goes back to the
    // shipped text.
    Files::Write(folder + "/Langs/default.json", R"(["play", "Go!"])");
    Use("default");
    ExpectErrors({"Langs/default.json is no JSON object"});
    EXPECT_EQ(MutilLanguage::getStringWithKeyNormal("play"), "play NOW");
}

TEST_F(MutilLanguageTest, FillsInNumbersAndCapitals) {
    using enum StateCapText;
    auto play = [](StateCapText cap) { return MutilLanguage::getStringWithKey("play", cap); };
    // FirstCap raises the first letter and leaves the rest, so NOW stays. FirstCapOnly also lowers
    // what follows.
    EXPECT_EQ(play(FirstCap), "Play NOW");
    EXPECT_EQ(play(FirstCapOnly), "Play now");
    EXPECT_EQ(play(AllCap), "PLAY NOW");
    EXPECT_EQ(play(AllLow), "play now");
    Use("tr");
    // Turkish capitals keep the dot: i becomes İ. Ordinary rules would give a plain I.
    EXPECT_EQ(play(AllCap), "İLK OYUN");

    EXPECT_EQ(MutilLanguage::getStringWithKey("coins", AllCap, FormatText::F_Int, 5), "YOU HAVE 5 COINS")
        << "English capitals for a text that is English still";
    EXPECT_EQ(MutilLanguage::getStringWithKey("coins", None, FormatText::None, 5), "You have {0} coins");
    // The unknown key itself serves as the pattern, and the number is still filled in.
    EXPECT_EQ(MutilLanguage::getStringWithKey("left: {0}", None, FormatText::F_Int, 5), "left: 5") << "a missing key";
}

TEST_F(MutilLanguageTest, ALevelsOwnTextsComeFirstWhileItIsPlayed) {
    // Chosen before the language changes: the level has to survive the reload that setLang causes.
    texts.UseTextsOf("levels/Level14");
    Use("vi");
    EXPECT_EQ(MutilLanguage::getStringWithKeyNormal("title"), "Ngôi nhà lạnh");
    EXPECT_EQ(MutilLanguage::getStringWithKeyNormal("play"), "chơi ngay");
    // The default text is the English one whatever the language, trimmed and in lower case: ' The
    // Cold House ' becomes "the cold house". A missing key gives an empty text here, not the key.
    EXPECT_EQ(MutilLanguage::getStringDefaultWithKeyNormal("title"), "the cold house");
    EXPECT_EQ(MutilLanguage::getStringDefaultWithKeyNormal("no_such_text"), "");
    // This level has no texts of its own, and those of the level before must not linger.
    texts.UseTextsOf("levels/Level15");
    EXPECT_EQ(MutilLanguage::getStringWithKeyNormal("title"), "The game");
}

TEST_F(MutilLanguageTest, TellsWhoShowsTexts) {
    Trackable label;
    std::string shown;
    // The listener looks up the text itself, so the new language has to be loaded before it is
    // called.
    texts.OnLanguageChanged.Add(&label, [&] { shown = MutilLanguage::getStringWithKeyNormal("play"); });
    Use("vi");
    EXPECT_EQ(shown, "chơi ngay");
}

TEST_F(MutilLanguageTest, LabelsFollowTheLanguageEvenHiddenOnes) {
    auto& object = scene.Root().AddChild("Coins");
    auto& label = object.Add<Label>();
    auto& text = object.Add<TextMutil>();
    text.setText("coins", StateCapText::AllCap, {7});
    EXPECT_EQ(label.text, "YOU HAVE 7 COINS");
    // A hidden object must still follow, or it would show the old language when it appears again.
    // The capitals and the 7 are applied anew to the Vietnamese text.
    object.Hide();
    Use("vi");
    EXPECT_EQ(label.text, "BẠN CÓ 7 XU");
    scene.Clear();
}

TEST_F(MutilLanguageTest, AuthoredCapitalsAndArgumentOutlastAnotherKey) {
    const char* yaml = "{label: {size: 1}, text: {key: title, stateCap: AllCap, stateFormat: F_Int, objectFormat: 7}}";
    const auto object = BuildObject(Data::Parse(yaml, "test"), "");
    // Passes a key alone, so capitals, number format and the 7 have to come from the data that the
    // object was built from.
    object->Get<TextMutil>()->setText("coins");
    EXPECT_EQ(object->Get<Label>()->text, "YOU HAVE 7 COINS");
}

TEST_F(MutilLanguageTest, UnknownKeysInDataAreReported) {
    // Builds the object as part of Level14 and returns the errors that this caused, as one text
    // with source name and line. An empty result means that the key was found.
    auto problems = [](const char* yaml) {
        BuildObject(Data::Parse(yaml, "test"), "levels/Level14");
        return TakeErrors();
    };
    EXPECT_EQ(problems("{label: {size: 1}, text: title}"), "");
    EXPECT_EQ(problems("{label: {size: 1}, text: {key: play, stateCap: AllCap}}"), "");
    EXPECT_EQ(problems("{label: {size: 1}, text: no_such_text}"), "test:1: there is no text 'no_such_text'\n");
}
