// Level/Level3: A rich home is made to look poor while a visitor knocks. Every dragged item counts; the one that opens
// the door ends the level, which is won when none was left out.
#include "core/audio/audio_ctrl.h"
#include "core/characters/animator_handle.h"
#include "core/characters/skin_set.h"
#include "core/items/normal_items.h"
#include "core/level/character_controller.h"
#include "engine/animation/skeleton.h"
#include "levels/narrative/level_find.h"

namespace MakePoorLevel {

// Runs a drag-and-drop level in which drop areas turn rich things poor and one of them, the door,
// also ends play. Each listed item reports its successful drag to the level, which raises
// currentPoint; the door reads that count to decide whether to refuse or to warn. A drop at the
// door leads to CheckWinLose, and the result sets the woman, the boy and the door moving together.
// The level must call Setup on the door before anything is dropped there, because the door works
// through a pointer to the level.
class MakePoorLevel;

// Areas

/// Every area that follows free items opens for each of them. An id keeps the key from serving as a curtain.
static bool Fits(const BaseDraggableObject& dropped, int id) {
    // The cast gives null for a draggable of another kind, which then fits nowhere. With id 3 only
    // an item of id 3 fits; with id 0 every ItemDragNormal does.
    auto item = dynamic_cast<const ItemDragNormal*>(&dropped);
    return item && (id == 0 || item->id == id);
}

/// Changes for the free item of its own id, or without one for any.
class MPDropAreaChange : public ItemDropAreaChangeObject {
  public:
    bool Accepts(const BaseDraggableObject& dropped) const override { return Fits(dropped, id); }
};

// Adds two things to the plain area: it can refuse items while too many are left, and it sounds
// the knocks that its animation asks for.
class MPDropAreaDoor : public MPDropAreaChange {
  public:
    Ref<AnimatorHandle> animatorHandle;
    Sound::Clip SFXDoor;

    void Awake() override {
        MPDropAreaChange::Awake();
        animatorHandle->OnEventAnimation.Add(this, &MPDropAreaDoor::SendEvent);
    }
    // Has to run before the first drop, since DropIn uses the level without a check. Defined below
    // the level, whose members must be known there.
    void Setup(MakePoorLevel& level);
    bool Accepts(const BaseDraggableObject& dropped) const override;
    void OnRefused(BaseDraggableObject& dropped) override;
    bool DropIn(BaseDraggableObject& dropped) override;
    // The count rises only for "PlaySFX", because && stops at any other name. The 30th knock is
    // still heard; from the 31st on the animation runs silently.
    void SendEvent(std::string name) {
        constexpr int mostKnocks = 30;
        if (name == "PlaySFX" && ++count <= mostKnocks) AudioCtrl::Instance().PlayOneShot(SFXDoor, 0.1f);
    }

    FIELDS(MPDropAreaDoor, animatorHandle, SFXDoor)
    REQUIRED(MPDropAreaDoor, animatorHandle)

  private:
    MakePoorLevel* makePoorLevel = nullptr;  // the level owns the door
    // Knocks asked for so far; nothing sets it back.
    int count = 0;
};

// One drop changes two pictures, window and curtain, and fits the curtain's size to whether it was
// open.
class MPDropAreaChangeWall : public MPDropAreaChange {
  public:
    Ref<Picture> windowSprrd, curtainSprrd;
    std::shared_ptr<Art> windowPoor, windowRich, curtainPoor, curtainRick;
    Ref<Collider> windowCollider;  // enabled until the curtain is drawn aside
    Vector2 curtainPlace{2.14f, -0.4409995f}, curtainWidths{1.1569f, 0.45829f};  // the poor one's: closed, drawn aside

