/*
 * Reactions of items that are dragged, dropped on, tapped or merely shown. The item bases call
 * ActionEnd, OnMatch or TapOn, and the overrides here show and hide objects, play sounds, change a
 * character and, where a flag asks for it, count a step for the level. OnEnable starts the effects
 * that need no touch. Later changes wait on a timer, a fade or the routine Wait. Little state is
 * kept beyond the scene's own: the rubbish index, the tapped flag and the remembered colliders.
 */
#include "core/items/drag_drop_items.h"

#include <algorithm>

#include "core/audio/audio_ctrl.h"
#include "core/level/own_level.h"
#include "core/level/staged_level.h"
#include "engine/animation/figure_names.h"
#include "engine/animation/tween.h"
#include "engine/graphics/picture.h"

namespace DragDrop {

static void ShowAll(const Objects& things) {
    for (auto& thing : things) SetShown(thing, true);
}
static void Play(const AudioMulti& sound) { AudioCtrl::Instance().PlayOneShot(sound.GetSoundMulti()); }
static void PlayAll(const std::vector<AudioMulti>& sounds) {
    for (auto& sound : sounds) Play(sound);
}

// Things to drag

void ItemDrag_DragDrop::ActionEnd() {
    ItemDragBase::ActionEnd();
    // The target has a flag of its own, success. With both set, one drop adds two points.
    if (isProcess) OwnLevel::AddPoint(*object);
    SetShown(objOn, true);
    SetShown(objOff, false);
}

void ItemDragSwapContent::OnHeld(bool isHeld) {
    auto picture = Display().Get<ArtRenderer>();
    // The flag serves as the index: 0 at rest, 1 while dragged. With a single picture in the list,
    // a drag changes nothing.
    if (picture && size_t(isHeld) < spriteContents.size()) picture->art = spriteContents[size_t(isHeld)];
}
void ItemDragSwapContent::Initialize(Level& level) {
    ItemDragBase::Initialize(level);
    // Puts the resting picture on before the first drag.
    OnHeld(false);
}

void ItemDragOffObj::ActionEnd() {
    ItemDrag_DragDrop::ActionEnd();
    if (showSub) finalMessage.Toast(2);
}

void ItemSwap::ActionEnd() {
    // Builds on the plain drag base, so unlike its neighbours it has no flag for counting a step.
    ItemDragBase::ActionEnd();
    SetShown(swapObj, true);
    AudioCtrl::Instance().PlayOneShot("correct");
}

// Targets

void ItemDrop_DragDrop::OnMatch(Item::NumberedDrag&) {
    SetTouchable(false);
    ShowAll(objONs);
    Play(sound);
    if (disableObj) object->Hide();
    if (success) OwnLevel::AddPoint(*object);
}

void ItemDropAnim::OnMatch(Item::NumberedDrag& item) {
    ItemDrop_DragDrop::OnMatch(item);
    // Wraps the two single slot names in lists to share Apply, which skips empty names.
    CharacterChange{animHander, nameAnim, {nameSlot}, {nameSlotOff}}.Apply();
    SetShown(enableObj, true);
}

void ItemDropFade::OnMatch(Item::NumberedDrag&) {
    if (anim) {
        anim->object->Show();
        anim->PlayDefault();
    }
    AudioCtrl::Instance().PlayOneShot(sound);
    SetTouchable(false);
    SetShown(contentNew, true);
    // Without a picture to fade there is no end to wait for, and the clip's object stays shown.
    if (!contentFade) return;
    // The end of the fade hides the clip's object as well, however long the clip itself is.
    FadeTo(*contentFade, 0, 1).OnDone(this, [this] {
        if (anim) anim->object->Hide();
        contentFade->object->Hide();
    });
}

void ItemDropHide_On::SetActive(bool isBefore) {
    SetShown(objBefore, isBefore);
    SetShown(objAfter, !isBefore);
}
void ItemDropHide_On::OnMatch(Item::NumberedDrag&) {
    SetActive(false);
    SetTouchable(false);
}

void ItemDropTrash::OnMatch(Item::NumberedDrag&) {
    if (anim) anim->PlayDefault();
    AudioCtrl::Instance().PlayOneShot(sound);
    // Starts at -1 and stops at the last piece: three pieces give 0, 1, 2, 2. The size is cast to
    // int before the subtraction, so an empty list gives -1, which the next check skips, and not a
    // huge unsigned number.
    idxGar = std::min(idxGar + 1, int(garbages.size()) - 1);
    if (idxGar >= 0) SetShown(garbages[size_t(idxGar)], true);
}

// Things to tap

void ItemTap_DragDrop::TapOn() {
    ItemTapBase::TapOn();
    SetTouchable(false);
    // The step is taken at the tap and kept in the callback, though it counts after the delay. The
    // objects and sounds below do not wait for it.
    if (isItemProcess) After(timeDelaySucess, [step = ActedStep(*object)] { step.Count(); });
    ShowAll(objOns);
    PlayAll(sounds);
}

void ItemTapActiveObj::TapOn() {
    ItemTap_DragDrop::TapOn();
    SetShown(objStart, false);
    SetShown(objOn, true);
    finalMessage.Toast(2);
    // Without hideObj the swap is permanent.
    if (!hideObj) return;
    // Swaps the objects back, but the item stays untouchable from the base's TapOn, so this does
    // not make it ready for another tap.
    After(timeDelayHide, [this] {
        SetShown(objOn, false);
        SetShown(objStart, true);
    });
}

void ItemTapShowObj::Initialize(Level&) { isTap = false; }
void ItemTapShowObj::TapOn() {
    ItemTapBase::TapOn();
    isTap = true;
    // Remembers the colliders' states as it closes them; GetStates and SetCollider rely on that
    // memory.
    closed.Close(boxCollider2Ds);
    SetTouchable(false);
    SetShown(screenObj, true);
    SetShown(content, false);
}
std::vector<bool> ItemTapShowObj::GetStates() {
    std::vector<bool> states;
    for (auto& collider : boxCollider2Ds) states.push_back(closed.IsMeantToBeOn(collider));
    return states;
}
void ItemTapShowObj::SetCollider(std::vector<bool> areOn) {
    // Restoring first gives colliders beyond a short list their old state. With three colliders
    // and a list of one false, the first goes off and the other two return to how they were before
    // the tap.
    closed.Restore();
    for (size_t i = 0; i < std::min(areOn.size(), boxCollider2Ds.size()); ++i)
        if (boxCollider2Ds[i]) boxCollider2Ds[i]->SetEnabled(areOn[i]);
}

// An empty animation name keeps the present animation. Slots are switched on before others go off,
// so a slot named in both lists ends up off.
void CharacterChange::Apply() const {
    if (!animHander) return;
    if (!nameAnim.empty()) animHander->SetAnim(nameAnim);
    for (auto& slot : nameSlotsOn)
        if (!slot.empty()) animHander->SetActiveSlot(slot, true);
    for (auto& slot : nameSlotsOff)
        if (!slot.empty()) animHander->SetActiveSlot(slot, false);
}

void CharacterChange::ValidateNames(const Data& fields) const {
    // Without a character the names are checked against a null figure.
    FigureNames names(animHander ? animHander->Anim() : nullptr, fields);
    names.CheckAnimation(nameAnim);
    for (auto slots : {&nameSlotsOn, &nameSlotsOff})
        for (auto& slot : *slots) names.CheckSlot(slot);
}

void ItemDropAnim::Validate(const Data& fields) const {
    // Must build the same change as OnMatch, so that the names checked are the names applied.
    CharacterChange{animHander, nameAnim, {nameSlot}, {nameSlotOff}}.ValidateNames(fields);
}

void ItemTapAnim::TapOn() {
    ItemTapBase::TapOn();
    SetTouchable(false);
    Apply();
    ShowAll(objOns);
    PlayAll(audioMultis);
}

void ItemTapNoti::TapOn() {
    ItemTapBase::TapOn();
    finalMessage.Toast(2.5f);
}

// Whenever shown

void ItemAnimOnEnable::OnEnable() {
    // The animation's name is fixed, so the figure has to have one called Drop.
    if (anim) anim->SetAnim("Drop", 0.1f, isLoop);
}
void PlayOneSound::OnEnable() { Play(audioMulti); }

Routine DelayHideObj::Wait() {
    co_await Seconds(timeDelayHide);
    // Subclasses choose what vanishes: by default the component's own object, in ItemHideObj
    // another one, and in DelayShow none, which leaves just the showing below.
    if (auto hidden = Hidden()) hidden->Hide();
    SetShown(objOn, true);
}

void DelayShow::OnEnable() {
    // Hidden anew each time this object is shown, so the delay starts over from a hidden state.
    SetShown(objOn, false);
    Wait();
}

}  // namespace DragDrop

