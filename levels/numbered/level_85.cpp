// Level/Level85: Who may travel with whom? Pairs drop into two containers, which a swipe makes trade places. A pair
// that has fallen into the wrong ones comes back, and drops again.
#include <algorithm>
#include <cmath>
#include <utility>

#include "core/items/pressable.h"
#include "core/level/own_level.h"
#include "core/level/staged_level.h"
#include "core/scenery/plain_frame.h"
#include "core/touch/touch_pad.h"
#include "engine/animation/tween.h"
#include "engine/base/random.h"
#include "engine/graphics/picture.h"
#include "engine/scene/scene.h"

using Item::ActionForStepManager::DoAll;

/// Names a container by the side on which it starts.
enum class ObjectGetTrue : int { Left, Right };

struct SpriteInfo {
    std::shared_ptr<Art> sprite;
    ObjectGetTrue whoGet = ObjectGetTrue::Left;
    Ref<Object> figure;  // somebody who comes in place of the sprite
    FIELDS(SpriteInfo, sprite, whoGet, figure)
};

struct ItemComingInfo {
    int id = 0;                                 // of the slots that it drops into
    std::vector<SpriteInfo> spriteInfo;         // two
    Item::StepList rightActions, wrongActions;  // when it has fallen in; the next one waits for them
    Item::StepList warningActions;              // now and then, while it hangs where it would fall wrong
    bool isFree = false;                        // a mistake with it costs nothing
    bool startsWrong = false;                   // each comes over the other one's container, not anywhere
    FIELDS(ItemComingInfo, id, spriteInfo, rightActions, wrongActions, warningActions, isFree, startsWrong)
};

struct ItemFillInfo {
    int id = 0;
    Ref<Picture> itemVisual;
    ObjectGetTrue itemGetFrom = ObjectGetTrue::Left;  // whose picture fell in
    Ref<Object> wrongPlace;  // where the other container's picture lands; else in the slot, too
    Vector2 home;            // of the picture
    FIELDS(ItemFillInfo, id, itemVisual, itemGetFrom, wrongPlace)
};

/// Shows the sprite, or whoever comes in its place.
static void Present(Picture& place, const SpriteInfo& info) {
    place.art = info.sprite;
    place.SetEnabled(!info.figure);
    if (!info.figure) return;
    info.figure->SetParent(*place.object, false);
    info.figure->SetLocalPosition({});
    info.figure->Show();
}

/// The picture that is announced over one place.
class ItemComing : public Component {
  public:
    int id = 0;
    SpriteInfo itemInfo;
    Ref<Picture> itemVisualSpriteRenderer;

    void SetValue(int itemId, const SpriteInfo& info) {
        id = itemId;
        itemInfo = info;
        itemVisualSpriteRenderer->object->SetLocalPosition({});
        Present(*itemVisualSpriteRenderer, info);
        itemVisualSpriteRenderer->object->Show();
        // The side is random, so scripted plays find the picture by whose it is.
        itemVisualSpriteRenderer->object->name = info.whoGet == ObjectGetTrue::Left ? "ForLeft" : "ForRight";
    }

    FIELDS(ItemComing, itemVisualSpriteRenderer)
    REQUIRED(ItemComing, itemVisualSpriteRenderer)
};
COMPONENT(ItemComing, Component)

/// A container.
class ObjFillItem : public Component {
  public:
    Vector2 initPos;
    ObjectGetTrue objPos = ObjectGetTrue::Left;
    std::vector<ItemFillInfo> itemFillInfo;
    Item::StepList MoveActions;  // as it sets off

    void Initialize() {
        initPos = object->Position();
        for (auto& slot : itemFillInfo)
            if (slot.itemVisual) slot.home = slot.itemVisual->object->LocalPosition();
    }
    /// The picture is in its slots at once, and is seen to fall there from where it was announced.
    void HandleFill(int id, const ItemComing& coming) {
        for (auto& slot : itemFillInfo) {
            if (slot.id != id) continue;
            slot.itemGetFrom = coming.itemInfo.whoGet;
            if (slot.itemVisual) LetFall(slot, coming);
        }
    }
    /// What has fallen in jumps back to where it was announced.
    void GiveBack(int id, const ItemComing& coming) {
        constexpr float height = 0.6f;
        for (auto& slot : itemFillInfo) {
            if (slot.id != id || !slot.itemVisual) continue;
            JumpTo(*slot.itemVisual->object, coming.itemVisualSpriteRenderer->object->Position(), height, 1,
                   returnSeconds);
        }
    }
    void Clear(int id) {
        for (auto& slot : itemFillInfo)
            if (slot.id == id && slot.itemVisual) slot.itemVisual->object->Hide();
    }
    bool IsAllItemCorrect() const {
        return std::ranges::all_of(itemFillInfo, [this](auto& slot) { return slot.itemGetFrom == objPos; });
    }
    Tween MovingObj(Vector2 place, float timeMoving) {
        DoAll(*this, MoveActions);
        return MoveTo(*object, place, timeMoving);
    }
    bool IsInDefaultPos() const { return Distance(object->Position(), initPos) < 1e-5f; }

