/*
 * Looks up mistyped names in one list of known ones and compares the question that is offered
 * back. The question is empty when nothing is near enough, so callers can append it to a message
 * as it is.
 */
#include "engine/base/nearest.h"

#include <gtest/gtest.h>

#include <vector>

TEST(Nearest, AsksForWhatWasProbablyMeant) {
    const std::vector<std::string> known{"Penguin",       "Pen", "Item::ItemSwipe", "Level/Level2", "Level/Level21",
                                         "Level/Level52", "to",  "hint_3",          "wait",         "what"};
    // Several cases decide between equally small slips. Level521 is one letter too long for both
    // Level21 and Level52, and waht is one changed letter from wait but two swapped ones from
    // what. Names are also found by the part after a slash or colons.
    const std::pair<const char*, const char*> cases[] = {{"Pengiun", "Penguin"},
                                                         {"penguin", "Penguin"},
                                                         {"Pne", "Pen"},
                                                         {"ItemSwip", "Item::ItemSwipe"},
                                                         {"Lvel52", "Level/Level52"},
                                                         {"Leve52", "Level/Level52"},
                                                         {"waht", "what"},
                                                         {"Level521", "Level/Level52"},
                                                         {"Item::ItmSwipe", "Item::ItemSwipe"},
                                                         {"hint_33", "hint_3"},
                                                         {"Pe", "Pen"},
                                                         {"Wardrobe", ""},
                                                         {"x", ""},
                                                         {"", ""}};
    for (auto& [mistyped, meant] : cases) {
        // An empty meant stands for no suggestion at all, not for a suggestion of nothing.
        const std::string question = *meant ? std::string(". Did you mean '") + meant + "'?" : "";
        EXPECT_EQ(Nearest(mistyped).Among(known).Question(), question) << mistyped;
    }
}