    void Awake() override {
        MPDropAreaChange::Awake();
        // Both pictures start rich whatever art they were given before.
        windowSprrd->art = windowRich;
        curtainSprrd->art = curtainRick;
    }
    bool DropIn(BaseDraggableObject& dropped) override {
        // When the base turns the drop down, window and curtain stay rich.
        if (!MPDropAreaChange::DropIn(dropped)) return false;
        windowSprrd->art = windowPoor;
        curtainSprrd->art = curtainPoor;
        curtainSprrd->object->SetLocalPosition(curtainPlace);
        // Only the width depends on the curtain: an enabled collider means closed and gives
        // 1.1569, a disabled one gives 0.45829. The height is 1 in both cases.
        curtainSprrd->object->SetLocalScale({windowCollider->IsEnabled() ? curtainWidths.x : curtainWidths.y, 1});
        return true;
    }

    FIELDS(MPDropAreaChangeWall, windowSprrd, curtainSprrd, windowPoor, windowRich, curtainPoor, curtainRick,
           windowCollider, curtainPlace, curtainWidths)
    REQUIRED(MPDropAreaChangeWall, windowSprrd, curtainSprrd, windowPoor, windowRich, curtainPoor, curtainRick,
             windowCollider)
};

// Dresses the boy in poor clothes. It works for a plain picture as well as for a skeleton with
// skins, and remembers the change for MPBoyController.
class MPDropAreaBoy : public ItemDropAreaNormal {
  public:
    std::string richVisual, poorVisual;  // pictures, or skins where he is a character
    Ref<Object> hairObj;
    Sound::Clip SFXDrop;
    Ref<::Level3_HandleVoice> Level3_HandleVoice;
    int indexVoice = 0;  // from 1
    bool isDropped = false;

    void Awake() override {
        // Skips the Awake of ItemDropAreaNormal; the collider and the drag event are set up by
        // hand below.
        BaseDroppableObject::Awake();
        Wear(richVisual);
        SetColliderStatus(true);
        // OnDrag is shared by all items, so this area hears of every drag and switches its
        // collider with it. It has to be taken off the list again, as OnDisable and DropIn do.
        ItemDragNormal::OnDrag.Add(this, &ItemDropAreaNormal::SetColliderStatus);
        hairObj->Hide();
    }
    void OnDisable() override { ItemDragNormal::OnDrag.Remove(this); }
    bool Accepts(const BaseDraggableObject& dropped) const override { return Fits(dropped, id); }
    bool DropIn(BaseDraggableObject& dropped) override {
        ItemDropAreaNormal::DropIn(dropped);
        // Read at the end by ChangeFace, which picks the face to match the clothes.
        isDropped = true;
        Wear(poorVisual);
        hairObj->Show();
        AudioCtrl::Instance().PlayOneShot(SFXDrop);
        // He is dressed now, so later drags must no longer switch his collider.
        ItemDragNormal::OnDrag.Remove(this);
        if (Level3_HandleVoice) Level3_HandleVoice->PlayVoiceWithSubDes(indexVoice);
        return true;
    }

    FIELDS(MPDropAreaBoy, richVisual, poorVisual, hairObj, SFXDrop, Level3_HandleVoice, indexVoice)
    REQUIRED(MPDropAreaBoy, hairObj)

  private:
    // A skeleton gets the clothes as a skin. Otherwise they name a picture, looked up with the
    // object's folder; an empty name keeps the picture that is there.
    void Wear(const std::string& clothes) {
        if (Get<Skeleton>()) return SkinSet::Of(*object).AddSkin(clothes);
        auto picture = object->GetBelow<Picture>();
        if (picture && !clothes.empty()) picture->art = Art::Find(clothes, object->Folder());
    }
};

/// Uncovers an area when it has been carried away.
class MPCatDrag : public ItemDragNormal {
  public:
    Ref<ItemDropAreaChangeObject> areaActiveAfterComplete;

    void Awake() override {
        ItemDragNormal::Awake();
        areaActiveAfterComplete->object->Hide();
    }
    // Called by TakeCat, which does not go through the usual DropIn. The cat therefore marks
    // itself as successful, the flag that CheckWinLose asks of each listed item.
    void HandleTrueAction() {
        isDragSuccessfully = true;
        areaActiveAfterComplete->object->Show();
        UseUp();
    }

