// Level/Level45: A search through three rooms, one after the other. From the second on, the musicians are so small that
// only a magnifying glass shows them, and each is heard once as the glass comes near. What is touched through the glass
// really becomes as big as it looks.
#include <algorithm>
#include <optional>

#include "core/audio/audio_ctrl.h"
#include "core/items/item_bases.h"
#include "core/items/pressable.h"
#include "core/level/level_drag_drop.h"
#include "core/level/screen_pieces.h"
#include "core/touch/interact_handler.h"
#include "core/touch/reach.h"
#include "core/touch/reactions.h"
#include "engine/animation/tween.h"
#include "engine/graphics/picture.h"
#include "engine/physics/physics.h"
#include "engine/scene/scene.h"

namespace DragDrop {

class Level45;

enum class SceneState : int { Scene1, Scene2, Scene3 };
enum class ScareState : int { None, Bathtub, Glasses };
enum class MagnifyingGlassState : int { Open, Close };

/// Marks an item that counts toward its scene.
class ItemCompleteState : public Component {
  public:
    SceneState sceneStateItem = SceneState::Scene1;
    std::shared_ptr<Art> itemComplete;  // its icon in the find list

    FIELDS(ItemCompleteState, sceneStateItem, itemComplete)
};

/// Something to find, in plain sight or only near the glass.
class Tap_lv_45 : public Item::ItemTapBase {
  public:
    bool isHiddenItems = false;
    bool isActiveTap = false;    // the lens is over it
    Sound::Clip audioClip;       // of a hidden item, when the glass first comes near
    Ref<Object> correct;         // shown when it is found
    Item::StepList fleeActions;  // the first time that it is found, it gets away, as big as it looked in the glass
    Ref<Object> staysUntil;      // it does so each time until this is shown
    bool needsLens = false;      // the glass has to be over it, not only near, and each time

    void Initialize(Level& level) override;
    void Setup(Level45& level);
    void Update() override;
    void TapOn() override;

    FIELDS(Tap_lv_45, isHiddenItems, audioClip, correct, fleeActions, staysUntil, needsLens)

    OPERATIONS(Tap_lv_45, TapOn)

  protected:
    /// Also through the lens, which covers it.
    std::optional<bool> CanBeDone() const override { return (isActiveTap && !isComplete) || IsInReach(); }
    /// Takes the glass out, brings it here, and then taps.
    HandMove FindMove() const override;

  private:
    static constexpr float disMax = 6;  // how near the glass has to be, in world units

    bool IsSeen() const;
    float DistanceToGlass() const;

    Ref<ItemCompleteState> itemCompleteState;
    Ref<Level45> level45;
    bool isDelaySound = false, hasFled = false;
};

/// Shows something at its first tap: a find, or a scare that does not count.
class tapShow : public Item::ItemTapBase {
  public:
    ScareState scareState = ScareState::None;
    Ref<Object> itemScare, correct;
    Sound::Clip audioClip;
    Ref<ItemCompleteState> itemCompleteState;

    void Setup(Level45& level);
    void TapOn() override;
    void ShowItemScare();

    FIELDS(tapShow, scareState, itemScare, correct, audioClip, itemCompleteState)
    OPERATIONS(tapShow, TapOn)

  private:
    Ref<Level45> level45;
    bool isEndTap = false;
};

/// A button that takes the glass out or puts it away.
class ItemMagnifyingGlass : public Item::ItemTapBase {
  public:
    MagnifyingGlassState magnifyingGlassState = MagnifyingGlassState::Open;

    void Setup(Level45& level);
    void TapOn() override;

    FIELDS(ItemMagnifyingGlass, magnifyingGlassState)

  private:
    /// A finger that moves on from the closing button carries the glass, and does not put it away.
    Task CloseWhenReleased();

    Ref<Level45> level45;
};

/// Steps for a thing that is nothing to find: whenever it is touched through the glass.
class TouchedInGlass : public Acting::Reaction {};

/// Draws everything below `source` once more, enlarged about its own position. A mask cuts it to the lens.
class MagnifiedView : public Renderer {
  public:
    Ref<Object> source;
    float zoom = 2;

