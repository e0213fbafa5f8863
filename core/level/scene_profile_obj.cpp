/*
 * Fills and animates a character panel in two phases that must keep their order: Setup writes the
 * whole text with no letters shown, and ActionScene counts those letters and reveals them beside
 * the base entrance. The typing belongs to the description label, so CancelTween stops it there,
 * before a new run and when the panel is disabled.
 */
#include "core/level/scene_profile_obj.h"

#include <map>

#include "engine/animation/tween.h"
#include "sdk/foundation/mutil_language.h"

static std::string Age(const std::string& name) {
    static const std::map<std::string, std::string> ages{
        {"Anna", "25"}, {"Karen", "25"}, {"Ryan", "28"}, {"Ethan", "29"}};
    auto age = ages.find(name);
    // A name outside the table gives an empty string, so its age line keeps only the title.
    return age == ages.end() ? "" : "<b>" + age->second + "</b>";
}

std::string SceneProfileObj::GenDesText() const {
    struct Line {
        const char *title, *about;
        bool isBold;
    };
    constexpr Line lines[] = {{"profile_title_height", "Height_", true},
                              {"profile_title_career", "Career_", true},
                              {"profile_title_hobby", "Hobby_", false},
                              {"profile_title_personality", "Personality_", false},
                              {"profile_title_relationship", "Relationship_", false}};
    auto title = [](const char* key) {
        return MutilLanguage::getStringWithKey(key, StateCapText::FirstCapOnly) + ": ";
    };
    std::string text = title("profile_title_age") + Age(charName);
    for (auto& line : lines) {
        std::string about = MutilLanguage::getStringWithKey(line.about + charName);
        text += "\n" + title(line.title) + (line.isBold ? "<b>" + about + "</b>" : about);
    }
    return text;
}

void SceneProfileObj::Setup() {
    SceneObj::Setup();
    if (charNameText) charNameText->SetText(MutilLanguage::getStringWithKey(charName, StateCapText::AllCap));
    if (!desText) return;
    desText->SetText(GenDesText());
    desText->shownLetters = 0;
}

Task SceneProfileObj::ActionScene(float timeAction) {
    CancelTween();
    // Truncating the count shows a letter only once it is reached: with 40 letters and 1.5
    // seconds, 20 are visible 0.75 seconds after the delay.
    if (desText)
        // Laid out as a whole from the start: its size and lines stay as they are while it is typed.
        Change(*desText, "letters", 0, float(desText->LetterCount()), durationPerText,
               [text = desText](float count) { text->shownLetters = int(count); })
            .Ease(Ease::Linear)
            .Delay(timeAction);
    // Only the entrance is awaited, so this task can end while letters are still being typed.
    auto entrance = SceneObj::ActionScene(timeAction);
    co_await entrance;
}

void SceneProfileObj::CancelTween() {
    if (desText) StopTweens(*desText);
}

COMPONENT(SceneProfileObj, SceneObj)
