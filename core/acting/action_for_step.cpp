#include "core/acting/action_for_step.h"

#include "core/audio/audio_ctrl.h"
#include "core/davir_game_ctrl.h"
#include "core/level/level.h"
#include "core/scenery/delay_action.h"
#include "core/views/gameplay_screen.h"
#include "engine/animation/figure_names.h"
#include "engine/animation/tween.h"
#include "engine/scene/scene.h"

namespace Item {

// Reading

/// The fields that a plain value, or a list of values, fills.
static const std::vector<std::string_view>* ShortFields(std::string_view kind) {
    static const std::map<std::string_view, std::vector<std::string_view>> fields{
        {"ShowObject", {"obj"}},
        {"HideObject", {"obj"}},
        {"EnableCollider", {"collider"}},
        {"DisableCollider", {"collider"}},
        {"PlayNormalSound", {"normalSound", "volumn"}},
        {"PlayMultilangSound", {"multilangSound", "volumn"}},
        {"ChangeSpineAnimation", {"skeletonAnimation", "animName", "isLoop"}},
        {"ChangeSpineSlotStatus", {"skeletonAnimation", "slotName", "activeSlot"}},
        {"ChangeSpineAttachment", {"skeletonAnimation", "slotName", "attachmentName"}},
        {"ChangeSpineSkin", {"skeletonAnimation", "skinName"}},
        {"ShowTextMultilang", {"key", "duration"}},
        {"Delay", {"duration"}},
        {"ChangeAlphaSprite", {"spriteRenderer", "alphaValue", "durationChangeAlpha"}},
        {"FillSprite", {"fillSpriteRenderer", "speedFill"}},
        {"FindItem", {"posTarget", "iconFind"}},
        {"PlayAnimator", {"animator", "animNameAnimator"}},
    };
    auto found = fields.find(kind);
    return found == fields.end() ? nullptr : &found->second;
}

const Acting::ActKind* ActSlot::KindOf(const Data& step) {
    auto found = Acting::ActKinds().find(step.names.size() == 1 ? step.names[0] : step.text);
    return found == Acting::ActKinds().end() ? nullptr : &found->second;
}

void ActSlot::Read(Reader& reader, const Data& step) {
    kind = KindOf(step);
    if (!kind) return Reader::Problem(step, "an act is expected");
    act = kind->read(reader, step.kind == Data::Map ? step.items[0] : Data{.file = step.file, .line = step.line});
}

void ActSlot::CopyFrom(const ActSlot& from, const Copies& copies) {
    kind = from.kind;
    act = kind ? kind->copy(*from.act, copies) : nullptr;
}

void ActionForStep::Read(Reader& reader, const Data& data) {
    if (ActSlot::KindOf(data)) {
        type = TypeOfAction::Act;
        return acted.Read(reader, data);
    }
    auto shortFields = data.names.size() == 1 ? ShortFields(data.names[0]) : nullptr;
    if (!shortFields) return function.Read(reader, data);
    auto& value = data.items[0];
    Data kind = value;
    kind.kind = Data::Text;
    kind.text = data.names[0];
    ReadValue(reader, kind, type);
    if (type == TypeOfAction::ShowTextMultilang) duration = 3;
    if (value.kind == Data::Map) return ReadFields(reader, value, *this);

    Data named;  // the same with the fields written out
    named.kind = Data::Map;
    named.file = value.file;
    named.line = value.line;
    if (value.kind == Data::List)
        named.items = value.items;
    else
        named.items = {value};
    if (named.items.size() > shortFields->size()) return Reader::Problem(value, "too many values");
    named.names.assign(shortFields->begin(), shortFields->begin() + long(named.items.size()));
    ReadFields(reader, named, *this);
}

void ActionForStep::Validate(const Data& fields) const {
    FigureNames names(skeletonAnimation.Get(), fields);
    names.CheckAnimation(animName);
    names.CheckSkin(skinName);
    if (type == TypeOfAction::ChangeSpineSlotStatus) names.CheckSlot(slotName);
    if (type == TypeOfAction::ChangeSpineAttachment) names.CheckAttachment(slotName, attachmentName);
    if (animator) animator->ValidateState(animNameAnimator, fields);
}

// Doing

bool ActionForStep::OnlySwitches() const {
    using enum TypeOfAction;
    constexpr TypeOfAction kinds[] = {ShowObject,
                                      HideObject,
                                      EnableCollider,
                                      DisableCollider,
                                      ChangeSpineAnimation,
                                      ChangeSpineSlotStatus,
                                      ChangeSpineAttachment,
                                      ChangeSpineSkin,
                                      PlayAnimator};
    return std::ranges::count(kinds, type) > 0;
}

void ActionForStep::Do() const {
    auto screen = DavirGameCtrl::Hud();
    switch (type) {
        case TypeOfAction::ShowObject:
            if (obj) obj->Show();
            break;
        case TypeOfAction::HideObject:
            if (obj) obj->Hide();
            break;
        case TypeOfAction::EnableCollider:
        case TypeOfAction::DisableCollider:
            if (collider) collider->SetEnabled(type == TypeOfAction::EnableCollider);
            break;
        case TypeOfAction::PlayNormalSound:
            AudioCtrl::Instance().PlayOneShot(normalSound, volumn);
            break;
        case TypeOfAction::PlayMultilangSound:
            AudioCtrl::Instance().PlayOneShot(multilangSound.GetSoundMulti(), volumn);
            break;
        case TypeOfAction::ChangeSpineAnimation:
            if (skeletonAnimation) skeletonAnimation->Body().Play(animName, isLoop, 0, 0.1f);
            break;
        case TypeOfAction::ChangeSpineSlotStatus:
            if (skeletonAnimation) skeletonAnimation->Body().SetSlotAlpha(slotName, activeSlot ? 1 : 0);
            break;
        case TypeOfAction::ChangeSpineAttachment:
            if (skeletonAnimation) skeletonAnimation->Body().SetAttachment(slotName, attachmentName);
            break;
        case TypeOfAction::ChangeSpineSkin:
            if (skeletonAnimation) skeletonAnimation->Body().ChangeSkin(skinName);
            break;
        case TypeOfAction::ShowTextMultilang:
            if (screen) screen->ShowToast(key, duration);
            break;
        case TypeOfAction::FillSprite:
            if (!fillSpriteRenderer) break;
            fillSpriteRenderer->reveal = Reveal::Outwards;
            Change(*fillSpriteRenderer, "revealed", 0, 1, speedFill,
                   [picture = fillSpriteRenderer](float part) { picture->SetRevealed(part); });
            break;
        case TypeOfAction::FindItem:
            if (screen && posTarget) screen->SpawnFxFindItem(posTarget->Position(), iconFind);
            break;
        case TypeOfAction::PlayAnimator:
            if (animator) animator->Play(animNameAnimator);
            break;
        default:
            function();
    }
}

Task ActionForStepManager::DoAll(Component& owner, std::reference_wrapper<StepList> list,
                                 std::function<void()> callback) {
    // A running coroutine keeps its arguments, and so this one keeps the clock waiting.
    auto level = owner.object->GetAbove<Level>();
    auto whenDone = [acted = level ? level->HoldClock() : nullptr, callback = std::move(callback)] {
        if (callback) callback();
    };
    return DoUntil(
        owner, list, [] { return false; }, std::move(whenDone));
}

Task ActionForStepManager::DoUntil(Waiter& owner, std::reference_wrapper<StepList> list,
                                   Acting::IsCancelled isListCancelled, std::function<void()> callback) {
    using Kind = ActionForStep::TypeOfAction;
    for (size_t i = 0; i < list.get().size(); ++i) {
        auto& step = list.get()[i];
        auto isCancelled = [&step, isListCancelled] { return step.IsCancelled() || isListCancelled(); };
        if (isCancelled() && step.type != Kind::Custom) continue;
        if (step.type == Kind::Act) {
            if (!step.acted.act) continue;
            auto playing = step.acted.act->Play(isCancelled);
            if (step.acted.act->wait) co_await playing;
        } else if (step.type == Kind::Delay) {
            co_await Acting::Pass(owner, step.duration, isCancelled);
        } else if (step.type == Kind::ChangeAlphaSprite) {
            if (!step.spriteRenderer) continue;
            float from = step.spriteRenderer->Alpha();
            for (float passed = 0; passed < step.durationChangeAlpha && !isCancelled(); passed += gameTime.delta) {
                if (step.spriteRenderer)
                    step.spriteRenderer->SetAlpha(Mix(from, step.alphaValue, passed / step.durationChangeAlpha));
                co_await NextFrame();
            }
            if (step.spriteRenderer && !isCancelled()) step.spriteRenderer->SetAlpha(step.alphaValue);
        } else {
            step.Do();
            if (step.type == Kind::Custom && !step.function.IsEmpty())
                co_await RealSeconds(DelayAction::WholeMilliseconds(step.duration));
        }
    }
    if (callback) callback();
}

void ActionForStepManager::StopAll(StepList& list) {
    for (auto& step : list) step.Stop();
}

}  // namespace Item
