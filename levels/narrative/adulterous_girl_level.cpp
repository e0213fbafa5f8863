// Level/Level4: A home, wider than the view, is cleared of every trace of a visit before the husband arrives: two
// people are dressed, the guest is shown out, spots are wiped, scraps binned and things put away.
#include "core/audio/audio_ctrl.h"
#include "core/characters/spine_animation_handle.h"
#include "core/level/character_controller.h"
#include "core/scenery/cam_ctrl.h"
#include "engine/animation/clip.h"
#include "engine/screen/display.h"
#include "levels/narrative/level_find.h"
#include "levels/narrative/narrative_pieces.h"
#include "levels/shared/hint_in_view.h"
#include "sdk/foundation/sdk_util.h"

namespace AdulterousGirlLevel {

constexpr float mixSeconds = 0.1f;

// Dressing

/// Takes one garment after another.
class AGDropAreaCharacter : public ItemDropAreaNormal {
  public:
    Event<int> OnDropIn;  // the garment's id

    // Looks at the type alone, not at isComplete or at which garments are already on.
    bool Accepts(const BaseDraggableObject& thing) const override {
        return dynamic_cast<const ItemDragNormal*>(&thing) != nullptr;
    }
    // Complete with the second garment, which is all the girl has. The boy has three, so his
    // controller keeps a count of its own and hides the area after the third.
    bool DropIn(BaseDraggableObject& garment) override {
        ItemDropAreaNormal::DropIn(garment);
        // The static_cast relies on Accepts, which admits nothing but an ItemDragNormal.
        OnDropIn(static_cast<ItemDragNormal&>(garment).id);
        isComplete = ++countWin >= 2;
        AudioCtrl::Instance().PlayOneShot("correct");
        return true;
    }

  private:
    int countWin = 0;
};

/// What the girl and the boy share: each garment adds a skin.
class AGDressedCharacter : public Component {
  public:
    Ref<SpineAnimationHandle> anim;

    void ChangeFace() { anim->PlayAnimation("Lose", mixSeconds); }

    FIELDS(AGDressedCharacter, anim)
    REQUIRED(AGDressedCharacter, anim)

  protected:
    /// An id outside `skinsById` adds nothing.
    void PutOn(int id, const std::vector<std::string>& skinsById) {
        // The list only grows, and the whole of it is set again each time: after ids 1 and 0 the
        // girl wears {"Dress", "Shoes"}. The test for a negative id must come first, as the cast
        // would turn it into a huge index.
        if (id >= 0 && size_t(id) < skinsById.size()) skinNames.push_back(skinsById[size_t(id)]);
        anim->SetSkins(skinNames);
    }

  private:
    std::vector<std::string> skinNames;
};

class AGGirlController : public AGDressedCharacter {
  public:
    void Initialize() {
        // The drop area is looked for on her own object and may be missing; then no garment
        // changes her. The boy's is a required field instead.
        if (auto drop = Get<AGDropAreaCharacter>()) drop->OnDropIn.Add(this, &AGGirlController::ChangeSkin);
    }

  private:
    // A garment's id is its place in this list, so the order of the names must fit the ids set in
    // the scene.
    void ChangeSkin(int id) { PutOn(id, {"Shoes", "Dress"}); }
};

/// The guest's exit.
class AGDropAreaBoy : public ItemDropAreaNormal {
  public:
    Ref<Object> boyLeaves;
    Event<> OnDroppedBoy;

    void Awake() override {
        ItemDropAreaNormal::Awake();
        boyLeaves->Hide();
    }
    // Swaps the dragged boy for boyLeaves, which stays in sight for two seconds. Hiding the parent
    // takes away everything beneath it, not just the part that was dragged. The base's DropIn is
    // not called, so the flags, the event and ActionEnd are all seen to here.
    bool DropIn(BaseDraggableObject& dropped) override {
        wasUsed = isComplete = true;
        boyLeaves->Show();
        dropped.object->Parent()->Hide();
        After(2, [this] { boyLeaves->Hide(); });
        OnDroppedBoy();
        ActionEnd();
        AudioCtrl::Instance().PlayOneShot("correct");
        return true;
    }