    FIELDS(MPCatDrag, areaActiveAfterComplete)
    REQUIRED(MPCatDrag, areaActiveAfterComplete)
};

// Takes nothing but a cat, and swaps this area for the desk area and the cat on the desktop.
class MPDropAreaCat : public ItemDropAreaNormal {
  public:
    Ref<Object> deskAreaObj, catInDesktop;
    Sound::Clip SFX;

    void Awake() override {
        ItemDropAreaNormal::Awake();
        deskAreaObj->Hide();
        catInDesktop->Hide();
    }
    // The pointer cast gives null, and so false, for everything that is no MPCatDrag.
    bool Accepts(const BaseDraggableObject& dropped) const override { return dynamic_cast<const MPCatDrag*>(&dropped); }
    bool DropIn(BaseDraggableObject& dropped) override {
        // A reference cast throws on a wrong type, so DropIn must only be reached with what
        // Accepts let through.
        TakeCat(&dynamic_cast<MPCatDrag&>(dropped));
        return true;
    }
    /// Also for a cat that comes without a drag; the scene then counts the job with AddItem.
    void TakeCat(Ref<MPCatDrag> cat) {
        AudioCtrl::Instance().PlayOneShot(SFX);
        // Both have been hidden since Awake, so the desk can take nothing before the cat is there.
        deskAreaObj->Show();
        catInDesktop->Show();
        object->Hide();
        cat->HandleTrueAction();
        ActionEnd();
    }

    FIELDS(MPDropAreaCat, deskAreaObj, SFX, catInDesktop)
    REQUIRED(MPDropAreaCat, deskAreaObj, catInDesktop)
    OPERATIONS(MPDropAreaCat, TakeCat)
};

/// Its picture appears with the drop.
class MPDropAreaTimePiece : public ItemDropAreaNormal {
  public:
    Sound::Clip SFXDropArea;

    void Awake() override {
        ItemDropAreaNormal::Awake();
        // Hides only the visual and not the whole object, which still has to receive the drop.
        SetActiveVisual(false);
    }
    bool DropIn(BaseDraggableObject& dropped) override {
        ItemDropAreaNormal::DropIn(dropped);
        SetActiveVisual(true);
        AudioCtrl::Instance().PlayOneShot(SFXDropArea);
        return true;
    }

    FIELDS(MPDropAreaTimePiece, SFXDropArea)
};

// Characters

class MPBoyController : public CharacterController {
  public:
    Ref<Object> pHappy, pCry, rCry;  // poor and happy, poor and crying, rich and crying

    void Initialize(Level& owner) override {
        CharacterController::Initialize(owner);
        // Looked up on his own object. Without such an area drop stays empty, and ChangeFace then
        // falls back on the rich face.
        drop = Get<MPDropAreaBoy>();
        for (auto& face : {pHappy, pCry, rCry}) face->Hide();
    }
    // The poor faces need the changed clothes: dressed and happy shows pHappy, dressed and unhappy
    // pCry, but undressed gives rCry even for happy. No other face is hidden, so it is meant for
    // one call at the end.
    void ChangeFace(bool happy) {
        auto& poorFace = happy ? pHappy : pCry;
        (drop && drop->isDropped ? poorFace : rCry)->Show();
    }

    FIELDS(MPBoyController, pHappy, pCry, rCry)
    REQUIRED(MPBoyController, pHappy, pCry, rCry)

  private:
    Ref<MPDropAreaBoy> drop;
};

// The visitor. Her animations trigger her sounds through SendEvent until her last walk is over.
class MPWomenController : public Component {
  public:
    Ref<Animator> animator;
    Ref<AnimatorHandle> animatorHandle;
    Sound::Clip SFXWomanHappy, SFXWomanAngry, SFXLooking, SFXRunAway, SFXComeIn;