    void Draw(Painter& painter) override;
    /// What is seen at this place of the lens.
    Vector2 SeenAt(Vector2 place) const { return Mix(object->Position(), place, 1 / zoom); }

    FIELDS(MagnifiedView, source, zoom)
    REQUIRED(MagnifiedView, source)
};

/// The glass follows a finger that has pressed its handle or its lens. A tap on the lens touches what is seen in it.
class MagnifyingGlassController : public PointerReader {
  public:
    Ref<Collider> collider1;  // the handle; off while it is held
    Ref<Object> posGlass;     // the centre of the lens
    Ref<MagnifiedView> view;  // what the lens shows; without one it is clear

    /// It has just been taken out; the finger that did so may carry it on.
    void TakeOut() {
        isTakenOut = input.IsHeld();
        takenAt = input.PointerInWorld();
    }
    void Update() override {
        constexpr float beginsToFollow = 1.5f;
        PointerReader::Update();
        if (!IsHeld() && !isTakenOut) KeepLensInReach();
        if (!isTakenOut) return;
        isTakenOut = input.IsHeld();
        const Vector2 finger = input.PointerInWorld();
        if (Distance(finger, takenAt) < beginsToFollow) return;
        takenAt = {1000, 1000};                                     // it follows from now on
        grip = (object->Position() - posGlass->Position()) * 0.7f;  // the finger below the middle of the lens
        Held(finger);
    }
    bool Contains(Vector2 place) const override {
        auto hit = physics.Pick(place);
        return hit && hit->object->IsInside(*object);
    }

    FIELDS(MagnifyingGlassController, collider1, posGlass, view)
    REQUIRED(MagnifyingGlassController, collider1, posGlass)

  protected:
    void Pressed(Vector2 place) override {
        AudioCtrl::Instance().PlayOneShot("tick");
        // The handle slides under the finger; the lens stays where it was taken.
        auto hit = physics.Pick(place);
        const bool isByHandle = hit && hit->object == collider1->object;
        grip = isByHandle ? Vector2{} : object->Position() - place;
        tappedAt = isByHandle ? std::nullopt : std::optional(place);
        // In the next frame: the dispatcher must not find what lies under the handle with this same press.
        After(0, [this] { collider1->SetEnabled(!IsHeld()); });
    }
    void Held(Vector2 place) override {
        constexpr float speed = 20;
        object->SetPosition(Mix(object->Position(), place + grip, std::min(gameTime.delta * speed, 1.f)));
    }
    void Released(Vector2 place, bool isCancelled) override {
        constexpr float longestTap = 0.3f;
        collider1->On();
        if (!isCancelled && tappedAt && Distance(place, *tappedAt) <= longestTap)
            TapThrough(view ? view->SeenAt(place) : place);
    }

  private:
    void TapThrough(Vector2 place);
    /// Its handle may lie under the controls of the screen.
    void KeepLensInReach() {
        const Vector2 place = posGlass->Position();
        StayInReach(*posGlass);
        const Vector2 moved = posGlass->Position() - place;
        posGlass->SetPosition(place);
        object->SetPosition(object->Position() + moved);
    }

    Vector2 grip;  // from the finger to the glass
    std::optional<Vector2> tappedAt;
    Vector2 takenAt;
    bool isTakenOut = false;
};

/// Runs from the moment the lens reaches it until the lens leaves it.
class BaseAction : public Component {
  public:
    bool isActive = false;

    virtual void StartAction() { isActive = true; }
    virtual void EndAction() { isActive = false; }
    virtual void UpdateLogic() = 0;
    void Update() override {
        if (isActive) UpdateLogic();
    }
};

/// A clock that races from the start.
class ItemClock : public BaseAction {
  public:
    Ref<Object> hourHand, minuteHand;

    void Start() override { StartAction(); }
    void UpdateLogic() override {
        timeHour += 360 * gameTime.delta;
        timeMinute += 60 * gameTime.delta;
        hourHand->SetLocalAngle(timeHour);
        minuteHand->SetLocalAngle(timeMinute);
    }

    FIELDS(ItemClock, hourHand, minuteHand)
    REQUIRED(ItemClock, hourHand, minuteHand)

