// Level/Level72: A crowd of vampires, each sent off by another means: five things work on the vampire who fears them,
// and two work through the sunflower and the girl on the first one that is left.
#include <algorithm>

#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/items/step_items.h"
#include "core/level/level_drag_drop.h"
#include "core/processors/look_processors.h"
#include "engine/animation/tween.h"
#include "engine/graphics/particles.h"
#include "engine/scene/own.h"

using Processable::ChangeSpriteAlphaProcessor;

class Level_72 : public DragDrop::LevelDragDrop {
  public:
    Ref<AnimHander> animGirlHandle;
    Sound::Clip sighSound;

    Level_72() {
        introToastSeconds = 3.5f;
        secondsAfterLose = 2;
    }
    void Initialize() override {
        LevelDragDrop::Initialize();
        // Her sock and her pendant are items, drawn in place of these slots.
        animGirlHandle->SetActiveSlot("tat_chan_phai", false);
        animGirlHandle->SetActiveSlot("day_truyen", false);
    }
    HintOrder ListedHints() const override { return InOrder(itemDrags); }

    FIELDS(Level_72, animGirlHandle, sighSound)
    REQUIRED(Level_72, animGirlHandle)

  protected:
    void OnWon() override {
        animGirlHandle->SetAnim("tho_phao");
        AudioCtrl::Instance().PlayOneShot(sighSound);
    }
};

/// Is dropped where the finger is.
class ItemDrag_72 : public Item::ItemDrag {
  public:
    float Lift() const override { return 0; }
};

/// Base of this level's targets.
class ItemDrop_72 : public Item::ItemDropBase {
  public:
    bool Accepts(const BaseDraggableObject& thing) const override { return Fears(Item::NumberOf(thing).value_or(0)); }

  protected:
    enum ItemId { Incantation = 1, Sock, Rope, Electricity, Garlic, Water, Cross };

    virtual bool Fears(int itemId) const = 0;
    /// Starts the reaction to an item.
    virtual void PlayAction(int itemId) = 0;
    bool Take(Item::NumberedDrag& thing) override {
        PlayAction(thing.idTarget);
        thing.ActionEnd();
        thing.UseUp();
        return true;
    }

    LevelOf<Level_72> level72{this};
};

class ItemDropDracula_72 : public ItemDrop_72 {
  public:
    Ref<Skeleton> draculaAni;
    Ref<Object> inCantationOnBody, sock, cross, spiderRope;  // the items, as they look on him
    Ref<Object> draculaSprite;                               // takes his place when he freezes
    Ref<Object> bat;                                         // if any: shown when he begins to fade
    int fear = 0;                                            // the only item that drives him off; 0 for all of them
    bool isDisappear = false;                                // leaving or gone
    ActedStep step;                                          // counts when he is gone

    void Initialize(Level& level) override;
    void SetAnimation(const std::string& name) { draculaAni->Play(name); }
    /// In data: he takes nothing for a while.
    void SetIsDisappear(bool isAway) { isDisappear = isAway; }
    /// He takes fright, freezes into the still picture after `seconds`, and is gone 1.5 seconds later.
    Task Freeze(float seconds);

    FIELDS(ItemDropDracula_72, draculaAni, inCantationOnBody, sock, cross, draculaSprite, spiderRope, bat, fear)
    REQUIRED(ItemDropDracula_72, draculaAni, inCantationOnBody, sock, cross, draculaSprite, spiderRope)
    OPERATIONS(ItemDropDracula_72, SetIsDisappear)

  protected:
    bool Fears(int itemId) const override {
        return !isDisappear && (!fear || itemId == fear) &&
               ((itemId >= Incantation && itemId <= Electricity) || itemId == Cross);
    }
    void PlayAction(int itemId) override;

  private:
    static constexpr float leavingSeconds = 1.5f;

    void React(std::string_view sound, const std::string& animation);
    Task SmellSock();
    Task PlayAniSpider();
    void PlayAniDisappearSpecial();
    /// Fades him out.
    Task DisableGameObject();
    void FadeIncantation();
    void DisableDracula();
};

/// A target whose item drives off the first vampire that is not leaving yet. Without one it counts nothing.
class ItemDropIndirect_72 : public ItemDrop_72 {
  public:
    std::vector<Ref<ItemDropDracula_72>> listDracula;

    FIELDS(ItemDropIndirect_72, listDracula)

  protected:
    /// nullptr when there is none.
    Ref<ItemDropDracula_72> FirstPresent() const {
        auto found = std::ranges::find_if(listDracula, [](auto& one) { return one && !one->isDisappear; });
        return found == listDracula.end() ? nullptr : *found;
    }
};

class ItemDropFlower_72 : public ItemDropIndirect_72 {
  public:
    Ref<Object> fillWater, sunFlowerBefore;
    Ref<ChangeSpriteAlphaProcessor> changeSpriteAlphaSunFlower, changeSpriteAlphaLight, undoChangeSpriteAlphaSunFlower;

    FIELDS(ItemDropFlower_72, fillWater, sunFlowerBefore, changeSpriteAlphaSunFlower, changeSpriteAlphaLight,
           undoChangeSpriteAlphaSunFlower)
    REQUIRED(ItemDropFlower_72, fillWater, sunFlowerBefore, changeSpriteAlphaSunFlower, changeSpriteAlphaLight,
             undoChangeSpriteAlphaSunFlower)

