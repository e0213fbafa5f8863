// Level/Level28: A swarm has come for dinner. Every remedy drives one guest away, the nearest; with the last of them
// gone the ointment helps, and then the blanket can be drawn over her.
#include <algorithm>
#include <utility>

#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/items/plain_items.h"
#include "core/level/staged_level.h"
#include "core/touch/reactions.h"
#include "engine/animation/tween.h"

static constexpr float mixSeconds = 0.1f;

// The guests

class MosquitoController : public Component {
  public:
    std::vector<Ref<Object>> mosquitos;  // those who have left, then the next and the others; what they wear is dropped
    Ref<Object> mosquitoSpray;           // the cloud
    Ref<Object> mosquitoRacket;          // shown beside the one that it hits
    std::string leaving, sprayed;        // how a guest looks then
    Sound::Clip crySound;
    bool nearestFirst = false;  // whoever is nearest to a remedy is next to leave: the one that the player means

    int GetNumberOfMosquito() const { return int(mosquitos.size() - taken); }
    /// A remedy is used there.
    void ChooseNext(Vector2 place) {
        const auto next = mosquitos.begin() + ptrdiff_t(Next(place));
        if (next != mosquitos.end()) std::rotate(mosquitos.begin() + ptrdiff_t(taken), next, next + 1);
    }
    /// Whether whoever would leave then has this on.
    bool IsNextWearing(const Object& gear, Vector2 place) const {
        const size_t next = Next(place);
        return next < mosquitos.size() && gear.IsActive() && gear.IsInside(*mosquitos[next]);
    }

    // Each takes the next one. False, and nothing happens, when none is left.

    bool RemoveMosquito(float delay, bool isFlip) {
        auto mosquito = GetMosquito();
        if (mosquito) IRemoveMosquito(mosquito, delay, isFlip);
        return bool(mosquito);
    }
    bool RemoveMosquito(Ref<Object> pos, float duration, bool isScaleToZero) {
        auto mosquito = GetMosquito();
        if (mosquito) IHide(mosquito, pos, duration, isScaleToZero);
        return bool(mosquito);
    }
    bool UseMosquitoRacket() {
        auto mosquito = GetMosquito();
        if (mosquito) IUseRacket(mosquito);
        return bool(mosquito);
    }
    bool UseMosquitoSpray() {
        auto mosquito = GetMosquito();
        if (mosquito) IUseSpray(mosquito);
        return bool(mosquito);
    }

    FIELDS(MosquitoController, mosquitos, mosquitoSpray, mosquitoRacket, leaving, sprayed, crySound, nearestFirst)
    REQUIRED(MosquitoController, mosquitos, mosquitoSpray)

  private:
    /// Of those who are still there.
    size_t Next(Vector2 place) const {
        if (!nearestFirst) return taken;
        constexpr Vector2 middle{0, 0.3f};  // of a guest, from its feet
        auto distance = [&](auto& guest) { return Distance(guest->Position() + middle, place); };
        auto nearest = std::min_element(mosquitos.begin() + ptrdiff_t(taken), mosquitos.end(),
                                        [&](auto& one, auto& other) { return distance(one) < distance(other); });
        return size_t(nearest - mosquitos.begin());
    }
    Ref<Object> GetMosquito() {
        if (taken == mosquitos.size()) return {};
        auto mosquito = mosquitos[taken++];
        if (auto picture = mosquito->Get<Renderer>()) picture->SetOrder(inFront);  // its way out is to be seen
        for (auto gear : mosquito->GetAllBelow<Acting::NamedSteps>()) gear->Perform();
        return mosquito;
    }
    static void Look(const Object& mosquito, const std::string& animation) {
        auto figure = mosquito.Get<AnimHander>();
        if (figure && !animation.empty()) figure->SetAnim(animation, mixSeconds);
    }
    Task IRemoveMosquito(Ref<Object> mosquito, float delay, bool isFlip) {
        constexpr float turnSeconds = 0.3f, flightSeconds = 3, fadeSeconds = 0.4f;
        const InputLock busy = level->HoldDuringAct({});
        const Vector2 scale = mosquito->LocalScale();
        for (int turns = isFlip ? 3 : 0; turns > 0; --turns) {
            mosquito->SetLocalScale({-scale.x, scale.y});
            co_await Seconds(turnSeconds);
            mosquito->SetLocalScale(scale);
            co_await Seconds(turnSeconds);
        }
        std::vector<Vector2> path = {{1, 0.5f}, {2, -0.5f}, {3, 0.5f}, {4, -0.5f}, {5, 0}};
        for (auto& point : path) point += mosquito->Position();
        co_await Seconds(delay);
        Look(*mosquito, leaving);
        Hear(crySound);
        // On a wide screen the path ends in sight.
        if (auto picture = mosquito->Get<Renderer>())
            FadeTo(*picture, 0, fadeSeconds).Delay(flightSeconds - fadeSeconds);
        co_await MoveAlongCurve(*mosquito, path, flightSeconds);
        mosquito->Hide();
    }