    FIELDS(AGDropAreaBoy, boyLeaves)
    REQUIRED(AGDropAreaBoy, boyLeaves)
};

// The exit is open only around a drag: BeginDrag switches its collider on, and both EndDrag and
// ResetDrag switch it off. Only ResetDrag also puts him back, since after a drop on the exit his
// parent is hidden.
class AGDragBoy : public BaseDraggableObject {
  public:
    Ref<Renderer> skeletonMesh;
    Ref<AGDropAreaBoy> itemDrop;
    Sound::Clip SFXBeginDrag;

    void BeginDrag() override {
        BaseDraggableObject::BeginDrag();
        itemDrop->SetColliderStatus(true);
        AudioCtrl::Instance().PlayOneShot(SFXBeginDrag);
        BringToFront();
    }
    void EndDrag() override {
        BaseDraggableObject::EndDrag();
        itemDrop->SetColliderStatus(false);
    }
    void ResetDrag() override {
        BaseDraggableObject::ResetDrag();
        itemDrop->SetColliderStatus(false);
        PutBack();
    }
    void SetSortingLayer(int order) { skeletonMesh->SetOrder(order); }
    // Compares addresses, so another exit of the same class would not take him.
    bool Opens(const BaseDroppableObject& target) const override { return &target == itemDrop.Get(); }

    FIELDS(AGDragBoy, skeletonMesh, itemDrop, SFXBeginDrag)
    REQUIRED(AGDragBoy, skeletonMesh, itemDrop)
    OPERATIONS(AGDragBoy, SetSortingLayer)
};

/// A drop target until he has his three things, then a thing to drag.
class AGBoyController : public AGDressedCharacter {
  public:
    Ref<Object> paperFanObj;
    Ref<AGDropAreaCharacter> drop;
    Ref<AGDragBoy> drag;

    // Called by the level. It sets the dressing state itself, so it does not matter which of the
    // two objects the scene was saved with in sight.
    void Initialize() {
        SetStatus(true);
        drop->OnDropIn.Add(this, &AGBoyController::ChangeSkin);
        paperFanObj->Hide();
    }
    // Shows one object and hides the other, so he cannot be led out half dressed, nor dressed
    // again once he can be dragged.
    void SetStatus(bool isDressing) {
        drop->object->SetShown(isDressing);
        drag->object->SetShown(!isDressing);
    }

    FIELDS(AGBoyController, paperFanObj, drop, drag)
    REQUIRED(AGBoyController, paperFanObj, drop, drag)
    OPERATIONS(AGBoyController, SetStatus)

  private:
    void ChangeSkin(int id) {
        constexpr int garmentWithFan = 2, garments = 3;
        if (id == garmentWithFan) paperFanObj->Show();
        // Counts the drops, not the ids, so any order will do: with 2, 0, 1 the fan appears at the
        // first drop and he can be dragged after the third.
        if (++count == garments) SetStatus(false);
        PutOn(id, {"Shoes", "Vest", "Normal"});
    }

    int count = 0;
};

// Wiping

class AGDropAreaDirty : public ItemDropAreaNormal {
  public:
    Sound::Clip sfx;
    Event<> OnDroppedDirty;

    // The spot counts as soon as the wiper is dropped, while the fade goes on for two seconds.
    // isComplete has to be set by then, because the wiper is back after 1.35 seconds and reads it
    // to decide which spots to open.
    bool DropIn(BaseDraggableObject&) override {
        isComplete = true;
        // The object is hidden only when the fade is over; without a Renderer there is no fade,
        // and it stays in sight.
        if (auto spot = Get<Renderer>()) FadeTo(*spot, 0, 2).OnDone(this, [this] { object->Hide(); });
        SetColliderStatus(false);
        AudioCtrl::Instance().PlayOneShot(sfx);
        OnDroppedDirty();
        ActionEnd();
        return true;
    }

    FIELDS(AGDropAreaDirty, sfx)
};

/// Wipes where it is let go, and then returns for the next spot.
class AGDragWiper : public BaseDraggableObject {
  public:
    Ref<ClipPlayer> anim;
    std::vector<Ref<ItemDropAreaNormal>> itemsDrop;
    Sound::Clip SFXBeginDrag;
    Ref<Renderer> spriteRenderer;

