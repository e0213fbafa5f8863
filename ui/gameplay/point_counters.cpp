#include "ui/gameplay/point_counters.h"

#include "core/davir_game_ctrl.h"
#include "core/player/user_data.h"
#include "ui/common/ui_extention.h"

void PointBadge::UpdateLogic() {
    const int points = Points();
    countText->SetText(std::to_string(points));
    addObj->SetShown(points <= 0);
    countHintObj->SetShown(points > 0);
}

int UIHint::Points() const { return UserData::HintPoints(); }
int UIAnswers::Points() const { return UserData::QuestionPoints; }

void UIHintCounter::Awake() {
    UserData::OnChangeUserHintPoints.Add(this, [this](int points) { UpdateTextValue(points); });
}
void UIHintCounter::OnEnable() { UpdateTextValue(UserData::HintPoints()); }

void UIHintCounter::UpdateTextValue(int value) {
    const bool isEmpty = value == 0 && disableIfEqualZero;
    const bool isOffer = isEmpty && DavirGameCtrl::gameModeState() == GameModeState::HomeDecor;
    if (watchAds) watchAds->SetShown(isOffer);
    text->object->SetShown(!isOffer);
    UIExtention::SetValue(text.Get(), isEmpty ? "" : "x" + std::to_string(value));
}

void ActiveObjHint::Show() { object->SetShown(!DavirGameCtrl::Instance->CheckHint()); }

COMPONENT(PointBadge, Component)
COMPONENT(UIHint, PointBadge)
COMPONENT(UIAnswers, PointBadge)
COMPONENT(UIHintCounter, Component)
COMPONENT(ActiveObjHint, Component)
