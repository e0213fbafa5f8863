/*
 * Draws one skin of the chooser and answers a tap on it. Initialize comes first, as it stores the
 * skin that the other methods read; Reload then draws its state. A tap selects an earned skin at
 * once, otherwise it offers an ad, and Earn adds one step of progress. Both paths end in the
 * owner's callback, as nothing here calls Reload after a change.
 */
#include "ui/menu/ui_skin.h"

#include "core/davir_game_ctrl.h"
#include "core/player/user_data.h"
#include "engine/base/format.h"
#include "sdk/analytics/fir_helper.h"
#include "ui/common/ui_extention.h"
#include "ui/common/ui_sounds.h"

void UISkin::Initialize(const DataOfSkin& data, std::function<void()> onChoseSkinCallback) {
    dataOfSkin = data;
    UserData::TryLoadSkinsProgress(data.Id + 1);
    callback = std::move(onChoseSkinCallback);
    skinImage->art = data.Icon;
    UIExtention::SetValue(characterName.Get(), data.Name);
    // Taking the handler off first keeps a repeated Initialize from answering one tap twice.
    btn->clicked.Remove(this);
    btn->clicked.Add(this, &UISkin::OnButtonClick);
}

// An Id without an entry counts as no progress. The sign is tested before the cast, which would
// turn -1 into a huge index.
int UISkin::Progress() const {
    auto& progress = UserData::CachedSkinsProgress();
    return dataOfSkin.Id >= 0 && size_t(dataOfSkin.Id) < progress.size() ? progress[size_t(dataOfSkin.Id)] : 0;
}

void UISkin::Reload() {
    const bool isSelected = UserData::SelectedSkin == dataOfSkin.Id, isEarned = Progress() >= dataOfSkin.Requirement;
    tick->SetShown(isSelected);
    btn->object->SetShown(!isSelected);
    selectBtnImg->SetShown(isEarned);
    selectTxt->SetShown(isEarned);
    adBtnImg->SetShown(!isEarned);
    adTxt->object->SetShown(!isEarned);
    UIExtention::SetValue(adTxt.Get(), Format("{0}/{1}", Progress(), dataOfSkin.Requirement));
}

void UISkin::OnButtonClick() {
    UISounds::Tap();
    if (Progress() >= dataOfSkin.Requirement) return Select();
    Ref<UISkin> self = this;
    auto earn = [self] {
        if (self) self->Earn();
    };
    DavirGameCtrl::Instance->ShowAdsGift("get_skin", earn, {});
}

// With Requirement 3 and two ads watched, this ad makes 3 and selects the skin without another
// tap. Progress is read again after the save, so the order matters.
void UISkin::Earn() {
    FIRhelper::logEvent(Format("get_skin_{0}", dataOfSkin.Id));
    UserData::SaveUserSkinsProcess(dataOfSkin.Id, Progress() + 1);
    if (Progress() >= dataOfSkin.Requirement) UserData::SelectedSkin = dataOfSkin.Id;
    if (callback) callback();
}

void UISkin::Select() {
    UserData::SelectedSkin = dataOfSkin.Id;
    if (callback) callback();
}

COMPONENT(UISkin, Component)