    // The spots start closed, and are opened only while the wiper is held.
    void Awake() override {
        BaseDraggableObject::Awake();
        SetSpotsOpen(false);
    }
    /// A spot under the sprite is hit, like one under the finger.
    float Lift() const override { return posY + spriteLift; }
    void BeginDrag() override {
        BaseDraggableObject::BeginDrag();
        SetSpotsOpen(true);
        AudioCtrl::Instance().PlayOneShot(SFXBeginDrag);
        BringToFront();
    }
    // Unlike ResetDrag, this leaves the wiper where it was let go and plays the wipe there. It
    // cannot be touched for the next 1.35 seconds, or a new drag would be cut short when EndWipe
    // moves it back.
    void EndDrag() override {
        BaseDraggableObject::EndDrag();
        SetSpotsOpen(false);
        SetCollider(false);
        anim->PlayDefault();
        After(1.35, [this] { EndWipe(); });
        // True at once with the second wipe, although EndWipe has still to bring the wiper home.
        isComplete = ++countWin >= 2;
    }
    void ResetDrag() override {
        BaseDraggableObject::ResetDrag();
        SetSpotsOpen(false);
        PutBack();
    }
    void SetCollider(bool status) { SetTouchable(status); }
    void SetSortingLayer(int order) { spriteRenderer->SetOrder(order); }
    bool Opens(const BaseDroppableObject& target) const override {
        // A target must be listed here and not yet wiped. With an empty list the wiper opens
        // nothing.
        return !target.isComplete && std::ranges::any_of(itemsDrop, [&](auto& spot) { return spot.Get() == &target; });
    }

    FIELDS(AGDragWiper, anim, itemsDrop, SFXBeginDrag, spriteRenderer)
    REQUIRED(AGDragWiper, anim, spriteRenderer)
    OPERATIONS(AGDragWiper, SetCollider, SetSortingLayer)

  private:
    // Shared on purpose: Lift adds it to the point that hits, and EndWipe sets the sprite at the
    // same height. The two would drift apart if only one were changed.
    static constexpr float spriteLift = 0.5f;

    /// A wiped spot fades for longer than the wipe takes; it stays closed, or it would count twice.
    void SetSpotsOpen(bool isOpen) {
        for (auto& spot : itemsDrop) spot->SetColliderStatus(isOpen && !spot->isComplete);
    }
    void EndWipe() {
        Display().SetPosition(Origin());
        PutBack();
        SetCollider(true);
        // Stopped before the sprite's place and angle are reset, so that the clip cannot write
        // over them.
        anim->Stop();
        spriteRenderer->object->SetLocalPosition({0, spriteLift});
        spriteRenderer->object->SetAngle(0);
    }

    int countWin = 0;
};

// Bin and toilet

class AGDropAreaTrashCan : public ItemDropAreaNormal {
  public:
    // One picture shows the fall of every piece: it borrows the art of whatever was dropped.
    Ref<Picture> dropTrashVisual;
    std::vector<Ref<Object>> trashesInCan;
    Sound::Clip sfx;
    Ref<LevelFind> level;

    void Awake() override {
        ItemDropAreaNormal::Awake();
        // Each fall moves the picture, so its starting place is kept here for the next one.
        initTrashPos = dropTrashVisual->object->LocalPosition();
        for (auto& trash : trashesInCan) trash->Hide();
    }
    // Each piece reveals the next entry of trashesInCan. The first five only fill the can; the
    // sixth scores, ends the action and completes the area. Once the list is used up, a piece
    // still falls, but the early return leaves out the sound and the score.
    bool DropIn(BaseDraggableObject& dropped) override {
        constexpr size_t piecesToCount = 6;
        // Goes past ItemDropAreaNormal::DropIn to the version further up, so what that one does
        // for a drop is not done here. The score is given directly below.
        BaseDroppableObject::DropIn(dropped);
        SetColliderStatus(false);
        ShowFall(dropped.Display().Get<Picture>());
        if (count >= trashesInCan.size()) return true;
        trashesInCan[count++]->Show();
        if (count >= piecesToCount) {
            level->AddPoint();
            ActionEnd();
            isComplete = true;
        }
        AudioCtrl::Instance().PlayOneShot(sfx);
        return true;
    }

