/*
 * Keeps the hint and answer counts on screen in step with the player's data, in two ways. The
 * badges poll: Update asks the subclass for its points and whether help is free, then picks what
 * to show. The counter listens for changes of the hint points instead, and reads them again
 * whenever it is enabled.
 */
#include "ui/gameplay/point_counters.h"

#include "core/davir_game_ctrl.h"
#include "core/level/level.h"
#include "core/player/user_data.h"
#include "ui/common/ui_extention.h"

void PointBadge::Update() {
    constexpr double secondsBetween = 0.25;  // what is free depends on the whole scene: too much to ask in every frame
    if (gameTime.now < nextLook) return;
    nextLook = gameTime.now + secondsBetween;
    const int points = Points();
    const bool isFree = IsFree();
    countText->SetText(std::to_string(points));
    // Exactly one of the three objects is shown. Being free wins over the number, so a free badge
    // with 0 points shows no offer.
    freeObj->SetShown(isFree);
    addObj->SetShown(!isFree && points <= 0);
    countHintObj->SetShown(!isFree && points > 0);
}

int UIHint::Points() const { return UserData::HintPoints(); }
bool UIHint::IsFree() const {
    auto level = DavirGameCtrl::CurrentLevel();
    return level && level->IsStarted() && DavirGameCtrl::Instance->WasHelpTold();
}

int UIAnswers::Points() const { return UserData::QuestionPoints; }
bool UIAnswers::IsFree() const { return DavirGameCtrl::Instance->LevelCtrl->HasShowedAnswers(); }

void UIHintCounter::Awake() {
    UserData::OnChangeUserHintPoints.Add(this, [this](int points) { UpdateTextValue(points); });
}
void UIHintCounter::OnEnable() { UpdateTextValue(UserData::HintPoints()); }

void UIHintCounter::UpdateTextValue(int value) {
    // With disableIfEqualZero, 0 gives an empty text, and in HomeDecor the offer takes the place
    // of the label. Without it, 0 is written as "x0".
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