    void Initialize() { animatorHandle->OnEventAnimation.Add(this, &MPWomenController::SendEvent); }
    void SendEvent(std::string name) {
        // After the last walk her animation may run on, but its events stay silent.
        if (completeLevel) return;
        if (name == "ComeIn") AudioCtrl::Instance().PlayOneShot(SFXComeIn);
        if (name == "RunAway") AudioCtrl::Instance().PlayOneShot(SFXRunAway, 0.25f);
    }
    /// She looks round, and then leaves or comes in.
    Routine OnCheckRoom(bool isWin) {
        auto& audio = AudioCtrl::Instance();
        // Sounds still waiting for their moment must not break into the ending.
        audio.CancelDelayedSounds();
        audio.PlayOneShot(SFXLooking);
        animator->Play("womanCheckMap");
        co_await Seconds(1);
        // The player's win is her disappointment: on isWin she leaves with the angry sound,
        // otherwise she comes in happy.
        animator->Play(isWin ? "womanLeaves" : "womanComeIn");
        AudioCtrl::Instance().PlayOneShot(isWin ? SFXWomanAngry : SFXWomanHappy);
        // Leaving is relative, 5 to the left, so from x = 2 she goes to -3. Coming in ends at the
        // fixed -0.9 from wherever she stands.
        co_await MoveLocalXTo(*object, isWin ? object->LocalPosition().x - 5 : -0.9f, 1.5f);
        // Set only after the walk, so that the sounds of that walk are still heard.
        completeLevel = true;
    }

    FIELDS(MPWomenController, animator, animatorHandle, SFXWomanHappy, SFXWomanAngry, SFXLooking, SFXRunAway, SFXComeIn)
    REQUIRED(MPWomenController, animator, animatorHandle)

  private:
    bool completeLevel = false;
};

// The level

class MakePoorLevel : public LevelFind {
  public:
    // Its size becomes levelLength, so a job done with AddItem needs its item in this list too.
    std::vector<Ref<ItemDragNormal>> allPayBills;  // the items that count
    Ref<MPDropAreaDoor> doorDropArea;
    Ref<MPWomenController> woman;
    Ref<MPBoyController> boy;
    bool isShowTut = false;                           // the door refuses items until only one is left
    bool isHair = false;                              // with two left, it refuses with hairKey
    std::vector<Ref<ItemDropAreaNormal>> itemChange;  // for their hints
    TextKey poorKey, hairKey;
    Ref<Level3_HandleVoice> level3_HandleVoice;  // optional

    void Initialize() override {
        // Set ahead of the base's Initialize, so the base already finds the real length.
        levelLength = int(allPayBills.size());
        LevelFind::Initialize();
        for (auto& item : allPayBills) item->DragSuccess.Add(this, &MakePoorLevel::OnSuccess);
        doorDropArea->Setup(*this);
        // The drop at the door, not the last point, is what ends the level.
        doorDropArea->onDropped.Add(this, &MakePoorLevel::CheckWinLose);
        boy->Initialize(*this);
    }
    void TryToBegin() override {
        LevelFind::TryToBegin();
        woman->Initialize();
        PlayDoor("KnockDoor");
    }

    // What CountPoint returns is ignored on purpose: a full count alone does not win, the door
    // still has to open.
    void OnSuccess() { CountPoint(); }
    /// Counts a job that was done without a drag.
    void AddItem() { CountPoint(); }
    void SetShowTut(bool refusesEarly) { isShowTut = refusesEarly; }

    /// Whether at most one item is left.
    bool CheckComplete(bool isShowToast) {
        // With 8 items and 6 counted, 2 are left: false, and a message if one is wanted. With 7
        // counted, 1 is left: true, since that one may open the door.
        const int left = levelLength - currentPoint;
        if (left > 1 && isShowToast) SayWhatIsLeft(left);
        return left <= 1;
    }
    // left includes the item that is being used on the door. Only exactly 2, with isHair set,
    // gives the hair message and voice 2; everything else gets poorKey and voice 1.
    void SayWhatIsLeft(int left) {
        const bool isAboutHair = left == 2 && isHair;
        ShowToastMessageById(isAboutHair ? hairKey : poorKey, 3);
        if (level3_HandleVoice) level3_HandleVoice->PlayVoiceWithSubDes(isAboutHair ? 2 : 1);
    }
    /// The door has opened.
    void CheckWinLose() override {
        // Nothing may be dragged any more once the door is open.
        for (auto& item : allPayBills) item->SetCollider(false);
        // The items' own flags decide, not currentPoint. An empty list counts as won.
        if (std::ranges::all_of(allPayBills, [](auto& item) { return item->isDragSuccessfully; }))
            Win();
        else
            Lose();
    }

