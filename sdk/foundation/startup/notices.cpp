/*
 * Drives three popups: star rating, lost connection and game update. Each takes its texts or
 * choices from the caller or the player, falls back to translated defaults where a text is too
 * short, and passes rating or leaving for the store on to GameHelper. The update notice keeps what
 * it was given, so that its texts can be filled again when the language changes.
 */
#include "sdk/foundation/startup/notices.h"

#include <algorithm>

#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/build_number.h"
#include "sdk/foundation/device/game_helper.h"

COMPONENT(PopupRateCtl, Component)
COMPONENT(PopupNoConnectionCtr, Component)
COMPONENT(UpdateGameController, Component)

namespace {
// UTF-8 continuation bytes have the form 10xxxxxx and are skipped, so "é" counts as one character
// although it takes two bytes.
std::string OrDefault(const std::string& text, int fewestCharacters, const TextKey& fallback) {
    const auto characters = std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; });  // of UTF-8
    return characters >= fewestCharacters ? text : MutilLanguage::getStringWithKeyNormal(fallback);
}
}  // namespace

void PopupRateCtl::onclickStar(int count) {
    countStar = count;
    for (int i = 0; i < std::ssize(stars); ++i) stars[size_t(i)]->SetShown(i < count);
}

void PopupRateCtl::onClickRate() {
    if (countStar > 0) FIRhelper::logEvent(Format("game_rate_{0}", countStar));
    if (countStar > 3) GameHelper::rate();
    hasRated = true;
    onClose();
}

void PopupNoConnectionCtr::show(const std::string& ti, const std::string& msg) {
    title->SetText(OrDefault(ti, 6, defaultTitle));
    msgtxt->SetText(OrDefault(msg, 6, defaultMessage));
}

// The notice may come before the game has chosen the player's language.
void UpdateGameController::Awake() {
    MutilLanguage::Instance().OnLanguageChanged.Add(this, &UpdateGameController::FillTexts);
}

void UpdateGameController::showUpdate(int verup, int status, const std::string& gameid, const std::string& link,
                                      const std::string& title, const std::string& des) {
    // A notice for a build below the running one is dropped before it overwrites anything stored.
    if (verup < buildNumber) return;
    statusUpdate = status;
    gameidUpdate = gameid;
    linkUpdate = link;
    titleUpdate = title;
    desUpdate = des;
    FillTexts();
    btClose->SetShown(status != 2);
    object->Parent()->Show();
    object->Show();
}

void UpdateGameController::FillTexts() {
    txtTitle->SetText(OrDefault(titleUpdate, 4, defaultTitle));
    txtDes->SetText(OrDefault(desUpdate, 4, defaultDescription));
}

void UpdateGameController::onClickUpdate() {
    // With status 1 the notice closes before the player leaves; with any other it still stands on
    // return.
    if (statusUpdate == 1) onclickClose();
    // A link of under four characters counts as none, and the store page of gameidUpdate opens
    // instead.
    if (linkUpdate.size() >= 4)
        GameHelper::gotoLink(linkUpdate);
    else
        GameHelper::gotoStore(gameidUpdate);
}

void UpdateGameController::onclickClose() {
    object->Hide();
    object->Parent()->Hide();
}
