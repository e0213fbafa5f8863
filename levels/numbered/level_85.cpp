// Level/Level85: Whose suitcase? Pairs of pictures drop into two containers, which a swipe makes trade places. Some are
// blown across as they fall. What lies in the wrong container can be thrown over; one of them goes there by itself.
#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "core/acting/gesture.h"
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
    FIELDS(SpriteInfo, sprite, whoGet)
};

struct ItemComingInfo {
    int id = 0;                          // of the slots that it drops into
    std::vector<SpriteInfo> spriteInfo;  // two
    float windFrom = -1;                 // the wind comes when glassComing is that large; below 0 never
    Item::StepList wrongActions;         // it lands in the wrong containers
    FIELDS(ItemComingInfo, id, spriteInfo, windFrom, wrongActions)
};

struct ItemFillInfo {
    int id = 0;
    Ref<Picture> itemVisual;
    ObjectGetTrue itemGetFrom = ObjectGetTrue::Left;  // whose picture fell in
    Vector2 home;                                     // of the picture
    FIELDS(ItemFillInfo, id, itemVisual, itemGetFrom)
};

/// The picture that is announced over one place.
class ItemComing : public Component {
  public:
    int id = 0;
    SpriteInfo itemInfo;
    Ref<Picture> itemVisualSpriteRenderer;

    void SetValue(int itemId, const SpriteInfo& info) {
        id = itemId;
        itemInfo = info;
        itemVisualSpriteRenderer->art = info.sprite;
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
    Item::StepList MoveActions;                 // as it sets off
    Item::StepList RightActions, WrongActions;  // as a picture begins to fall in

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
            if (slot.itemVisual) LetFall(*slot.itemVisual, coming);
        }
        Judge(coming.itemInfo.whoGet);
    }
    ItemFillInfo* Slot(int id) {
        auto slot = std::ranges::find_if(itemFillInfo, [id](auto& one) { return one.id == id; });
        return slot == itemFillInfo.end() ? nullptr : &*slot;
    }
    bool IsWrong(const ItemFillInfo& slot) const { return IsFilled(slot) && slot.itemGetFrom != objPos; }
    bool IsRight(const ItemFillInfo& slot) const { return IsFilled(slot) && slot.itemGetFrom == objPos; }
    /// Takes the picture of that slot, which flies over from there.
    void Catch(ItemFillInfo& slot, const SpriteInfo& thrown, Vector2 from) {
        constexpr float seconds = 0.6f, height = 1.6f;
        Object& thing = *slot.itemVisual->object;
        slot.itemVisual->art = thrown.sprite;
        slot.itemGetFrom = thrown.whoGet;
        thing.SetPosition(from);
        // Within the container, which may be on its way to the other side
        Change(thing, "place", 0.f, 1.f, seconds,
               [&thing, start = thing.LocalPosition(), home = slot.home](float part) {
                   thing.SetLocalPosition(Mix(start, home, part) + Vector2{0, height * 4 * part * (1 - part)});
               })
            .Ease(Ease::Linear);
        Judge(thrown.whoGet);
    }
    bool IsAllItemCorrect() const {
        return std::ranges::all_of(itemFillInfo, [this](auto& slot) { return slot.itemGetFrom == objPos; });
    }
    Tween MovingObj(Vector2 place, float timeMoving) {
        DoAll(*this, MoveActions);
        return MoveTo(*object, place, timeMoving);
    }
    bool IsInDefaultPos() const { return Distance(object->Position(), initPos) < 1e-5f; }

    FIELDS(ObjFillItem, objPos, itemFillInfo, MoveActions, RightActions, WrongActions)

  private:
    static bool IsFilled(const ItemFillInfo& slot) { return slot.itemVisual && slot.itemVisual->object->IsShown(); }
    void Judge(ObjectGetTrue whose) { DoAll(*this, whose == objPos ? RightActions : WrongActions); }
    static void LetFall(Picture& visual, const ItemComing& coming) {
        constexpr float seconds = 0.7f;
        const Picture& announced = *coming.itemVisualSpriteRenderer;
        Object& thing = *visual.object;
        const Vector2 place = thing.LocalPosition(), scale = thing.LocalScale();
        visual.art = coming.itemInfo.sprite;
        thing.Show();
        thing.SetPosition(announced.object->Position());
        thing.SetLocalScale(scale * (announced.Bounds().Size().x / visual.Bounds().Size().x));
        MoveLocalTo(thing, place, seconds).Ease(Ease::OutBounce);
        ScaleTo(thing, scale, seconds / 2);
    }
};
COMPONENT(ObjFillItem, Component)