    FIELDS(AGDropAreaTrashCan, dropTrashVisual, trashesInCan, sfx, level)
    REQUIRED(AGDropAreaTrashCan, dropTrashVisual, level)

  private:
    /// Its tweens replace those of a piece that is still falling.
    void ShowFall(const Picture* piece) {
        constexpr float seconds = 0.75f;
        // A thing without a Picture is still counted by DropIn; there is just no fall to show.
        if (!piece) return;
        dropTrashVisual->art = piece->art;
        dropTrashVisual->width = piece->width;
        // The last fall faded the picture to 0, so without this the next piece would be invisible.
        dropTrashVisual->color.a = 1;
        dropTrashVisual->object->SetLocalPosition(initTrashPos);
        FadeTo(*dropTrashVisual, 0, seconds).Ease(Ease::Linear);
        // As long as the fade, so the piece is gone just as it lands. The can's own clip, if it
        // has one, plays at that moment, and the borrowed art is given up.
        MoveLocalYTo(*dropTrashVisual->object, 0.5f, seconds).Ease(Ease::Linear).OnDone(this, [this] {
            if (auto anim = Get<ClipPlayer>()) anim->PlayDefault();
            dropTrashVisual->art = nullptr;
        });
    }

    Vector2 initTrashPos;
    size_t count = 0;
};

class AGDropAreaToilet : public ItemDropAreaNormal {
  public:
    Ref<SpineAnimationHandle> anim;
    Ref<Object> tapObject;  // the flush

    void Awake() override {
        ItemDropAreaNormal::Awake();
        tapObject->Hide();
    }
    // Opens the second half of the step. The flush is hidden from Awake until something has been
    // dropped, so it cannot be tapped first.
    bool DropIn(BaseDraggableObject& dropped) override {
        ItemDropAreaNormal::DropIn(dropped);
        anim->PlayAnimation("Idle_card", mixSeconds, 0, false, true);
        tapObject->Show();
        return true;
    }

    FIELDS(AGDropAreaToilet, anim, tapObject)
    REQUIRED(AGDropAreaToilet, anim, tapObject)
};

class AGTapToilet : public ItemTapNormal {
  public:
    Event<> actionTap;
    Ref<SpineAnimationHandle> anim;
    Ref<LevelFind> level;

    // The listeners of actionTap run at once, and the point follows 0.1 seconds later. The point
    // goes straight to the level, not through one of the events that the level listens to.
    void TapOn() override {
        ItemTapNormal::TapOn();
        anim->PlayAnimation("Flush", mixSeconds, 1, false, true);
        actionTap();
        After(0.1, [this] { level->AddPoint(); });
    }

    FIELDS(AGTapToilet, anim, level)
    REQUIRED(AGTapToilet, anim, level)
};

// Furniture

class AGDropAreaPillow : public ItemDropAreaNormal {
  public:
    Ref<Object> mask;  // shown when it is filled

    void Awake() override {
        ItemDropAreaNormal::Awake();
        mask->Hide();
    }
    // One drop is enough: the mask appears and the area is complete.
    bool DropIn(BaseDraggableObject& dropped) override {
        ItemDropAreaNormal::DropIn(dropped);
        mask->Show();
        isComplete = true;
        return true;
    }

    FIELDS(AGDropAreaPillow, mask)
    REQUIRED(AGDropAreaPillow, mask)
};

class AGSwipeCurtain : public ItemSwipeNormal {
  public:
    Ref<Object> dropAreaObj;  // what the swipe uncovers

    // With the area hidden from the start, nothing can be dropped there until the curtain has been
    // swiped. That fixes the order of the two steps.
    void Awake() override {
        ItemSwipeNormal::Awake();
        dropAreaObj->Hide();
    }
    void SuccessSwipe() override {
        ItemSwipeNormal::SuccessSwipe();
        dropAreaObj->Show();
    }

    FIELDS(AGSwipeCurtain, dropAreaObj)
    REQUIRED(AGSwipeCurtain, dropAreaObj)
};

/// Opens and closes at any time, whatever is being dragged.
class AGTapWardrobeDoor : public MPTapWardrobeDoor {
  public:
    void Awake() override {
        MPTapWardrobeDoor::Awake();
        // Has to follow the base's Awake, so that a listener added there is taken off again.
        // OnDrag is shared by the class, but only this door's own entry is removed.
        ItemDragNormal::OnDrag.Remove(this);
    }
};

// The ending

class AGHusbandController : public CharacterController {
  public:
    Ref<SpineAnimationHandle> anim;
    Sound::Clip winClip, failClip;
    float comesFrom = 12, stopsAt = 2;  // local x