    /// To a hiding place, in which it shrinks away, or just to `pos`.
    Task IHide(Ref<Object> mosquito, Ref<Object> pos, float duration, bool isScaleToZero) {
        constexpr Vector2 hidingPlace = {-1.225f, -0.255f};
        const InputLock busy = level->HoldDuringAct({});
        co_await MoveTo(*mosquito, isScaleToZero ? hidingPlace : pos->Position(), duration);
        if (isScaleToZero) co_await ScaleTo(*mosquito, {}, duration);
        mosquito->Hide();
    }

    Task IUseRacket(Ref<Object> mosquito) {
        const InputLock busy = level->HoldDuringAct({});
        Look(*mosquito, "Zap");
        if (mosquitoRacket) {
            mosquitoRacket->SetPosition(mosquito->Position());
            mosquitoRacket->Show();
        }
        co_await Seconds(2);
        if (mosquitoRacket) mosquitoRacket->Hide();
        mosquito->Hide();
    }

    Task IUseSpray(Ref<Object> mosquito) {
        const InputLock busy = level->HoldDuringAct({});
        mosquitoSpray->SetPosition(mosquito->Position() + Vector2{0.5f, 0.5f});
        mosquitoSpray->Show();
        Look(*mosquito, sprayed);
        Hear(crySound);
        co_await Seconds(1);
        mosquito->Hide();
        mosquitoSpray->Hide();
    }

    static constexpr int inFront = 45;

    LevelOf<StagedLevel> level{this};
    size_t taken = 0;
};
COMPONENT(MosquitoController, Component)

// Who is on the menu

class Level28_Drag;

class Level28_GirlHolder : public Item::DropOf<Level28_Drag> {
  public:
    Ref<AnimHander> animHander;
    Ref<Object> blanket, spiderWeb;  // over her for a moment
    Ref<Object> blanketNew;          // where she kicks it
    Sound::Clip blanketSound;

    void ActionWin() { animHander->SetAnim("Boi_thuoc", mixSeconds); }

    FIELDS(Level28_GirlHolder, animHander, blanket, blanketNew, spiderWeb, blanketSound)
    REQUIRED(Level28_GirlHolder, animHander, blanket, blanketNew, spiderWeb)

  protected:
    void Use(Level28_Drag& remedy) override;

  private:
    void ChangeClothe() { animHander->ChangeSkin("Vay_hong"); }
    Task ActionShow(Ref<Object> covering, bool showNew) {
        const InputLock busy = level->HoldDuringAct({object});
        covering->Show();
        co_await Seconds(1.5);
        covering->Hide();
        if (showNew) blanketNew->Show();
    }

    LevelOf<StagedLevel> level{this};
};
COMPONENT(Level28_GirlHolder, Item::ItemDropBase)

class Level28 : public StagedLevel {
  public:
    Ref<Item::PlainDrag> lastItemDrag;
    Ref<MosquitoController> mosquitoController;
    Ref<Level28_GirlHolder> girlHolder;
    Ref<Object> lastBlanket;

    Level28() { levelLength = 11; }
    void Initialize() override {
        StagedLevel::Initialize();
        lastItemDrag->Initialize(*this);
    }

