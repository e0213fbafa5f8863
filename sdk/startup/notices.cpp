/*
 * Keeps three popups over the game: rating, no connection and update. Notices makes a view from
 * its template on first use, stores the reference and shows the same object afterwards; the close
 * handlers hide it instead of destroying it, so the reference stays usable. The parents must be
 * set before the first notice. The stored flag hasRated links the popup to Notices: onClickRate
 * sets it, and showRate then refuses.
 */
#include "sdk/startup/notices.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "engine/platform/http.h"
#include "engine/scene/template.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/build_number.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/play_sessions.h"
#include "sdk/foundation/sdk_util.h"

COMPONENT(PopupRateCtl, Component)
COMPONENT(PopupNoConnectionCtr, Component)
COMPONENT(UpdateGameController, Component)

namespace {
Setting<std::string> ratingLevels{"mem_lv_showrate", ",4,22,41,"};
Setting<int> offlineSessions{"cf_count_open_checkcon", 10};
Setting<int> offlineLevels{"cf_lv_checkcon", 50};

/// A text that is too short gives way to the fallback; without one, the label keeps what it shows.
void Fill(Label& label, const std::string& text, int fewestCharacters, const TextKey& fallback) {
    // Continuation bytes of UTF-8 have the form 10xxxxxx, so the mask turns them into 0x80 and
    // they are left out. An "é" of two bytes counts once.
    const auto characters = std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; });  // of UTF-8
    if (characters >= fewestCharacters)
        label.SetText(text);
    else if (!fallback.empty())
        label.SetText(MutilLanguage::getStringWithKeyNormal(fallback));
}
}  // namespace

void PopupRateCtl::onclickStar(int count) {
    countStar = count;
    if (Rate) Rate->interactable = count > 0;
    // With a count of 3, the stars 0 to 2 are lit and the rest hidden. OnEnable passes 0, which
    // clears them all.
    for (int i = 0; i < std::ssize(stars); ++i) stars[size_t(i)]->SetShown(i < count);
}

void PopupRateCtl::onClickRate() {
    if (countStar > 0) FIRhelper::logEvent(Format("game_rate_{0}", countStar));
    if (countStar > 3) GameHelper::rate();
    hasRated = true;
    onClose();
}

void PopupRateCtl::onClose() {
    object->Hide();
    // The member is emptied before the call, so a callback that asks for the rating again can
    // store a new one without losing it.
    if (auto closed = std::exchange(onClosed, {})) closed();
}

void PopupNoConnectionCtr::show(const std::string& ti, const std::string& msg) {
    Fill(*title, ti, 6, defaultTitle);
    Fill(*msgtxt, msg, 6, defaultMessage);
}

// The notice may come before the game has chosen the player's language.
void UpdateGameController::Awake() {
    MutilLanguage::Instance().OnLanguageChanged.Add(this, &UpdateGameController::FillTexts);
}

void UpdateGameController::showUpdate(int verup, int status, const std::string& gameid, const std::string& link,
                                      const std::string& title, const std::string& des) {
    // On build 120, version 120 stops here and 121 goes on.
    if (verup <= buildNumber) return;
    statusUpdate = status;
    gameidUpdate = gameid;
    linkUpdate = link;
    titleUpdate = title;
    desUpdate = des;
    FillTexts();
    btClose->SetShown(status != 2);
    // onclickClose hides the parent too, so both must be shown again.
    object->Parent()->Show();
    object->Show();
}

// Runs from showUpdate and again at each change of language, so it works from the stored texts
// alone.
void UpdateGameController::FillTexts() {
    // A longer text would not fit, however small.
    constexpr size_t longestTitle = 100, longestDescription = 600;
    Fill(*txtTitle, SdkUtil::Shortened(titleUpdate, longestTitle), 4, defaultTitle);
    Fill(*txtDes, SdkUtil::Shortened(desUpdate, longestDescription), 4, defaultDescription);
}

void UpdateGameController::onClickUpdate() {
    if (statusUpdate == 1) onclickClose();
    if (linkUpdate.size() >= 4)
        GameHelper::gotoLink(linkUpdate);
    else
        GameHelper::gotoStore(gameidUpdate);
}

void UpdateGameController::onclickClose() {
    object->Hide();
    object->Parent()->Hide();
}

Object& OpenView(const char* view, Object& parent) {
    Object* made = Instantiate(Format("views/Popup/{0}.yaml", view), parent);
    if (!made) throw std::runtime_error(Format("the view {0} cannot be opened", view));
    return *made;
}

template <class Popup>
Popup& Notices::ShowKept(Ref<Popup>& kept, const char* view) {
    // If OpenView throws, the reference stays empty and the next call tries again.
    if (!kept) kept = OpenView(view, *parent).template Get<Popup>();
    const float scale = SdkUtil::isiPad() ? 0.9f : 1;
    kept->object->Children().at(0)->SetLocalScale({scale, scale});
    kept->object->Show();
    return *kept;
}

bool Notices::showRate(std::function<void()> onClosed) {
    if (PopupRateCtl::hasRated) return false;
    // A callback still waiting from an earlier call is replaced without being called.
    ShowKept(ratePopControl, "PopupRate").onClosed = std::move(onClosed);
    return true;
}

bool Notices::isShowRate(int level) {
    // The commas on both sides make whole numbers match: in ",4,22,41," level 22 is found, but
    // level 2 is not. They also let a list without outer commas work.
    return ("," + ratingLevels.Get() + ",").find(Format(",{0},", level)) != std::string::npos;
}

bool Notices::checkConnection(const std::string& title, const std::string& msg) {
    if (Http::NetworkReachability() != Reachability::None) return true;
    // Both counts must be below their limits: with 10 and 50, session 9 at level 49 passes, while
    // session 10 or level 50 brings the popup.
    if (PlaySessions::Instance->counSessionGame < offlineSessions && GameRes::LevelCommon() < offlineLevels)
        return true;
    showPopupNotConnection(title, msg);
    return false;
}

void Notices::showPopupNotConnection(const std::string& title, const std::string& msg) {
    ShowKept(PopupLoseConnection, "PopupNotConnection").show(title, msg);
}

void Notices::showUpdate(int verup, int status, const std::string& gameid, const std::string& link,
                         const std::string& title, const std::string& des) {
    if (!updateGameController)
        updateGameController = OpenView("PopupUpdate", *updateParent).Get<UpdateGameController>();
    updateGameController->showUpdate(verup, status, gameid, link, title, des);
}

void Notices::hideUpdate() {
    // Closes a notice of status 2 as well, since onclickClose does not look at the status.
    if (updateGameController) updateGameController->onclickClose();
}