    void Initialize(Level& owner) override {
        CharacterController::Initialize(owner);
        bb = Bubble();
        // A bubble is optional. Without one he still walks in with his animation and his clip,
        // which is why Enter tests bb again before it speaks.
        if (!bb) return;
        bb->object->SetLocalScale({2.4f, 2.4f});
        bb->object->Hide();
    }
    void Happy() { Enter("win", winClip, 1); }
    void Angry() { Enter("lose", failClip, 0); }

    FIELDS(AGHusbandController, anim, winClip, failClip, comesFrom, stopsAt)
    REQUIRED(AGHusbandController, anim)

  private:
    // The animation and the voice start while he is still at comesFrom; with the defaults he then
    // goes from x = 12 to 2 in 0.75 seconds. The bubble waits for his arrival, and is left out if
    // voiceText has no such line.
    void Enter(const std::string& animation, Sound::Clip voice, size_t line) {
        anim->PlayAnimation(animation, mixSeconds);
        AudioCtrl::Instance().PlayOneShot(voice);
        object->SetLocalPosition({comesFrom, object->LocalPosition().y});
        MoveLocalXTo(*object, stopsAt, 0.75f).OnDone(this, [this, line] {
            if (!bb || line >= voiceText.size()) return;
            bb->object->Show();
            bb->SetInfo(voiceText[line], 3, true, true);
        });
    }

    Ref<BubblesCtrl> bb;
};

// Collects the points of all the pieces. Most of them raise an event that Initialize ties to
// OnSuccess, one point each, while the bin and the flush hold the level themselves and call
// AddPoint. At the end the camera goes to the centre first, and only then do the characters react.
class AdulterousGirlLevel : public LevelFind {
  public:
    Ref<AGGirlController> girl;
    Ref<AGBoyController> boy;
    Ref<AGHusbandController> husband;
    std::vector<Ref<ItemDropAreaNormal>> dropArea;  // a drop on the first two does not count
    std::vector<Ref<AGDropAreaDirty>> dropAreaDirty;
    Ref<AGDropAreaBoy> dropAreaboy;
    Ref<AGTapToilet> toilet;
    Ref<ItemTapChangeObject> blanket;  // optional
    Ref<ItemSwipeNormal> itemSwipe;
    std::vector<Ref<ItemDragNormal>> itemDragNormal;  // for their hints
    // Becomes levelLength, so it has to agree with the points that the scene can give. It needs
    // changing whenever a step is added or removed.
    int maxItem = 19;
    Ref<Object> panCue;  // optional; only where the view pans

    // Leaves room for the ending: 0.75 seconds for the camera, 0.75 for the husband's entrance,
    // and so 2.25 for his bubble.
    AdulterousGirlLevel() { secondsAfterWin = secondsAfterLose = 3.75f; }

    void Initialize() override {
        // Set before the base's Initialize, so that the base already finds the scene's own number.
        levelLength = maxItem;
        LevelFind::Initialize();
        girl->Initialize();
        boy->Initialize();
        husband->Initialize(*this);
        for (size_t i = 2; i < dropArea.size(); ++i) dropArea[i]->OnDropped.Add(this, &AdulterousGirlLevel::OnSuccess);
        // The spots and the boy's exit have events of their own, because their DropIn does not
        // call that of ItemDropAreaNormal.
        for (auto& spot : dropAreaDirty) spot->OnDroppedDirty.Add(this, &AdulterousGirlLevel::OnSuccess);
        dropAreaboy->OnDroppedBoy.Add(this, &AdulterousGirlLevel::OnSuccess);
        if (blanket) blanket->OnTapped.Add(this, &AdulterousGirlLevel::OnSuccess);
        SizeCamera();
        // The size that fits depends on the aspect, so it is worked out again whenever the display
        // changes.
        display.OnResized.Add(this, &AdulterousGirlLevel::SizeCamera);
    }
    void OnSuccess() { AddPoint(); }
    Hint* GetHint() override {
        // What HintInView finds comes first; LevelFind's own hint is used only when that is null.
        auto next = HintInView(*object);
        return next ? next : LevelFind::GetHint();
    }
    /// The husband has noticed something.
    void Hurry() { TriggerAddTime(-5); }