    static constexpr float fallSeconds = 0.7f, returnSeconds = 0.6f;

    FIELDS(ObjFillItem, objPos, itemFillInfo, MoveActions)

  private:
    void LetFall(ItemFillInfo& slot, const ItemComing& coming) {
        const Picture& announced = *coming.itemVisualSpriteRenderer;
        Object& thing = *slot.itemVisual->object;
        const bool isWrong = slot.itemGetFrom != objPos && slot.wrongPlace;
        const Vector2 place = isWrong ? slot.wrongPlace->LocalPosition() : slot.home;
        Present(*slot.itemVisual, coming.itemInfo);
        thing.Show();
        thing.SetPosition(announced.object->Position());
        MoveLocalTo(thing, place, fallSeconds).Ease(Ease::OutBounce);
    }
};
COMPONENT(ObjFillItem, Component)

class SwapController : public Component {
  public:
    Ref<ObjFillItem> leftObj, rightObj;    // by where they start
    Ref<ObjFillItem> currLeft, currRight;  // by where they are, or are going
    bool isSwaping = false;
    bool isFingerBusy = false;  // with something else

    void Initialize() {
        isSwaping = false;
        leftObj->Initialize();
        rightObj->Initialize();
        ChangePos(true);
    }
    void UpdateLogic() {
        if (!isSwaping && !isFingerBusy && std::abs(TouchPad::direction.x) == 1) SwapPosition();
    }
    void SwapPosition() {
        ChangePos(!leftObj->IsInDefaultPos());
        SetPos4Obj(*currLeft, leftObj->initPos);
        SetPos4Obj(*currRight, rightObj->initPos);
    }
    /// Gives out the roles; moves nothing.
    void ChangePos(bool isReset2Default) {
        currLeft = isReset2Default ? leftObj : rightObj;
        currRight = isReset2Default ? rightObj : leftObj;
    }

    FIELDS(SwapController, leftObj, rightObj)
    REQUIRED(SwapController, leftObj, rightObj)

  private:
    void SetPos4Obj(ObjFillItem& container, Vector2 place) {
        isSwaping = true;
        container.MovingObj(place, 1).OnDone(this, [this] { isSwaping = false; });
    }
};
COMPONENT(SwapController, Component)

/// A touch pad over the whole scene, which leaves taps to the figures below it.
class SwapPad : public TouchPad {
  public:
    bool TakesPress() const override { return false; }
    /// Only an exactly level direction swaps, and no finger moves so: one within 30 degrees is reported as level.
    void FixedUpdate() override {
        constexpr float nearlyLevel = 0.866f;
        TouchPad::FixedUpdate();
        if (std::abs(direction.x) >= nearlyLevel) direction = {std::copysign(1.f, direction.x), 0};
    }
    void OnDisable() override {
        TouchPad::OnDisable();
        ResetTouchPad();  // the direction is shared: a finger that was still down must not swap in the next level
    }
};
COMPONENT(SwapPad, TouchPad)

/// The sorting game. It runs by itself, and stands still while a level around it is not being played.
class LevelSwap : public Component {
  public:
    Ref<SwapController> swapController;
    Ref<ItemComing> leftItem, rightItem;
    Ref<Object> glassComing;  // grows until the pictures drop
    float firstWait = 1;      // seconds before it grows for the first time
    float delayReset = 0;     // seconds from its full size to the drop
    float maxValueScale = 1;
    float speedComing = 0;  // scale a plain frame
    float valueScale = 0;
    float leastScale = 0;          // from which it grows each time
    bool wrongOnesReturn = false;  // else they stay, and the end tells whether all is right
    Item::StepList returnActions;  // before they do
    Item::StepList nextActions;    // when the next pair has been announced
    std::vector<ItemComingInfo> itemComingInfo;
    Ref<Object> swipeCue, dropCue;  // of them, the one that would help is shown until the first drop

    Event<int, bool> Dropped;  // the item's index, and whether it fell into the right containers
    Event<bool> Finished;      // after the last drop, whether all is right

    /// What is announced drops at once.
    void DropNow() {
        if (IsReadyToDrop()) dropping = Drop();
    }