  private:
    float timeHour = 0, timeMinute = 0;  // degrees
};

/// On the lens: tells items and actions when it is over them.
class CheckCollider : public Component {
  public:
    void OnTriggerEnter(Collider& other) override {
        if (auto item = other.Get<Tap_lv_45>()) item->isActiveTap = true;
        if (auto action = other.Get<BaseAction>()) action->StartAction();
    }
    void OnTriggerExit(Collider& other) override {
        if (auto item = other.Get<Tap_lv_45>()) item->isActiveTap = false;
        if (auto action = other.Get<BaseAction>()) action->EndAction();
    }
};

class Level45 : public LevelDragDrop {
  public:
    SceneState sceneState = SceneState::Scene1;
    Ref<MagnifyingGlassController> magnifyingGlassController;
    std::vector<Ref<Tap_lv_45>> tap_Lv_45;
    std::vector<Ref<tapShow>> tapShows;
    std::vector<Ref<ItemMagnifyingGlass>> itemMagnifyingGlasses;
    Ref<Picture> bgDark;  // covers the change of scene
    Ref<Object> Scene1, Scene2, Scene3;
    Sound::Clip correct, pop;
    Ref<Object> ScareBG;
    bool isActiveMagnifyingGlasses = false;
    bool needsOpenGlass = false;          // to find what is hidden; else the closed one counts where it rests
    float earshot = 4;                    // how near the open glass comes before something hidden is heard
    Ref<Object> itemTapTut, glassButton;  // shown by a hand: at the start, and when the glass can be taken

    Level45() {
        introToastSeconds = 3.5f;
        secondsAfterWin = secondsAfterLose = 2.5f;
        lastStepWins = false;  // the last scene does
        correctSound = {};
    }
    void Initialize() override;

    void AddSceneState(SceneState room) { ++leftToFind[size_t(room)]; }
    void CheckCompleteScene(SceneState room);
    /// Flies its icon into the find list, and counts it.
    void Collect(const ItemCompleteState& item);
    void OpenMagnifyingGlasses(bool on);
    Task ActiveScare();
    void PlayPop() { AudioCtrl::Instance().PlayOneShot(pop); }
    HintOrder ListedHints() const override { return InOrder(tap_Lv_45, tapShows); }

    FIELDS(Level45, magnifyingGlassController, tap_Lv_45, tapShows, itemMagnifyingGlasses, bgDark, Scene1, Scene2,
           Scene3, correct, pop, ScareBG, needsOpenGlass, earshot, itemTapTut, glassButton)
    REQUIRED(Level45, magnifyingGlassController, bgDark, Scene1, Scene2, Scene3, ScareBG)

  protected:
    void OnWon() override { PutGlassAway(); }
    void OnLost() override { PutGlassAway(); }

  private:
    void SwitchScene();
    Task ActionScene(Ref<Object> oldScene, Ref<Object> newScene);
    /// Hides its buttons too.
    void PutGlassAway();

