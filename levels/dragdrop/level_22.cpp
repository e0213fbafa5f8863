// Level/Level22: Cockroaches sit under things. Pull a thing aside, and slap what comes out with the slipper. Some
// are wound up again, until the key is taken away.
#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/items/item_bases.h"
#include "core/items/pressable.h"
#include "core/level/level_drag_drop.h"
#include "core/touch/interact_handler.h"
#include "core/views/gameplay_screen.h"
#include "engine/physics/collider.h"
#include "levels/dragdrop/tool_drop.h"

namespace DragDrop {

class ItemDragCockroach;
class Level_22;

/// Authored hidden: it reports to its level whenever it is shown.
class Cockroach_22 : public Item::ItemDropBase {
  public:
    Ref<Object> animObj;  // the slap
    Ref<Particles> smokeVFX;
    Ref<Renderer> content;
    Ref<ItemDragCockroach> cover;

    void Initialize(Level& level) override;
    void OnEnable() override;
    /// It runs again.
    void WindUp();
    /// Back under its cover, as in the beginning.
    void HideAgain();
    /// It is to be found again when nobody can wind it up any more.
    void NoticeUndone() override;

    FIELDS(Cockroach_22, animObj, smokeVFX, content)
    REQUIRED(Cockroach_22, animObj, smokeVFX, content)
    OPERATIONS(Cockroach_22, WindUp, HideAgain)

  protected:
    bool Take(Item::NumberedDrag& thing) override;

  private:
    Task Vanish();

    LevelOf<Level_22> level_22{this};
    bool isHomeAgain = false;
};

/// Covers a cockroach until it has been pulled far enough, wherever the finger has taken hold of it.
class ItemDragCockroach : public Item::ItemDragBase {
  public:
    float distanceMin = 1;
    Ref<Object> CockroachObj;

    void Start() override;
    void BeginDrag() override;
    void SetPosition(Vector2 finger) override;
    bool OnLetGo() override;
    void CoverAgain();

    FIELDS(ItemDragCockroach, distanceMin, CockroachObj)
    REQUIRED(ItemDragCockroach, CockroachObj)

  private:
    bool isActive = true;  // still covering
    Vector2 posOrigin;
    std::optional<Vector2> grip;  // from the finger to its own place
};

/// Keeps its drawing order while it is dragged.
class ItemSlipper : public Item::ItemDragBase {
  public:
    void BeginDrag() override {
        ItemDragBase::BeginDrag();
        PutBack();
    }
};

class Level_22 : public LevelDragDrop {
  public:
    std::vector<Ref<Cockroach_22>> cockroach_22s;
    Ref<AnimHander> animMother;
    Ref<Object> slipperTransform;  // where the tutorial hand starts
    Ref<Pullable> key;             // that winds them up, if any does

    Level_22() { secondsAfterWin = secondsAfterLose = 1.25f; }
    void Initialize() override;
    /// While they can be wound up again, nothing else helps.
    Hint* GetHint() override;
    bool CanBeWoundUp() const;

    void MotherPanic();
    /// Until the first slap, the hand points from the slipper to a cockroach.
    void EnableTut();
    void CheckForTut() { EnableTut(); }
    void DisableTut();
    void UpdateCountCockroach() { AddPoint(); }
    /// It is no longer off, and the progress says so.
    void UncountCockroach() {
        isWoundUp = true;
        TriggerUpdateProgress(--currentPoint, levelLength);
    }
    HintOrder ListedHints() const override { return InOrder(cockroach_22s); }

    FIELDS(Level_22, cockroach_22s, animMother, slipperTransform, key)
    REQUIRED(Level_22, animMother, slipperTransform)
    OPERATIONS(Level_22, CheckForTut)

  protected:
    void OnWon() override { EndIn("idle"); }
    void OnLost() override { EndIn("hoang_so"); }

  private:
    void EndIn(const std::string& animation);

