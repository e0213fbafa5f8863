// Level/Level71: Nobody moves: things from the item bar go to animals along a road that is swiped sideways.
#include <algorithm>
#include <cmath>

#include "core/acting/processor.h"
#include "core/audio/audio_ctrl.h"
#include "core/davir_game_ctrl.h"
#include "core/items/item_bases.h"
#include "core/items/pressable.h"
#include "core/level/staged_level.h"
#include "core/scenery/plain_frame.h"
#include "core/views/gameplay_screen.h"
#include "engine/animation/animator.h"
#include "engine/animation/skeleton.h"
#include "engine/animation/tween.h"
#include "engine/base/random.h"
#include "engine/graphics/camera.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "levels/shared/hint_in_view.h"

/// Slides its object sideways with a finger that went down on its picture.
class SwipeOnSprite : public PointerReader {
  public:
    static constexpr float xLimit = 12;

    bool isEnable = false;        // true switches swiping off
    float swipeSpeed = 0.05f;     // units for each design pixel of a swipe, times the seconds of a plain frame
    Item::StepList SwipeActions;  // once a touch, when it has moved the object a little way

    void Start() override { SetX(xLimit); }
    bool Contains(Vector2 place) const override {
        auto picture = Get<Renderer>();
        return picture && picture->Bounds().Contains(place);
    }
    void MoveHorizontally(float moveX) { SetX(std::clamp(object->LocalPosition().x + moveX, -xLimit, xLimit)); }

    FIELDS(SwipeOnSprite, isEnable, swipeSpeed, SwipeActions)

  protected:
    void Pressed(Vector2) override {
        touchStartPos = input.Pointer();
        pressedAtX = object->LocalPosition().x;
        hasSwiped = false;
    }
    void Held(Vector2) override {
        constexpr float designPixelsPerUnit = 1080 / 5.6f;  // so that the road keeps up with the finger on every screen
        const float pixels = input.Pointer().x - std::exchange(touchStartPos, input.Pointer()).x;
        if (isEnable || DavirGameCtrl::isDrag()) return;
        const float units = pixels * Camera::Main()->View().Size().x / device.screenSize.x;
        MoveHorizontally(units * designPixelsPerUnit * swipeSpeed * secondsOfPlainFrame);
        constexpr float swipeFrom = 0.3f;
        if (std::abs(object->LocalPosition().x - pressedAtX) > swipeFrom && !std::exchange(hasSwiped, true))
            Item::ActionForStepManager::DoAll(*this, SwipeActions);
    }

  private:
    void SetX(float x) { object->SetLocalPosition({x, object->LocalPosition().y}); }

    Vector2 touchStartPos;  // screen pixels
    float pressedAtX = 0;
    bool hasSwiped = false;
};
COMPONENT(SwipeOnSprite, PointerReader)

/// A target that calls now and then while it is on the screen, until it gets its thing.
class ItemDropLv71 : public Item::ItemDropBase {
  public:
    Processable::Processors processors;  // done when it gets its thing
    Ref<Renderer> targetRenderer;
    Sound::Clip audioClip, audioClipCorrect;

    void Awake() override {
        ItemDropBase::Awake();
        Processable::ForEach(processors, &Processable::Processor::Initialize);
        Processable::ForEach(processors, &Processable::Processor::Undo);
        const float timePlaySound = float(RandomInt(100, 199)) * 0.1f;
        Every("CheckVisibility", 0, timePlaySound, [this] { CheckVisibility(); });
    }
    void Setup(StagedLevel& level) { level71 = &level; }
    void StopChecking() { CancelCalls("CheckVisibility"); }
    /// Counts its step without a drop.
    void SetPassState() {
        if (level71) level71->AddPoint();
        hint.SetIsPassed(true);
    }

    FIELDS(ItemDropLv71, processors, targetRenderer, audioClip, audioClipCorrect)
    REQUIRED(ItemDropLv71, targetRenderer)
    OPERATIONS(ItemDropLv71, StopChecking, SetPassState)

  protected:
    void OnMatch(Item::NumberedDrag&) override {
        Processable::ForEach(processors, &Processable::Processor::Do);
        if (level71) level71->AddPoint();
        AudioCtrl::Instance().PlayOneShot(audioClipCorrect);
        StopChecking();
    }

  private:
    void CheckVisibility() const {
        auto camera = Camera::Main();
        if (camera && targetRenderer->IsOn() && camera->View().Overlaps(targetRenderer->Bounds()))
            AudioCtrl::Instance().PlayOneShot(audioClip);
    }

    Ref<StagedLevel> level71;
};
COMPONENT(ItemDropLv71, Item::ItemDropBase)

class Level_71 : public StagedLevel {
  public:
    std::vector<Ref<ItemDropLv71>> itemDropLv71s;
    Ref<SwipeOnSprite> swipeOnSprite;               // with an Animator that is off until the win
    std::vector<ContentItemDrag> contentItemDrags;  // a step each
    Ref<Skeleton> girlSkeletonAnimation;
    std::string girlIdle, girlWalk;

    Level_71() { secondsAfterWin = 8.5f; }
    void Initialize() override {
        levelLength = int(contentItemDrags.size());
        StagedLevel::Initialize();
        for (auto& target : itemDropLv71s)
            if (target) target->Setup(*this);
        TriggerUpdateProgress(0, levelLength);
        girlSkeletonAnimation->Play(girlIdle);
    }

    Hint* GetHint() override {
        auto next = HintInView(*object);
        return next ? next : StagedLevel::GetHint();
    }
    HintOrder ListedHints() const override { return InOrder(itemDropLv71s); }

    FIELDS(Level_71, itemDropLv71s, swipeOnSprite, contentItemDrags, girlSkeletonAnimation, girlIdle, girlWalk)
    REQUIRED(Level_71, swipeOnSprite, girlSkeletonAnimation)

  protected:
    const FinalMessage& TimeoutMessage() const override { return finalMessageTimeout; }
    void OnInputOn() override {
        if (auto screen = GameplayScreen::Current()) screen->AddCountItemDrag(contentItemDrags);
    }
    void OnWon() override {
        swipeOnSprite->isEnable = true;
        WalkHome();
    }

  private:
    Routine WalkHome() {
        co_await Seconds(0.5);
        MoveLocalXTo(*swipeOnSprite->object, SwipeOnSprite::xLimit, 1);
        co_await Seconds(1.5);
        Ref<Animator> road = swipeOnSprite->Get<Animator>();
        if (road) road->SetEnabled(true);
        girlSkeletonAnimation->Play(girlWalk);
        co_await Seconds(0.5);
        if (road) road->PlayFrom("MoveBG", 0.1f);
    }
};
COMPONENT(Level_71, StagedLevel)