class SwapController : public Component {
  public:
    Ref<ObjFillItem> leftObj, rightObj;    // by where they start
    Ref<ObjFillItem> currLeft, currRight;  // by where they are, or are going
    bool isSwaping = false;
    bool isFingerBusy = false;  // with something else, until it is lifted

    void Initialize() {
        isSwaping = false;
        TouchPad::onPointerUp.Add(this, [this] { isFingerBusy = false; });
        leftObj->Initialize();
        rightObj->Initialize();
        ChangePos(true);
    }
    bool IsAskedToSwap() const { return !isSwaping && !isFingerBusy && std::abs(TouchPad::direction.x) == 1; }
    void UpdateLogic() {
        if (IsAskedToSwap()) SwapPosition();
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
    float speedComing = 0;        // scale a plain frame
    float secondsToMend = 0;      // after the last drop or pause, while something lies in the wrong container
    Ref<Object> wind;             // while it is shown, each picture falls into the container under the other
    std::optional<int> restless;  // the id of an item that changes containers by itself, after every later drop
    float secondsToHop = 1;       // after that drop
    Item::StepList lastCalls;     // again and again while there is time to mend
    Item::StepList stuckActions;  // at a swipe after the last drop, when nobody changes places any more
    bool wrongOnesFidget = false;
    float valueScale = 0;
    std::vector<ItemComingInfo> itemComingInfo;
    Ref<Object> swipeCue, dropCue;  // of them, the one that would help is shown until the first drop
    Ref<Object> tossCue;  // at what lies in a wrong container: until the player throws one, and after the last drop

    Event<int, bool> Dropped;  // the item's index, and whether it fell into the right containers
    Event<bool> Exchanged;     // the pictures of an item have changed containers; whether they are right now
    Event<bool> Finished;      // every frame after the last drop, and the time to mend: whether all is right

    /// What is announced drops at once.
    void DropNow() {
        if (OwnLevel::IsPlaying(*object) && !endLevel && !dropping.IsRunning()) dropping = Drop();
    }
    /// Both pictures of this item change containers, if they lie in the wrong ones. Called at the press of a finger,
    /// which may go on to drag the thing over.
    void Toss(int id) {
        if (!OwnLevel::IsPlaying(*object)) return;
        if (id == restless) hopping.Stop();
        if (Exchange(id, true)) hasTossed = swapController->isFingerBusy = true;
    }
    /// What lies in the wrong containers jumps out of them and away, pair after pair, for so many seconds.
    void ThrowOutWrongOnes(float seconds) { throwing = ThrowOut(seconds); }
    /// Or will have, as soon as the restless one has gone after the last drop.
    bool HasWrongOnes() const {
        auto hasWrongOnes = [](const ObjFillItem& container) {
            return std::ranges::any_of(container.itemFillInfo, [&](auto& slot) { return container.IsWrong(slot); });
        };
        const bool isAboutToHop = endLevel && hopping.IsRunning();
        return isAboutToHop || hasWrongOnes(*swapController->leftObj) || hasWrongOnes(*swapController->rightObj);
    }

    /// How many pairs lie in the right containers.
    int CountRightPairs() const {
        const ObjFillItem& one = *swapController->leftObj;
        return int(std::ranges::count_if(one.itemFillInfo, [&](auto& slot) { return one.IsRight(slot); }));
    }

    /// Whether each would get his own if it dropped now, and no wind is to come.
    bool IsReady() const {
        const bool isCalm = itemComingInfo[count].windFrom <= 0 || !wind || wind->IsShown();
        return !endLevel && !dropping.IsRunning() && isCalm && WillFallRight();
    }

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
        ShowTossCue();
        if (!OwnLevel::IsPlaying(*object)) {
            secondsMended = 0;  // who comes back from a hint has yet to do what it says
            return;
        }
        if (wrongOnesFidget) FidgetWrongOnes();
        if (endLevel) return FinishLevel();
        swapController->UpdateLogic();
        ShowCue();
        currTime -= gameTime.delta;
        if (currTime > 0 || dropping.IsRunning()) return;
        valueScale += speedComing * gameTime.delta / secondsOfPlainFrame;
        const float windFrom = itemComingInfo[count].windFrom;
        if (wind && windFrom > 0 && valueScale >= windFrom && !wind->IsShown()) wind->Show();
        if (glassComing->LocalScale().x >= maxValueScale)
            dropping = Drop();
        else
            glassComing->SetLocalScale({valueScale, valueScale});
    }