    /// Which of the announced pictures hangs there, if they can drop now.
    ItemComing* HangingAt(Vector2 place) const {
        constexpr float reach = 0.75f;
        auto isThere = [&](const ItemComing& item) {
            return Distance(item.itemVisualSpriteRenderer->object->Position() + Vector2{0, reach / 2}, place) < reach;
        };
        if (!IsReadyToDrop()) return nullptr;
        return isThere(*leftItem) ? leftItem.Get() : isThere(*rightItem) ? rightItem.Get() : nullptr;
    }
    /// Somebody holds it in his hand, and lets it go there: in the air it swings back, or both drop, each on its side.
    void LetGo(ItemComing& held, Vector2 place) {
        constexpr float air = 0.4f;
        if (!IsReadyToDrop() || place.y > air)
            return void(MoveLocalTo(*held.itemVisualSpriteRenderer->object, {}, 0.3f));
        auto& aimedAt = place.x < 0 ? leftItem : rightItem;
        if (&*aimedAt != &held) Announce(SpriteInfo(rightItem->itemInfo), SpriteInfo(leftItem->itemInfo));
        aimedAt->itemVisualSpriteRenderer->object->SetPosition(place);
        DropNow();
    }

    /// Whether each would get his own if it dropped now.
    bool IsReady() const { return IsReadyToDrop() && WillFallRight(); }

    void Start() override {
        const bool hasPairs = std::ranges::all_of(itemComingInfo, [](auto& one) { return one.spriteInfo.size() >= 2; });
        if (itemComingInfo.empty() || !hasPairs) {
            LogError(object->Path() + ": it needs items, with two pictures each");
            return SetEnabled(false);
        }
        swapController->Initialize();
        currTime = firstWait;
        defaultValScale = glassComing->LocalScale();
        SetValue4ItemComing();
    }
    void Update() override {
        if (!OwnLevel::IsPlaying(*object)) return;
        if (endLevel) return FinishLevel();
        if (isReturning) return;
        if (OwnLevel::IsInputOn(*object)) swapController->UpdateLogic();
        ShowCue();
        WarnNowAndThen();
        currTime -= gameTime.delta;
        if (currTime > 0 || dropping.IsRunning() || swapController->isFingerBusy) return;
        valueScale = std::max(valueScale, leastScale) + speedComing * gameTime.delta / secondsOfPlainFrame;
        if (glassComing->LocalScale().x >= maxValueScale)
            dropping = Drop();
        else
            glassComing->SetLocalScale({valueScale, valueScale});
    }

    FIELDS(LevelSwap, swapController, leftItem, rightItem, glassComing, firstWait, delayReset, maxValueScale,
           speedComing, valueScale, leastScale, wrongOnesReturn, returnActions, nextActions, itemComingInfo, swipeCue,
           dropCue)
    REQUIRED(LevelSwap, swapController, leftItem, rightItem, glassComing)
    OPERATIONS(LevelSwap, DropNow)

  private:
    Routine Drop() {
        co_await Seconds(delayReset);
        while (!OwnLevel::IsPlaying(*object)) co_await NextFrame();
        glassComing->SetLocalScale(defaultValScale);
        currTime = 1;
        valueScale = 0;
        auto& item = itemComingInfo[count];
        const bool isRight = WillFallRight();
        isReturning = !isRight && wrongOnesReturn;
        HandleFillItem();
        Dropped(int(count), isRight);
        if (isReturning) {
            auto level = item.isFree ? nullptr : object->GetAbove<StagedLevel>();
            const bool isLost = level && level->BeginEnding(LevelResult::Lose);
            co_await DoAll(*this, item.wrongActions);
            if (isLost) co_return void(level->ActEnding());
            co_await DoAll(*this, returnActions);
            swapController->currLeft->GiveBack(item.id, *leftItem);
            swapController->currRight->GiveBack(item.id, *rightItem);
            co_await Seconds(ObjFillItem::returnSeconds);
            Announce(leftItem->itemInfo, rightItem->itemInfo);
            isReturning = false;
            co_return;
        }
        co_await DoAll(*this, item.rightActions);
        endLevel = count + 1 == itemComingInfo.size();
        if (endLevel) co_return;
        ++count;
        SetValue4ItemComing();
        co_await DoAll(*this, nextActions);
    }
    void SetValue4ItemComing() {
        const ItemComingInfo& item = itemComingInfo[count];
        auto left = size_t(RandomInt(0, 1));
        if (item.startsWrong) left = item.spriteInfo[0].whoGet == swapController->currLeft->objPos ? 1 : 0;
        Announce(item.spriteInfo[left], item.spriteInfo[1 - left]);
    }
    void Announce(SpriteInfo left, SpriteInfo right) {
        const int id = itemComingInfo[count].id;
        swapController->leftObj->Clear(id);
        swapController->rightObj->Clear(id);
        leftItem->SetValue(id, left);
        rightItem->SetValue(id, right);
    }
    bool IsReadyToDrop() const {
        return OwnLevel::IsPlaying(*object) && !endLevel && !dropping.IsRunning() && glassComing->IsActive();
    }
    bool WillFallRight() const { return leftItem->itemInfo.whoGet == swapController->currLeft->objPos; }
    void ShowCue() {
        const bool isNeeded = count == 0 && IsReadyToDrop() && !swapController->isSwaping;
        if (swipeCue) swipeCue->SetShown(isNeeded && !IsReady());
        if (dropCue) dropCue->SetShown(isNeeded && IsReady());
    }
    void WarnNowAndThen() {
        constexpr float atFirst = 0.4f, pause = 2;
        const bool isWrong = IsReadyToDrop() && !swapController->isSwaping && !WillFallRight();
        untilWarning = isWrong ? untilWarning - gameTime.delta : atFirst;
        if (untilWarning > 0) return;
        untilWarning = pause;
        DoAll(*this, itemComingInfo[count].warningActions);
    }
    void HandleFillItem() {
        const int id = itemComingInfo[count].id;
        swapController->currLeft->HandleFill(id, *leftItem);
        swapController->currRight->HandleFill(id, *rightItem);
        for (auto& item : {leftItem, rightItem}) {
            Object& announced = *item->itemVisualSpriteRenderer->object;
            announced.Hide();
            announced.SetLocalPosition({});  // a finger may have moved it: what returns goes where it hung
        }
    }
    void FinishLevel() { Finished(swapController->currLeft->IsAllItemCorrect()); }

