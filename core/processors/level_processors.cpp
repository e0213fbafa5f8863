/*
 * Carries a processor's Do and Undo to the level around it or to the screen over it. Voices, final
 * messages and subtitles go to the Level above the object, while HUD changes pass through
 * ScreenProcessor, which looks up the current GameplayScreen and hands it to Tell or TakeBack.
 * Tutorials add a stored mark per key, which the settings keep and which stops a second showing.
 * Where there is no level or no screen, the request is dropped.
 */
#include "core/processors/level_processors.h"

#include "core/level/level.h"
#include "core/views/gameplay_screen.h"
#include "engine/platform/settings_store.h"
#include "sdk/foundation/mutil_language.h"

// Builds the settings key shared by the tutorials and CheckCompleteTut: "lv2_drag_money" becomes
// "showed_tutorial_lv2_drag_money". With another prefix, marks that are already stored would no
// longer be found.
static std::string ShownKey(const std::string& tutorial) { return "showed_tutorial_" + tutorial; }

namespace Processable {

// The level's own words

void PlayVoiceProcessor::Do() {
    if (auto level = object->GetAbove<Level>()) level->TryToPlayVoice(VoiceId);
}

// Gives null when there is no level above or it has no message handle, so callers must test the
// result.
static LevelFinalMessageHandle* MessagesOf(const Object& object) {
    auto level = object.GetAbove<Level>();
    return level ? level->Get<LevelFinalMessageHandle>() : nullptr;
}
void SetFinalMessageProcessor::Do() {
    if (auto messages = MessagesOf(*object)) messages->SetFinalMessage(finalMessageId);
}
// Does not call the base Do, which would set the message unconditionally; the handle decides
// whether the id is taken.
void TryToOverrideFinalMessageProcessor::Do() {
    if (auto messages = MessagesOf(*object)) messages->TryToOverrideFinalMessage(finalMessageId);
}

void PlaySoundWithSubTitleProcessor::Do() {
    if (audioSource && audioClip) {
        // Ends what the source is still playing, so that the new clip does not overlap it.
        audioSource->Stop();
        audioSource->PlayOneShot(audioClip, volume);
    }
    auto level = object->GetAbove<Level>();
    // Independent of the sound: the subtitle appears even without a source or clip, and an empty
    // key leaves just the sound.
    if (level && !subtitleKey.empty()) level->ShowToastMessageById(subtitleKey, duration);
}

// The screen

void ScreenProcessor::Do() {
    // The screen is looked up on each call and not stored, so no pointer to a closed one is kept
    // here.
    if (auto screen = GameplayScreen::Current()) Tell(*screen);
}
void ScreenProcessor::Undo() {
    if (auto screen = GameplayScreen::Current()) TakeBack(*screen);
}

void ShowToastProcessor::Tell(GameplayScreen& screen) { screen.ShowToast(toastKey, 3); }
void HideToastProcessor::Tell(GameplayScreen& screen) { screen.HideToast(); }
void HideHintButtonProcessor::Tell(GameplayScreen& screen) { screen.HideHintButton(); }
// Reached through Undo. It shows the button without regard to whether it was visible before Do.
void HideHintButtonProcessor::TakeBack(GameplayScreen& screen) { screen.ShowHintButton(); }

// There is no TakeBack, so Undo leaves the text in place of the bar.
void SetProgressTextUIProcessor::Tell(GameplayScreen& screen) {
    screen.ActiveProgressText(true);
    screen.ActiveProgressBar(false);
}
void SetProgressTextValueProcessor::UpdateValue(int setValue) {
    // Stored before Do because Tell reads the field. With value 10, ReduceValue(3) arrives here as
    // 7. The number is kept even when no screen is there to show it.
    value = setValue;
    Do();
}
void SetProgressTextValueProcessor::Tell(GameplayScreen& screen) {
    screen.SetProgressText(
        MutilLanguage::getStringWithKey("level_41_speed", StateCapText::FirstCap, FormatText::F_Int, value));
}

void SetDraggableAndDroppableUIProcessor::Tell(GameplayScreen& screen) {
    // The callback captures a copy of the reference and not this processor, and tests it when the
    // drop happens.
    screen.ActiveDraggableAndDroppable([steps = callbackAfterDropIn] {
        if (steps) steps->Do();
    });
}
void SetDraggableAndDroppableUIProcessor::TakeBack(GameplayScreen& screen) { screen.DeactivateDraggableAndDroppable(); }

void FillSpriteToUIGameplay::Tell(GameplayScreen& screen) {
    // The flight starts at the target's position, so nothing can be spawned without one. The id
    // matters only when fillIcon is false.
    if (!targetTransform) return;
    if (fillIcon)
        screen.SpawnFxFindItem(targetTransform->Position(), sprite);
    else
        screen.SpawnFxCollectFindItem(targetTransform->Position(), sprite, id);
}

// The pointing hand

void TutorialProcessor::Tell(GameplayScreen& screen) {
    // Any stored value other than 1 counts as not yet shown. The mark is written after Show, and
    // as Tell runs only with a screen, a call without one leaves the tutorial available for later.
    if (settings.GetInt(ShownKey(key)) == 1) return;
    Show(screen);
    settings.SetInt(ShownKey(key), 1);
}
void ShowTutorialProcessor::Show(GameplayScreen& screen) {
    if (first && second) screen.ActiveHandMoveTut(*first, *second);
}
void ShowTapTutorialProcessor::Show(GameplayScreen& screen) {
    // With isActiveTut false no hand appears, yet Tell still writes the mark, so a later tutorial
    // with the same key is skipped.
    if (isActiveTut && target) screen.ActiveHandTapTut(*target);
}
// Hides the hand without touching the stored marks.
void HideTutorialProcessor::Tell(GameplayScreen& screen) { screen.DeactiveHandTut(); }

}  // namespace Processable

// Writes the mark directly, without needing a screen. A tutorial whose key is "lv2_drag_money"
// will then not be shown, so the two strings must stay equal.
void CheckCompleteTut::Do() { settings.SetInt(ShownKey("lv2_drag_money"), 1); }

// Direct subclasses of ScreenProcessor are listed under Processor, as ScreenProcessor has no entry
// of its own.
COMPONENT(Processable::AssignHintProcessor, Processable::Processor)
COMPONENT(Processable::PlayVoiceProcessor, Processable::Processor)
COMPONENT(Processable::SetFinalMessageProcessor, Processable::Processor)
COMPONENT(Processable::TryToOverrideFinalMessageProcessor, Processable::SetFinalMessageProcessor)
COMPONENT(Processable::PlaySoundWithSubTitleProcessor, Processable::Processor)
COMPONENT(Processable::ShowToastProcessor, Processable::Processor)
COMPONENT(Processable::HideToastProcessor, Processable::Processor)
COMPONENT(Processable::HideHintButtonProcessor, Processable::Processor)
COMPONENT(Processable::SetProgressTextUIProcessor, Processable::Processor)
COMPONENT(Processable::SetProgressTextValueProcessor, Processable::Processor)
COMPONENT(Processable::SetDraggableAndDroppableUIProcessor, Processable::Processor)
COMPONENT(Processable::FillSpriteToUIGameplay, Processable::Processor)
COMPONENT(Processable::TutorialProcessor, Processable::Processor)
COMPONENT(Processable::ShowTutorialProcessor, Processable::TutorialProcessor)
COMPONENT(Processable::ShowTapTutorialProcessor, Processable::TutorialProcessor)
COMPONENT(Processable::HideTutorialProcessor, Processable::Processor)
COMPONENT(CheckCompleteTut, Processable::Processor)