    void RemoveMosquito(float delay) { UpdateAfterRemoveMosquito(mosquitoController->RemoveMosquito(delay, false)); }
    void RemoveMosquitoByBlanket() { UpdateAfterRemoveMosquito(mosquitoController->RemoveMosquito(0, true)); }
    void RemoveMosquito(Ref<Object> pos, float duration, bool isScaleToZero) {
        UpdateAfterRemoveMosquito(mosquitoController->RemoveMosquito(pos, duration, isScaleToZero));
    }
    void UpdateAfterRemoveMosquito(bool hasLeft) {
        if (!hasLeft) return;
        CountPoint();
        if (mosquitoController->GetNumberOfMosquito() == 0) lastItemDrag->SetIdtarget(1);
    }
    void EnableDragBlanket() {
        if (auto collider = lastBlanket->Get<Collider>()) collider->SetEnabled(true);
        girlHolder->ActionWin();
        CountPoint(false);
        AudioCtrl::Instance().PlayOneShot("yeah");
    }

    /// The last swipe comes after the last thing.
    HintOrder ListedHints() const override {
        auto order = InOrder(itemDrags, itemTaps, itemSwipes);
        order.insert(order.end() - ptrdiff_t(!itemSwipes.empty()), lastItemDrag.Get());
        return order;
    }

    FIELDS(Level28, lastItemDrag, mosquitoController, girlHolder, lastBlanket)
    REQUIRED(Level28, lastItemDrag, mosquitoController, girlHolder, lastBlanket)

  protected:
    /// The last swipe ends the level, after the last thing to drag.
    void OnWinning() override { AudioCtrl::Instance().PlayOneShot("yeah"); }
    void OnWon() override { TriggerUpdateProgress(levelLength, levelLength); }
};
COMPONENT(Level28, StagedLevel)

// Remedies

class Level28_Drag : public Item::PlainDrag {
  public:
    enum class Type : int { Normal, Clothe, SpiderWeb, Blanket, MosquitoRacket, MosquitoSpray, Lighter };
    Type type = Type::Normal;
    bool isFinalItemDrag = false;
    TextKey subDes;  // shown after use

    /// A guest takes it or not, depending on where it is held.
    bool HasPlace() const override { return isFinalItemDrag; }
    HandMove FindMove() const override { return type == Type::Normal ? HandMove() : PlainDrag::FindMove(); }
    /// Between the finger and what it holds.
    Vector2 Aim() const { return GetPosDisplayObject() - Vector2{0, Lift() / 2}; }
    void OnCameBack() override {
        if (isFinalItemDrag) level->ShowToastMessageById("sub_des_027_1", 3);
    }
    void ActionEnd() override {
        const bool wasUsedBefore = isComplete;
        PlainDrag::ActionEnd();
        if (wasUsedBefore || type == Type::MosquitoSpray) return;
        SetTouchable(false);
        if (isFinalItemDrag)
            level->EnableDragBlanket();  // it fits nowhere before
        else
            DriveAway();
        if (!subDes.empty()) level->ShowToastMessageById(subDes, 2);
    }

    FIELDS(Level28_Drag, type, isFinalItemDrag, subDes)

  private:
    void DriveAway() {
        level->mosquitoController->ChooseNext(Aim());
        switch (type) {
            case Type::SpiderWeb:
            case Type::Blanket:
                return level->RemoveMosquitoByBlanket();
            case Type::Lighter:
                return level->RemoveMosquito(1);
            case Type::Normal:
            case Type::Clothe:
                return level->RemoveMosquito(0);
            default:
                return;  // the target does it
        }
    }

    LevelOf<Level28> level{this};
};
COMPONENT(Level28_Drag, Item::PlainDrag)

void Level28_GirlHolder::Use(Level28_Drag& remedy) {
    using Type = Level28_Drag::Type;
    if (remedy.type == Type::Clothe) ChangeClothe();
    if (remedy.type == Type::SpiderWeb) ActionShow(spiderWeb, false);
    if (remedy.type == Type::Blanket) {
        ActionShow(blanket, true);
        Hear(blanketSound);
    }
}

/// Takes the racket and the spray, on whoever is next.
class Level28_Drop : public Item::DropOf<Level28_Drag> {
  public:
    Sound::Clip spraySound, electronicSockSound;
    Ref<Object> helmet, mask, lemon;  // worn by guests who do not mind the racket, the spray, the lemon