    float currTime = 1;  // seconds until it grows
    Vector2 defaultValScale;
    size_t count = 0;  // the current item
    float untilWarning = 0;
    bool endLevel = false, isReturning = false;
    Handle dropping;
};
COMPONENT(LevelSwap, Component)

/// Lets a finger take what hangs there down to the container that is to get it.
class TakeDown : public PointerReader {
  public:
    Ref<LevelSwap> levelSwap;

    TakeDown() { needsInput = true; }
    void Pressed(Vector2 place) override {
        held = levelSwap->HangingAt(place);
        levelSwap->swapController->isFingerBusy = bool(held);
        start = place;
    }
    void Held(Vector2 place) override {
        constexpr float tap = 0.25f;
        hasMoved = held && (hasMoved || Distance(place, start) > tap);
        if (hasMoved) held->itemVisualSpriteRenderer->object->SetPosition(place - Vector2{0, 0.3f});
    }
    void Released(Vector2 place, bool isCancelled) override {
        levelSwap->swapController->isFingerBusy = false;
        if (hasMoved)
            levelSwap->LetGo(*held, isCancelled ? start : place);
        else if (held && !isCancelled)
            levelSwap->DropNow();
        held = nullptr;
        hasMoved = false;
    }

    FIELDS(TakeDown, levelSwap)
    REQUIRED(TakeDown, levelSwap)

  private:
    Ref<ItemComing> held;
    Vector2 start;
    bool hasMoved = false;
};
COMPONENT(TakeDown, PointerReader)

/// Hosts a LevelSwap: the bar counts the pairs that fell right, and the last drop ends the level.
class Level_85 : public StagedLevel {
  public:
    Ref<LevelSwap> levelSwap;
    std::vector<Hint> hints;     // one for each item
    Hint readyHint;              // while there is nothing left to do but let the pictures drop
    Item::StepList dropActions;  // at every drop

    void Initialize() override {
        levelLength = int(levelSwap->itemComingInfo.size());
        StagedLevel::Initialize();
        levelSwap->Dropped.Add(this, [this](int index, bool isRight) { OnDropped(index, isRight); });
        levelSwap->Finished.Add(this, [this](bool isAllRight) { isAllRight ? Win() : Lose(); });
    }
    std::vector<Hint*> GetHints() override {
        std::vector<Hint*> offered;
        for (auto& hint : hints)
            if (auto one = hint.OrNone()) offered.push_back(one);
        return offered;
    }
    Hint* GetHint() override {
        auto ready = readyHint.OrNone();
        return ready && levelSwap->IsReady() ? ready : StagedLevel::GetHint();
    }

    FIELDS(Level_85, levelSwap, hints, readyHint, dropActions)
    REQUIRED(Level_85, levelSwap)

  private:
    void OnDropped(int index, bool isRight) {
        if (isRight && size_t(index) < hints.size()) hints[size_t(index)].SetIsPassed(true);
        if (isRight) CountPoint();
        DoAll(*this, dropActions);
    }
};
COMPONENT(Level_85, StagedLevel)