// The second argument repeats the base class from the header; keep the two in step.
// CharacterChange is a plain struct and has no entry.
COMPONENT(DragDrop::ItemDrag_DragDrop, Item::ItemDragBase)
COMPONENT(DragDrop::ItemDragSwapContent, DragDrop::ItemDrag_DragDrop)
COMPONENT(DragDrop::ItemDragOffObj, DragDrop::ItemDrag_DragDrop)
COMPONENT(DragDrop::ItemSwap, Item::ItemDragBase)
COMPONENT(DragDrop::ItemDrop_DragDrop, Item::ItemDropBase)
COMPONENT(DragDrop::ItemDropAnim, DragDrop::ItemDrop_DragDrop)
COMPONENT(DragDrop::ItemDropFade, Item::ItemDropBase)
COMPONENT(DragDrop::ItemDropHide_On, Item::ItemDropBase)
COMPONENT(DragDrop::ItemDropTrash, Item::ItemDropBase)
COMPONENT(DragDrop::ItemTap_DragDrop, Item::ItemTapBase)
COMPONENT(DragDrop::ItemTapActiveObj, DragDrop::ItemTap_DragDrop)
COMPONENT(DragDrop::ItemTapShowObj, Item::ItemTapBase)
COMPONENT(DragDrop::ItemTapAnim, Item::ItemTapBase)
COMPONENT(DragDrop::ItemTapNoti, Item::ItemTapBase)
COMPONENT(DragDrop::ItemAnimOnEnable, Component)
COMPONENT(DragDrop::ItemAnimEnable, Component)
COMPONENT(DragDrop::PlayOneSound, Component)
COMPONENT(DragDrop::DelayHideObj, Component)
COMPONENT(DragDrop::ItemHideObj, DragDrop::DelayHideObj)
COMPONENT(DragDrop::DelayShow, DragDrop::DelayHideObj)