    FIELDS(LevelSwap, swapController, leftItem, rightItem, glassComing, firstWait, delayReset, maxValueScale,
           speedComing, valueScale, itemComingInfo, secondsToMend, wind, restless, secondsToHop, lastCalls,
           stuckActions, wrongOnesFidget, swipeCue, dropCue, tossCue)
    REQUIRED(LevelSwap, swapController, leftItem, rightItem, glassComing)
    OPERATIONS(LevelSwap, DropNow, Toss, ThrowOutWrongOnes)

  private:
    Routine Drop() {
        co_await Seconds(delayReset);
        while (!OwnLevel::IsPlaying(*object)) co_await NextFrame();
        glassComing->SetLocalScale(defaultValScale);
        currTime = 1;
        valueScale = 0;
        endLevel = count + 1 == itemComingInfo.size();
        if (restless && itemComingInfo[count].id != restless) hopping = HopOver();
        HandleFillItem();
        if (!endLevel) ++count;
        SetValue4ItemComing();
    }
    /// Only pictures that lie in the wrong containers, or only those in the right ones.
    bool Exchange(int id, bool ifWrong) {
        auto &left = *swapController->leftObj, &right = *swapController->rightObj;
        auto one = left.Slot(id), other = right.Slot(id);
        if (!one || !other || !one->itemVisual || !one->itemVisual->object->IsShown() || !other->itemVisual)
            return false;
        if (left.IsWrong(*one) != ifWrong) return false;
        const SpriteInfo thrown{one->itemVisual->art, one->itemGetFrom};
        const Vector2 from = one->itemVisual->object->Position(), to = other->itemVisual->object->Position();
        left.Catch(*one, {other->itemVisual->art, other->itemGetFrom}, to);
        right.Catch(*other, thrown, from);
        Exchanged(ifWrong);
        return true;
    }
    Routine ThrowOut(float seconds) {
        constexpr float flight = 1.2f, height = 7.5f, below = -11, grown = 2;
        constexpr int inFront = 46;
        std::vector<std::pair<Ref<Picture>, Ref<Picture>>> pairs;
        for (auto& item : itemComingInfo) {
            auto one = swapController->leftObj->Slot(item.id), other = swapController->rightObj->Slot(item.id);
            if (one && other && swapController->leftObj->IsWrong(*one))
                pairs.emplace_back(one->itemVisual, other->itemVisual);
        }
        for (auto& [one, other] : pairs) {
            for (auto& thing : {one, other}) {
                thing->SetOrder(inFront);
                ScaleTo(*thing->object, thing->object->LocalScale() * grown, flight / 2);
                JumpTo(*thing->object, {thing->object->Position().x, below}, height, 1, flight);
            }
            co_await Seconds(seconds / float(pairs.size()));
        }
    }
    Routine HopOver() {
        co_await Seconds(secondsToHop);
        while (!OwnLevel::IsPlaying(*object)) co_await NextFrame();
        if (!Exchange(*restless, false)) co_return;
        for (auto& item : itemComingInfo)
            if (item.id == restless) DoAll(*this, item.wrongActions);
    }
    void SetValue4ItemComing() {
        const ItemComingInfo& item = itemComingInfo[count];
        const auto left = size_t(RandomInt(0, 1));
        leftItem->SetValue(item.id, item.spriteInfo[left]);
        rightItem->SetValue(item.id, item.spriteInfo[1 - left]);
        if (wind) wind->SetShown(item.windFrom == 0 && !endLevel);
    }
    /// Who gets the left picture, and who the right one.
    std::pair<Ref<ObjFillItem>, Ref<ObjFillItem>> Receivers() const {
        std::pair under(swapController->currLeft, swapController->currRight);
        if (wind && wind->IsShown()) std::swap(under.first, under.second);
        return under;
    }
    bool WillFallRight() const { return leftItem->itemInfo.whoGet == Receivers().first->objPos; }
    void ShowCue() {
        const bool isNeeded = count == 0 && !dropping.IsRunning() && !swapController->isSwaping;
        if (swipeCue) swipeCue->SetShown(isNeeded && !IsReady());
        if (dropCue) dropCue->SetShown(isNeeded && IsReady());
    }
    void ShowTossCue() {
        if (!tossCue) return;
        const ObjFillItem& container = *swapController->leftObj;
        auto wrong = std::ranges::find_if(container.itemFillInfo, [&](auto& slot) { return container.IsWrong(slot); });
        const bool isNeeded = OwnLevel::IsPlaying(*object) && (endLevel || !hasTossed);
        tossCue->SetShown(isNeeded && wrong != container.itemFillInfo.end());
        if (tossCue->IsShown()) tossCue->SetPosition(wrong->itemVisual->object->Position());
    }
    void HandleFillItem() {
        const auto& item = itemComingInfo[count];
        const bool isRight = WillFallRight();
        auto [underLeft, underRight] = Receivers();
        underLeft->HandleFill(item.id, *leftItem);
        underRight->HandleFill(item.id, *rightItem);
        if (!isRight) DoAll(*this, itemComingInfo[count].wrongActions);
        Dropped(int(count), isRight);
    }
    /// What lies in the wrong container does not keep still.
    void FidgetWrongOnes() {
        constexpr float every = 1.1f;
        if ((secondsToFidget -= gameTime.delta) > 0) return;
        secondsToFidget = every;
        for (auto& container : {swapController->leftObj, swapController->rightObj})
            for (auto& slot : container->itemFillInfo)
                if (container->IsWrong(slot)) Acting::PlayGesture(*slot.itemVisual->object, "wiggle");
    }
    void FinishLevel() {
        if (swapController->IsAskedToSwap()) {
            swapController->isFingerBusy = true;
            DoAll(*this, stuckActions);
        }
        if (hopping.IsRunning()) return;
        constexpr float every = 1.3f;
        const bool isAllRight = swapController->currLeft->IsAllItemCorrect();
        secondsMended += gameTime.delta;
        if (isAllRight || secondsMended >= secondsToMend) return Finished(isAllRight);
        if ((secondsToCall -= gameTime.delta) > 0) return;
        secondsToCall = every;
        DoAll(*this, lastCalls);
    }