    bool Accepts(const BaseDraggableObject& thing) const override {
        using Type = Level28_Drag::Type;
        if (!DropOf::Accepts(thing)) return false;
        auto& remedy = static_cast<const Level28_Drag&>(thing);
        auto& gear = remedy.type == Type::MosquitoRacket ? helmet : remedy.type == Type::MosquitoSpray ? mask : lemon;
        return !gear || !level->mosquitoController->IsNextWearing(*gear, remedy.Aim());
    }

    FIELDS(Level28_Drop, spraySound, electronicSockSound, helmet, mask, lemon)

  protected:
    void Use(Level28_Drag& remedy) override {
        using Type = Level28_Drag::Type;
        auto& guests = *level->mosquitoController;
        guests.ChooseNext(remedy.Aim());
        if (remedy.type == Type::MosquitoSpray) {
            level->UpdateAfterRemoveMosquito(guests.UseMosquitoSpray());
            Hear(spraySound);
        }
        if (remedy.type == Type::MosquitoRacket) {
            level->UpdateAfterRemoveMosquito(guests.UseMosquitoRacket());
            Hear(electronicSockSound);
        }
    }

  private:
    LevelOf<Level28> level{this};
};
COMPONENT(Level28_Drop, Item::ItemDropBase)

/// The coil that is to be lit.
class Level28_Nhang : public Item::ItemDropBase {
  public:
    Ref<Object> fx;      // its smoke
    Ref<Object> batlua;  // what lights it
    Ref<Object> dotlua;  // it, lit
    Sound::Clip lighterSound;

    FIELDS(Level28_Nhang, fx, batlua, dotlua, lighterSound)
    REQUIRED(Level28_Nhang, fx, batlua, dotlua)

  protected:
    void OnMatch(Item::NumberedDrag&) override { Light(); }

  private:
    Task Light() {
        dotlua->Show();
        fx->Hide();
        Hear(lighterSound);
        batlua->Show();
        co_await TurnTo(*batlua, 58, 0.5f);
        fx->Show();
        batlua->Hide();
    }
};
COMPONENT(Level28_Nhang, Item::ItemDropBase)

/// Somebody jumps at it, or with `girlMain` it is the end.
class Level28_Swipe : public Item::PlainSwipe {
  public:
    Ref<AnimHander> animHander;
    Ref<Object> girlMain;
    TextKey subDes;

    void Awake() override {
        PlainSwipe::Awake();
        ShowBefore();
    }
    void SuccessSwipe() override {
        PlainSwipe::SuccessSwipe();
        if (animHander) PlayAnim();
        if (girlMain) {
            girlMain->Hide();
            level->Win();
        }
        if (!subDes.empty()) level->ShowToastMessageById(subDes, 2);
    }

    FIELDS(Level28_Swipe, animHander, girlMain, subDes)

  private:
    Task PlayAnim() {
        animHander->SetAnim("Jump", mixSeconds, false);
        co_await Seconds(0.4);
        level->mosquitoController->ChooseNext(animHander->object->Position());
        level->RemoveMosquito(animHander->object, 0.2f, true);
    }

    LevelOf<Level28> level{this};
};
COMPONENT(Level28_Swipe, Item::PlainSwipe)

class Level28_tap : public Item::ItemTapBase {
  public:
    bool isDisableCollider = false, isFan = false;  // a fan drives one away at every tap
    Ref<Object> showObj, hideObj;                   // each tap switches both over
    Ref<AnimHander> animHander;
    Sound::Clip sound;
    TextKey subDes;

    void TapOn() override {
        ItemTapBase::TapOn();
        Hear(sound);
        if (isDisableCollider) SetTouchable(false);
        for (auto& switched : {showObj, hideObj})
            if (switched) switched->SetShown(!switched->IsShown());
        if (animHander) animHander->SetAnim("On", mixSeconds);
        level->mosquitoController->ChooseNext(object->Position());
        if (isFan) {
            level->RemoveMosquito(0);
        } else if (!std::exchange(removedMosquito, true)) {
            level->RemoveMosquito(0.5f);
            if (showObj) After(2, [this] { showObj->Hide(); });
        }
        if (!subDes.empty()) level->ShowToastMessageById(subDes, 2);
    }

    FIELDS(Level28_tap, isDisableCollider, isFan, showObj, hideObj, animHander, sound, subDes)

  private:
    LevelOf<Level28> level{this};
    bool removedMosquito = false;
};
COMPONENT(Level28_tap, Item::ItemTapBase)