  protected:
    bool Fears(int itemId) const override { return itemId == Water; }
    void PlayAction(int) override { Shine(); }

  private:
    Task Shine();
};

class ItemDropGirl_72 : public ItemDropIndirect_72 {
  public:
    Ref<Particles> fxSmoke;  // her breath
    bool drifts = false;     // to the vampire's nose

    FIELDS(ItemDropGirl_72, fxSmoke, drifts)
    REQUIRED(ItemDropGirl_72, fxSmoke)

  protected:
    bool Fears(int itemId) const override { return itemId == Garlic; }
    void PlayAction(int) override { Breathe(); }

  private:
    Task Breathe();
};

// A vampire

void ItemDropDracula_72::Initialize(Level& level) {
    ItemDrop_72::Initialize(level);
    inCantationOnBody->Hide();
}

void ItemDropDracula_72::PlayAction(int itemId) {
    isDisappear = true;
    step = ActedStep(*level72);
    switch (itemId) {
        case Incantation:
        case Cross:
            (itemId == Cross ? cross : inCantationOnBody)->Show();
            Freeze(1);
            break;
        case Sock:
            SmellSock();
            break;
        case Rope:
            PlayAniSpider();
            break;
        case Electricity:
            React("electricity", "dien_giat");
            After("DisableGameObject", 1, [this] { DisableGameObject(); });
            break;
    }
}

void ItemDropDracula_72::React(std::string_view sound, const std::string& animation) {
    AudioCtrl::Instance().PlayOneShot(sound);
    SetAnimation(animation);
}

Task ItemDropDracula_72::Freeze(float seconds) {
    isDisappear = true;
    React("killerFall1", "hoang_so");
    co_await Seconds(seconds);
    PlayAniDisappearSpecial();
    co_await Seconds(leavingSeconds);
    DisableDracula();
}

Task ItemDropDracula_72::SmellSock() {
    sock->Show();
    co_await Seconds(0.75);
    sock->Hide();
    React("Oe", "non");
    co_await Seconds(1);
    DisableGameObject();
}

Task ItemDropDracula_72::PlayAniSpider() {
    constexpr float ceiling = 4;
    React("sound_lv_036_hero", "to_nhen");
    spiderRope->Show();
    co_await Seconds(1);
    co_await MoveTo(*object, {object->Position().x, ceiling}, 1).Ease(Ease::Linear);
    DisableDracula();
}

void ItemDropDracula_72::PlayAniDisappearSpecial() {
    draculaAni->Body().SetAllSlotsAlpha(0);
    FadeIncantation();
    draculaSprite->Show();
}

Task ItemDropDracula_72::DisableGameObject() {
    cross->Hide();
    SetShown(bat, true);
    FadeIncantation();
    for (float left = leavingSeconds; left > 0; left -= gameTime.delta) {
        draculaAni->Body().SetAllSlotsAlpha(left / leavingSeconds);
        co_await NextFrame();
    }
    draculaAni->Body().SetAllSlotsAlpha(0);
    DisableDracula();
}

void ItemDropDracula_72::FadeIncantation() {
    if (auto fade = inCantationOnBody->Get<ChangeSpriteAlphaProcessor>()) fade->Do();
}

void ItemDropDracula_72::DisableDracula() {
    step.Count();
    object->Hide();
}

// The sunflower and the girl

Task ItemDropFlower_72::Shine() {
    constexpr float frightSeconds = 0.6f;
    const auto acted = level72->HoldClock();
    fillWater->Show();
    co_await Seconds(1);
    fillWater->Hide();
    changeSpriteAlphaSunFlower->Do();
    changeSpriteAlphaLight->Do();
    sunFlowerBefore->Hide();
    co_await Seconds(1);
    auto dracula = FirstPresent();
    if (!dracula) co_return;
    dracula->step = ActedStep(*level72);
    co_await dracula->Freeze(frightSeconds);
    undoChangeSpriteAlphaSunFlower->Do();
}

Task ItemDropGirl_72::Breathe() {
    constexpr float driftSeconds = 0.4f;
    const auto acted = level72->HoldClock();
    fxSmoke->object->Show();
    fxSmoke->Play();
    AudioCtrl::Instance().PlayOneShot("sound_lv_036_danh_ram");
    co_await Seconds(1);
    if (auto dracula = FirstPresent()) {
        dracula->step = ActedStep(*level72);
        if (drifts) MoveTo(*fxSmoke->object, dracula->sock->Position(), driftSeconds);  // the sock's place is his nose
        auto leaving = dracula->Freeze(1);
        co_await Seconds(1);
        fxSmoke->Stop();
        co_await leaving;
    }
    fxSmoke->object->Hide();
}

COMPONENT(Level_72, DragDrop::LevelDragDrop)
COMPONENT(ItemDrag_72, Item::ItemDrag)
COMPONENT(ItemDrop_72, Item::ItemDropBase)
COMPONENT(ItemDropDracula_72, ItemDrop_72)
COMPONENT(ItemDropIndirect_72, ItemDrop_72)
COMPONENT(ItemDropFlower_72, ItemDropIndirect_72)
COMPONENT(ItemDropGirl_72, ItemDropIndirect_72)