    int leftToFind[3] = {};  // by scene
};

// The level

void Level45::Initialize() {
    LevelDragDrop::Initialize();
    for (auto& item : tap_Lv_45) item->Setup(*this);
    for (auto& item : tapShows) item->Setup(*this);
    for (auto& button : itemMagnifyingGlasses) button->Setup(*this);
    SwitchScene();
    bgDark->object->Hide();
    magnifyingGlassController->object->Hide();
    ScareBG->Hide();
    if (itemTapTut) TutorialHand::On(*itemTapTut).ShowHand();
}

void Level45::Collect(const ItemCompleteState& item) {
    if (auto list = Get<FindList>()) list->Collect(item.object->Position(), item.itemComplete);
    CheckCompleteScene(item.sceneStateItem);
}

void Level45::CheckCompleteScene(SceneState room) {
    AudioCtrl::Instance().PlayOneShot(correct);
    AddProcess();
    if (--leftToFind[size_t(room)] > 0) return;
    if (room == SceneState::Scene3) return Win();
    sceneState = room == SceneState::Scene1 ? SceneState::Scene2 : SceneState::Scene3;
    SwitchScene();
}

void Level45::SwitchScene() {
    if (sceneState == SceneState::Scene2) {
        ActionScene(Scene1, Scene2);
    } else if (sceneState == SceneState::Scene3) {
        ActionScene(Scene2, Scene3);
    } else {
        Scene1->Show();
        Scene2->Hide();
        Scene3->Hide();
    }
}

Task Level45::ActionScene(Ref<Object> oldScene, Ref<Object> newScene) {
    constexpr float fadeSeconds = 0.5f;
    const auto acted = HoldClock();  // the next hint is about the glass, whose button comes last
    PutGlassAway();
    bgDark->object->Show();
    bgDark->SetColor({0, 0, 0, 0});
    co_await Seconds(1);
    FadeTo(*bgDark, 1, fadeSeconds);
    co_await Seconds(fadeSeconds);
    oldScene->Hide();
    newScene->Show();
    FadeTo(*bgDark, 0, fadeSeconds);
    co_await Seconds(fadeSeconds);
    bgDark->object->Hide();
    OpenMagnifyingGlasses(false);
    if (glassButton) TutorialHand::On(*glassButton).ShowHand();
}

void Level45::OpenMagnifyingGlasses(bool on) {
    magnifyingGlassController->object->SetLocalPosition({0.2f, -0.5f});
    magnifyingGlassController->object->SetShown(on);
    for (auto& button : itemMagnifyingGlasses)
        button->object->SetShown(on == (button->magnifyingGlassState == MagnifyingGlassState::Close));
    isActiveMagnifyingGlasses = on;
    if (glassButton) TutorialHand::On(*glassButton).HideHand();
}

void Level45::PutGlassAway() {
    OpenMagnifyingGlasses(false);
    for (auto& button : itemMagnifyingGlasses) button->object->Hide();
}

Task Level45::ActiveScare() {
    const InputLock fright = InputLock::OnScene(*object);
    ScareBG->Show();
    co_await Seconds(2);
    ScareBG->Hide();
}

// The glass

void ItemMagnifyingGlass::Setup(Level45& level) {
    level45 = &level;
    object->Hide();
}

void ItemMagnifyingGlass::TapOn() {
    ItemTapBase::TapOn();
    level45->PlayPop();
    if (magnifyingGlassState == MagnifyingGlassState::Close) {
        CloseWhenReleased();
        return;
    }
    level45->OpenMagnifyingGlasses(true);
    level45->magnifyingGlassController->TakeOut();
}

Task ItemMagnifyingGlass::CloseWhenReleased() {
    constexpr float longestTap = 1;  // in world units
    const Vector2 begin = input.PointerInWorld();
    while (input.IsHeld()) {
        if (Distance(input.PointerInWorld(), begin) > longestTap) {
            level45->magnifyingGlassController->TakeOut();
            co_return;
        }
        co_await NextFrame();
    }
    level45->OpenMagnifyingGlasses(false);
}

void MagnifyingGlassController::TapThrough(Vector2 place) {
    for (auto hit : physics.PickAll(place)) {
        auto item = !view || hit->object->IsInside(*view->source) ? hit->Get<BaseTappableObject>() : nullptr;
        if (!item || item->locks.Hold()) continue;
        if (Acting::RefuseIfLocked(*item->object)) return;
        item->wasUsed = true;
        item->TapOn();
        return Acting::AnswerUse(*item->object);
    }
    if (!view) return;
    for (auto thing : view->source->GetAllBelow<TouchedInGlass>(false))
        if (Acting::Covers(*thing->object, place)) {
            if (!thing->IsPlaying()) thing->Play();
            return;
        }
    Acting::AnswerTap(*view->source, place);
}

void MagnifiedView::Draw(Painter& painter) {
    auto renderers = source->GetAllBelow<Renderer>(false);
    std::ranges::stable_sort(renderers, {}, &Renderer::Order);
    // Renderers draw at their own transform, so the source is enlarged for this pass and then put back.
    const Vector2 place = source->LocalPosition(), scale = source->LocalScale();
    source->SetPosition(Mix(object->Position(), source->Position(), zoom));
    source->SetLocalScale(scale * zoom);
    for (auto renderer : renderers)
        if (renderer->IsOn()) renderer->Draw(painter);
    source->SetLocalPosition(place);
    source->SetLocalScale(scale);
}

// What is tapped

void Tap_lv_45::Initialize(Level&) {
    itemCompleteState = Get<ItemCompleteState>();
    if (correct) correct->Hide();
}

void Tap_lv_45::Setup(Level45& level) {
    level45 = &level;
    if (itemCompleteState) level.AddSceneState(itemCompleteState->sceneStateItem);
}

float Tap_lv_45::DistanceToGlass() const {
    return Distance(object->Position(), level45->magnifyingGlassController->posGlass->Position());
}

void Tap_lv_45::Update() {
    if (!isHiddenItems || isComplete || isDelaySound || !level45 || !level45->isActiveMagnifyingGlasses) return;
    if (itemCompleteState && itemCompleteState->sceneStateItem != level45->sceneState) return;
    if (DistanceToGlass() > level45->earshot) return;
    isDelaySound = true;
    AudioCtrl::Instance().PlayOneShot(audioClip);
}

bool Tap_lv_45::IsSeen() const {
    const bool canSee = level45->isActiveMagnifyingGlasses || !level45->needsOpenGlass;
    return !isHiddenItems || (canSee && (isActiveTap || (!needsLens && DistanceToGlass() <= disMax)));
}

HandMove Tap_lv_45::FindMove() const {
    if (IsSeen()) return {object, nullptr};
    if (level45->isActiveMagnifyingGlasses) return {level45->magnifyingGlassController->posGlass, object};
    for (auto& button : level45->itemMagnifyingGlasses)
        if (button->magnifyingGlassState == MagnifyingGlassState::Open) return {button->object, nullptr};
    return {};
}

void Tap_lv_45::TapOn() {
    if (isComplete) return;
    // A miss is answered by whatever the item hides on, like any other tap there.
    if (!IsSeen()) return Acting::AnswerTap(*level45->object, object->Position());
    const bool comes = staysUntil ? staysUntil->IsShown() : fleeActions.empty() || hasFled;
    if (!comes) {
        hasFled = true;
        if (!needsLens) isHiddenItems = false;
        Item::ActionForStepManager::DoAll(*this, fleeActions);
        return;
    }
    ItemTapBase::TapOn();
    isComplete = true;
    SetTouchable(false);
    if (!itemCompleteState) return;
    level45->Collect(*itemCompleteState);
    if (correct) correct->Show();
}

void tapShow::Setup(Level45& level) {
    level45 = &level;
    if (itemScare) itemScare->Hide();
    if (correct) correct->Hide();
    // A scare is never ticked off, so it must not count.
    if (itemCompleteState && scareState == ScareState::None) level.AddSceneState(itemCompleteState->sceneStateItem);
}

void tapShow::TapOn() {
    ItemTapBase::TapOn();
    if (std::exchange(isEndTap, true)) return;
    AudioCtrl::Instance().PlayOneShot(audioClip);
    switch (scareState) {
        case ScareState::None:
            if (itemCompleteState) level45->Collect(*itemCompleteState);
            break;
        case ScareState::Bathtub:
            ShowItemScare();
            object->Hide();
            break;
        case ScareState::Glasses:
            level45->ActiveScare();
            object->Hide();
            After("ShowItemScare", 2, [this] {
                if (!level45->IsEnding()) ShowItemScare();
            });
            break;
    }
    if (correct) correct->Show();
    SetTouchable(false);
}

void tapShow::ShowItemScare() {
    if (itemScare) itemScare->Show();
}

}  // namespace DragDrop

COMPONENT(DragDrop::ItemCompleteState, Component)
COMPONENT(DragDrop::Tap_lv_45, Item::ItemTapBase)
COMPONENT(DragDrop::tapShow, Item::ItemTapBase)
COMPONENT(DragDrop::ItemMagnifyingGlass, Item::ItemTapBase)
COMPONENT(DragDrop::MagnifyingGlassController, PointerReader)
COMPONENT(DragDrop::TouchedInGlass, Acting::Reaction)
COMPONENT(DragDrop::MagnifiedView, Renderer)
COMPONENT(DragDrop::BaseAction, Component)
COMPONENT(DragDrop::ItemClock, DragDrop::BaseAction)
COMPONENT(DragDrop::CheckCollider, Component)
COMPONENT(DragDrop::Level45, DragDrop::LevelDragDrop)
