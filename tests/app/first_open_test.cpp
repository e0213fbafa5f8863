/*
 * Compares the languages listed in the first-run popup with those selectable in the catalogue, as
 * code and name, in order.
 */
#include <gtest/gtest.h>

#include "engine/base/data.h"
#include "engine/base/files.h"

TEST(FirstOpen, OffersTheLanguagesOfTheGame) {
    auto read = [](const char* path) { return Data::Parse(Files::Read(path).value_or(""), path); };
    // The components are found by position, the popup's second and the catalogue's first, so
    // reordering them in the data breaks this test.
    const Data popup = read("data/views/Popup/UIChooseLanguage.yaml"), catalogue = read("data/scenes/catalogue.yaml");
    std::vector<std::string> offered, spoken;
    for (auto& entry : popup["components"].items.at(1)["ChooseLanguageCtr"]["languages"].items)
        offered.push_back(entry["code"].text + " " + entry["name"].text);
    for (auto& entry : catalogue["components"].items.at(0)["DataCtrl"]["selectableLanguages"].items)
        spoken.push_back(entry["MultiLanguageKey"].text + " " + entry["LanguagePreviewValue"].text);
    // Two empty lists would be equal.
    EXPECT_FALSE(spoken.empty());
    EXPECT_EQ(offered, spoken);
}
