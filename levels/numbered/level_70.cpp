// Level/Level70: The lift that would not go: lost things on two floors, a lift that sticks, and a phone that shows the
// invisible.
#include <utility>

#include "core/audio/audio_ctrl.h"
#include "engine/animation/tween.h"
#include "levels/shared/find_list_level.h"

// Runs a find-list level around a lift and a phone that read each other's state. The first tap on
// the lift shuts its doors and, if no ride has begun by then, sets off a looping alarm. UpFloor
// starts the ride, which counts up the display, reveals the things upstairs and opens the doors.
// The phone toggles its screen, and what else appears with it depends on whether the doors were
// tapped and whether the lift has arrived.
class Level_70 : public FindListLevel {
  public:
    Level_70() { listAtWin = ListAtEnd::Started; }
};
COMPONENT(Level_70, FindListLevel)

class Level70_ItemTap : public FindListTap {};
COMPONENT(Level70_ItemTap, FindListTap)

class Level70_PhoneTap;

class Level70_Evelator : public Item::ItemTap {
  public:
    bool firstClose = true;  // the doors have not closed yet
    Ref<Level70_PhoneTap> level70_PhoneTap;
    Ref<Object> leftDoor, leftDoorClosePos, leftDoorOpenPos;
    Ref<Object> rightDoor, rightDoorClosePos, rightDoorOpenPos;
    Ref<Object> upImage;
    std::vector<Ref<Object>> numbers;  // the floor display's digits, in counting order
    Ref<Object> errorNoti;
    Ref<Collider> closeCollider;
    Sound::Clip doorSound, errorSound, upFloorSound, evelatorOpenSound;

    void TapOn() override;
    Routine FirstClose();
    // Sets the flag before the ride starts, so a FirstClose still waiting on the doors gives up
    // its alarm. An alarm already sounding is not stopped here; that takes StopErrorEvelatorSound.
    void UpFloor() {
        hasLeft = true;
        Ride();
    }
    void StopErrorEvelatorSound() {
        // Clearing the flag while reading it makes repeated calls, or a call with no alarm on, do
        // nothing.
        if (std::exchange(isAlarmOn, false)) AudioCtrl::Instance().StopSoundLoop(errorSound);
    }

    FIELDS(Level70_Evelator, firstClose, level70_PhoneTap, leftDoor, leftDoorClosePos, leftDoorOpenPos, rightDoor,
           rightDoorClosePos, rightDoorOpenPos, upImage, numbers, errorNoti, closeCollider, doorSound, errorSound,
           upFloorSound, evelatorOpenSound)
    REQUIRED(Level70_Evelator, level70_PhoneTap, leftDoor, leftDoorClosePos, leftDoorOpenPos, rightDoor,
             rightDoorClosePos, rightDoorOpenPos, upImage, errorNoti, closeCollider)
    OPERATIONS(Level70_Evelator, FirstClose, UpFloor, StopErrorEvelatorSound)

  private:
    Routine Ride();
    Tween SlideDoors(const Object& leftPlace, const Object& rightPlace);
    void ShowNumber(size_t index, bool shown);

    bool hasLeft = false, isAlarmOn = false;
};

class Level70_PhoneTap : public Item::ItemTap {
  public:
    Ref<Object> phoneScreen;
    Ref<Object> ghostHand;    // on the screen while the lift is stuck
    Ref<Object> altar, rope;  // appear when the lift arrives
    Ref<Object> monsterHand;  // jumps out when the phone is first put away upstairs
    Ref<Object> doll;         // on the screen after CheckForDoll
    std::vector<Ref<Object>> secondFloorObjects;
    Ref<Level70_Evelator> level70_Evelator;
    Sound::Clip jumpscaredSound, phoneOnOffSound, dollSound;

    bool isAt2ndFloor = false, canShowDoll = false, isShowingPhone = false;
    bool showedJumscared = false, firstShowDoll = true;

    void TapOn() override;
    /// Lets the doll be seen from now on.
    void CheckForDoll();
    // Called both when the phone is toggled and when the doors have shut, since either can happen
    // last.
    void CheckAfterCloseDoor() { ghostHand->SetShown(isShowingPhone && !level70_Evelator->firstClose); }

    FIELDS(Level70_PhoneTap, phoneScreen, ghostHand, altar, rope, monsterHand, doll, secondFloorObjects,
           level70_Evelator, jumpscaredSound, phoneOnOffSound, dollSound)
    REQUIRED(Level70_PhoneTap, phoneScreen, ghostHand, altar, rope, monsterHand, doll, level70_Evelator)
    OPERATIONS(Level70_PhoneTap, TapOn, CheckForDoll)