    bool isEnableTut = false;
    bool isWoundUp = false;  // one of them has been
};

// The level

void Level_22::Initialize() {
    levelLength = int(cockroach_22s.size());
    itemDrops.clear();
    for (auto& cockroach : cockroach_22s) itemDrops.emplace_back(cockroach.Get());
    LevelDragDrop::Initialize();
    animMother->SetAnim("idle", 1);
}

Hint* Level_22::GetHint() { return CanBeWoundUp() ? &key->hint : LevelDragDrop::GetHint(); }

bool Level_22::CanBeWoundUp() const {
    auto collider = key ? key->Get<Collider>() : nullptr;
    return isWoundUp && collider && collider->IsOn();
}

void Level_22::MotherPanic() {
    animMother->SetAnim("hoang_so");
    CancelCalls("Idle");
    After("Idle", 2, [this] { animMother->SetAnim("idle"); });
}

void Level_22::EndIn(const std::string& animation) {
    CancelCalls("Idle");  // it would interrupt the closing sequence
    DisableTut();
    animMother->SetAnim(animation, 1);
}

void Level_22::EnableTut() {
    auto screen = GameplayScreen::Current();
    if (currentPoint > 0 || cockroach_22s.empty() || !screen) return;
    isEnableTut = true;
    auto shown = std::ranges::find_if(cockroach_22s, [](auto& cockroach) { return cockroach->object->IsShown(); });
    auto& target = shown != cockroach_22s.end() ? *shown : cockroach_22s.front();
    screen->ActiveHandMoveTut(*slipperTransform, *target->object);
}

void Level_22::DisableTut() {
    auto screen = GameplayScreen::Current();
    if (std::exchange(isEnableTut, false) && screen) screen->DeactiveHandTut();
}

// Cockroaches

void Cockroach_22::Initialize(Level&) {
    object->Hide();
    animObj->Hide();
}

void Cockroach_22::OnEnable() {
    if (!level_22) return;
    level_22->MotherPanic();
    level_22->EnableTut();
}

bool Cockroach_22::Take(Item::NumberedDrag& thing) {
    thing.GiveBack();
    level_22->DisableTut();
    hint.SetIsPassed(true);
    isHomeAgain = false;
    SetTouchable(false);
    if (!thing.Get<ItemSlipper>()) return true;
    level_22->interactHandler->NoteUse(*this, object->Position());  // the stars burst here, not at the slipper
    level_22->UpdateCountCockroach();
    Vanish();
    return true;
}

Task Cockroach_22::Vanish() {
    co_await Slap(*this, animObj, smokeVFX);
    content->SetColor({1, 1, 1, 0});
}

void Cockroach_22::WindUp() {
    content->SetColor({1, 1, 1, 1});
    level_22->UncountCockroach();
}

void Cockroach_22::HideAgain() {
    isHomeAgain = true;
    SetTouchable(true);
    cover->CoverAgain();
    object->Hide();
}

void Cockroach_22::NoticeUndone() {
    ItemDropBase::NoticeUndone();
    if (isHomeAgain && !level_22->CanBeWoundUp()) hint.SetIsPassed(isHomeAgain = false);
}

// Covers

void ItemDragCockroach::Start() {
    if (auto cockroach = CockroachObj->Get<Cockroach_22>()) cockroach->cover = this;
    CockroachObj->Hide();
}

void ItemDragCockroach::CoverAgain() {
    isActive = true;
    SetTouchable(true);
}

void ItemDragCockroach::BeginDrag() {
    ItemDragBase::BeginDrag();
    posOrigin = Display().LocalPosition();
    grip.reset();
}

void ItemDragCockroach::SetPosition(Vector2 finger) {
    if (!grip) grip = GetPosDisplayObject() - finger;
    ItemDragBase::SetPosition(finger + *grip);
}

bool ItemDragCockroach::OnLetGo() {
    if (isActive && Distance(Display().LocalPosition(), posOrigin) >= distanceMin) {
        isActive = false;
        SetTouchable(false);
        CockroachObj->Show();
    }
    return false;
}

}  // namespace DragDrop

COMPONENT(DragDrop::Level_22, DragDrop::LevelDragDrop)
COMPONENT(DragDrop::Cockroach_22, Item::ItemDropBase)
COMPONENT(DragDrop::ItemDragCockroach, Item::ItemDragBase)
COMPONENT(DragDrop::ItemSlipper, Item::ItemDragBase)