    FIELDS(MakePoorLevel, allPayBills, doorDropArea, woman, boy, isShowTut, isHair, itemChange, poorKey, hairKey,
           level3_HandleVoice)
    REQUIRED(MakePoorLevel, doorDropArea, woman, boy)
    OPERATIONS(MakePoorLevel, AddItem, SetShowTut)

  protected:
    void OnWon() override { OpenDoor(true); }
    void OnLost() override { OpenDoor(false); }

  private:
    // The woman's routine is not awaited, so her look round, the boy's face and the opening door
    // run side by side.
    void OpenDoor(bool isWin) {
        woman->OnCheckRoom(isWin);
        boy->ChangeFace(isWin);
        PlayDoor("OpenDoor");
    }
    void PlayDoor(const std::string& state) {
        if (auto doorAnimator = doorDropArea->Get<Animator>()) doorAnimator->Play(state);
    }
};

void MPDropAreaDoor::Setup(MakePoorLevel& level) { makePoorLevel = &level; }

bool MPDropAreaDoor::Accepts(const BaseDraggableObject& dropped) const {
    // Asks CheckComplete without a message, because merely testing an item must show nothing.
    // Before Setup, or with isShowTut off, the id alone decides.
    const bool isTooEarly = makePoorLevel && makePoorLevel->isShowTut && !makePoorLevel->CheckComplete(false);
    return MPDropAreaChange::Accepts(dropped) && !isTooEarly;
}
void MPDropAreaDoor::OnRefused(BaseDraggableObject& dropped) {
    // An item that fits by its id was refused only for coming too early, and that is worth
    // explaining. One with a wrong id gets no message.
    if (MPDropAreaChange::Accepts(dropped)) makePoorLevel->CheckComplete(true);  // says why
}
bool MPDropAreaDoor::DropIn(BaseDraggableObject& dropped) {
    const int left = makePoorLevel->levelLength - makePoorLevel->currentPoint;  // what opens it has been counted
    // The 1 adds the opening item back, so the message counts as CheckComplete does. With 5 items
    // and 3 done before it, the count is now 4 and left is 1; 1 + 1 = 2 matches the 5 - 3 that
    // CheckComplete would have found.
    if (left > 0) makePoorLevel->SayWhatIsLeft(left + 1);
    return MPDropAreaChange::DropIn(dropped);
}

}  // namespace MakePoorLevel

// The second name is the direct base class; MPDropAreaChange stands before the two areas that
// derive from it.
COMPONENT(MakePoorLevel::MPDropAreaChange, ItemDropAreaChangeObject)
COMPONENT(MakePoorLevel::MPDropAreaDoor, MakePoorLevel::MPDropAreaChange)
COMPONENT(MakePoorLevel::MPDropAreaChangeWall, MakePoorLevel::MPDropAreaChange)
COMPONENT(MakePoorLevel::MPDropAreaBoy, ItemDropAreaNormal)
COMPONENT(MakePoorLevel::MPCatDrag, ItemDragNormal)
COMPONENT(MakePoorLevel::MPDropAreaCat, ItemDropAreaNormal)
COMPONENT(MakePoorLevel::MPDropAreaTimePiece, ItemDropAreaNormal)
COMPONENT(MakePoorLevel::MPBoyController, CharacterController)
COMPONENT(MakePoorLevel::MPWomenController, Component)
COMPONENT(MakePoorLevel::MakePoorLevel, LevelFind)