    float currTime = 1;  // seconds until it grows
    float secondsMended = 0, secondsToFidget = 0, secondsToCall = 0;
    Vector2 defaultValScale;
    size_t count = 0;  // the current item
    bool endLevel = false, hasTossed = false;
    Handle dropping, hopping, throwing;
};
COMPONENT(LevelSwap, Component)

/// Hosts a LevelSwap: the bar counts the pairs that fell right, and the last drop ends the level.
class Level_85 : public StagedLevel {
  public:
    Ref<LevelSwap> levelSwap;
    std::vector<Hint> hints;     // one for each item
    Hint mendHint;               // while something lies in the wrong container
    Hint readyHint;              // while there is nothing left to do but let the pictures drop
    Item::StepList dropActions;  // at every drop
    Item::StepList nextActions;  // and at every drop that another one follows

    void Initialize() override {
        levelLength = int(levelSwap->itemComingInfo.size());
        StagedLevel::Initialize();
        levelSwap->Dropped.Add(this, [this](int index, bool isRight) { OnDropped(index, isRight); });
        levelSwap->Exchanged.Add(this, [this](bool isRight) {
            if (isRight)
                CountPair();
            else
                TriggerUpdateProgress(currentPoint = levelSwap->CountRightPairs(), levelLength);
        });
        levelSwap->Finished.Add(this, [this](bool isAllRight) {
            if (isAllRight && IsOneLeft()) CountPoint();  // he was kept from leaving
            isAllRight ? Win() : Lose();
        });
    }
    std::vector<Hint*> GetHints() override {
        std::vector<Hint*> offered;
        if (auto mend = mendHint.OrNone(); mend && levelSwap->HasWrongOnes()) offered.push_back(mend);
        for (auto& hint : hints)
            if (auto one = hint.OrNone()) offered.push_back(one);
        return offered;
    }
    Hint* GetHint() override {
        auto next = StagedLevel::GetHint(), ready = readyHint.OrNone();
        return ready && next != &mendHint && levelSwap->IsReady() ? ready : next;
    }

    FIELDS(Level_85, levelSwap, hints, mendHint, readyHint, dropActions, nextActions)
    REQUIRED(Level_85, levelSwap)

  private:
    /// The bar is never full while one is about to leave.
    void CountPair() {
        if (!IsOneLeft() || !levelSwap->HasWrongOnes()) CountPoint();
    }
    void OnDropped(int index, bool isRight) {
        if (size_t(index) < hints.size()) hints[size_t(index)].SetIsPassed(true);
        if (isRight) CountPair();
        DoAll(*this, dropActions);
        if (index + 1 < levelLength) DoAll(*this, nextActions);
    }
};
COMPONENT(Level_85, StagedLevel)