    FIELDS(AdulterousGirlLevel, girl, boy, husband, dropArea, dropAreaDirty, dropAreaboy, toilet, blanket, itemSwipe,
           itemDragNormal, maxItem, panCue)
    OPERATIONS(AdulterousGirlLevel, Hurry)
    REQUIRED(AdulterousGirlLevel, girl, boy, husband, dropAreaboy, toilet)

  protected:
    void OnWon() override {
        CentreCamera([this] { husband->Happy(); });
    }
    void OnLost() override {
        CentreCamera([this] {
            husband->Angry();
            girl->ChangeFace();
            boy->ChangeFace();
        });
    }

  private:
    /// Tablets that do not pan are shown the whole width.
    void SizeCamera() {
        auto camera = CamCtrl::Instance;
        if (!camera) return;
        float size = 5;
        const bool isStill = SdkUtil::isiPad() && !pansOnTablets;
        if (panCue && isStill) panCue->Hide();
        if (isStill && targetCam) {
            // Half the width divided by the aspect is the size at which the whole width fits. With
            // a width of 16 and an aspect of 4:3 that is 16 / 2 / 1.333 = 6, which replaces 5; a
            // width of 12 gives 4.5, and 5 stays.
            size = std::max(size, targetCam->Bounds().Size().x / 2 / Camera::Aspect());
            // The whole width only fits if the view is centred, so any earlier pan is undone.
            camera->mainCamera->object->SetPosition({});
        }
        // The new size is also kept as the default, so that whatever goes by sizeDefault later
        // starts from the fitted one.
        camera->SetSize(camera->sizeDefault = size);
    }
    void CentreCamera(std::function<void()> onArrival) {
        // The callback runs when the camera has arrived, so that the husband enters in view
        // wherever the player had panned to. Without a camera there is no move, and the callback
        // is not run.
        if (auto camera = CamCtrl::Instance)
            MoveTo(*camera->mainCamera->object, {}, 0.75f).Ease(Ease::Linear).OnDone(this, std::move(onArrival));
    }
};

}  // namespace AdulterousGirlLevel

// These stand outside the namespace and so need full names. The second name is the direct base,
// and has to change with the class declaration.
COMPONENT(AdulterousGirlLevel::AGDropAreaCharacter, ItemDropAreaNormal)
COMPONENT(AdulterousGirlLevel::AGDressedCharacter, Component)
COMPONENT(AdulterousGirlLevel::AGGirlController, AdulterousGirlLevel::AGDressedCharacter)
COMPONENT(AdulterousGirlLevel::AGBoyController, AdulterousGirlLevel::AGDressedCharacter)
COMPONENT(AdulterousGirlLevel::AGDropAreaBoy, ItemDropAreaNormal)
COMPONENT(AdulterousGirlLevel::AGDragBoy, BaseDraggableObject)
COMPONENT(AdulterousGirlLevel::AGDropAreaDirty, ItemDropAreaNormal)
COMPONENT(AdulterousGirlLevel::AGDragWiper, BaseDraggableObject)
COMPONENT(AdulterousGirlLevel::AGDropAreaTrashCan, ItemDropAreaNormal)
COMPONENT(AdulterousGirlLevel::AGDropAreaToilet, ItemDropAreaNormal)
COMPONENT(AdulterousGirlLevel::AGTapToilet, ItemTapNormal)
COMPONENT(AdulterousGirlLevel::AGDropAreaPillow, ItemDropAreaNormal)
COMPONENT(AdulterousGirlLevel::AGSwipeCurtain, ItemSwipeNormal)
COMPONENT(AdulterousGirlLevel::AGTapWardrobeDoor, MPTapWardrobeDoor)
COMPONENT(AdulterousGirlLevel::AGHusbandController, CharacterController)
COMPONENT(AdulterousGirlLevel::AdulterousGirlLevel, LevelFind)