  private:
    void RefreshDoll();
};

// The lift

void Level70_Evelator::TapOn() {
    // Only the first tap gets past this; the flag is cleared at the tap, before the doors have
    // moved.
    if (!std::exchange(firstClose, false)) return;
    closeCollider->Off();
    FirstClose();
}

Routine Level70_Evelator::FirstClose() {
    co_await SlideDoors(*leftDoorClosePos, *rightDoorClosePos);
    co_await Seconds(1);
    auto level = object->GetAbove<Level>();
    if (hasLeft || (level && level->IsEnding())) co_return;  // nobody would stop the alarm
    isAlarmOn = true;
    AudioCtrl::Instance().PlaySoundWithLoop(errorSound, 1);
    errorNoti->Show();
    ShowNumber(0, false);
    level70_PhoneTap->CheckAfterCloseDoor();
}

Routine Level70_Evelator::Ride() {
    co_await Seconds(1);
    errorNoti->Hide();
    ShowNumber(0, true);
    co_await Seconds(1);
    AudioCtrl::Instance().PlayOneShot(upFloorSound);
    upImage->Show();
    co_await Seconds(1);
    // Digit 0 was switched back on above, so counting starts at 1. With three digits, 1 replaces 0
    // and 2 replaces 1, each staying a second before the ride goes on; with one digit the loop is
    // skipped.
    for (size_t floor = 1; floor < numbers.size(); ++floor) {
        ShowNumber(floor - 1, false);
        ShowNumber(floor, true);
        co_await Seconds(1);
    }

    const std::array upstairs{level70_PhoneTap->altar, level70_PhoneTap->rope};
    for (auto& thing : upstairs) thing->Show();
    upImage->Hide();
    AudioCtrl::Instance().PlayOneShot(evelatorOpenSound);
    co_await SlideDoors(*leftDoorOpenPos, *rightDoorOpenPos);
    // Set only once the doors have slid open, so a phone tap during the ride still takes the
    // downstairs path and cannot bring out the monster's hand.
    level70_PhoneTap->isAt2ndFloor = true;
    // The things are shown before the doors open, but their colliders are enabled only afterwards.
    for (auto& thing : upstairs)
        if (auto collider = thing->Get<Collider>()) collider->SetEnabled(true);
}

Tween Level70_Evelator::SlideDoors(const Object& leftPlace, const Object& rightPlace) {
    AudioCtrl::Instance().PlayOneShot(doorSound);
    // Not awaited: both doors take one second, so waiting for the returned right-hand tween covers
    // the left one too.
    MoveTo(*leftDoor, leftPlace.Position(), 1);
    return MoveTo(*rightDoor, rightPlace.Position(), 1);
}

void Level70_Evelator::ShowNumber(size_t index, bool shown) {
    // Covers a list that is too short as well as an empty entry; the error is logged and the ride
    // carries on.
    if (index >= numbers.size() || !numbers[index]) return LogError(object->Path() + ": a floor number is missing");
    numbers[index]->SetShown(shown);
}

// The phone

void Level70_PhoneTap::TapOn() {
    AudioCtrl::Instance().PlayOneShot(phoneOnOffSound, 0.5f);
    isShowingPhone = !isShowingPhone;
    phoneScreen->SetShown(isShowingPhone);
    if (!isAt2ndFloor) return CheckAfterCloseDoor();

    // The screen is tested first, so switching the phone on does not use up the scare. If it was
    // already on during the ride, the first tap upstairs puts it away and triggers the hand at
    // once.
    if (!isShowingPhone && !std::exchange(showedJumscared, true)) {
        AudioCtrl::Instance().PlayOneShot(jumpscaredSound);
        monsterHand->Show();
    }
    for (auto& hidden : secondFloorObjects)
        if (hidden) hidden->SetShown(isShowingPhone);
    RefreshDoll();
}

void Level70_PhoneTap::CheckForDoll() {
    canShowDoll = true;
    RefreshDoll();
}

void Level70_PhoneTap::RefreshDoll() {
    const bool isSeen = isShowingPhone && canShowDoll;
    doll->SetShown(isSeen);
    // The flag is spent only when the doll is really visible, so if CheckForDoll runs with the
    // screen off, the sound waits until the phone is next switched on upstairs.
    if (isSeen && std::exchange(firstShowDoll, false)) AudioCtrl::Instance().PlayOneShot(dollSound);
}

COMPONENT(Level70_Evelator, Item::ItemTap)
COMPONENT(Level70_PhoneTap, Item::ItemTap)
