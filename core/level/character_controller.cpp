/*
 * Shows a character's lines, either in a bubble with an entry of voiceText or as a toast on the
 * current gameplay screen.
 */
#include "core/level/character_controller.h"

#include "core/level/level.h"
#include "core/views/gameplay_screen.h"
#include "engine/base/format.h"

void CharacterController::Initialize(Level& owner) { level = &owner; }

void CharacterController::PlayText(int id, float seconds) {
    // An unset entry counts as missing, too: it is logged, and no bubble is spawned.
    if (id < 0 || size_t(id) >= voiceText.size() || !voiceText[size_t(id)].IsSet())
        return LogError(Format("Bruh! I didnt find any Girl voice text with ID {0}", id));
    if (auto bubble = Bubble()) bubble->SetInfo(voiceText[size_t(id)], seconds, true, true);
}

void CharacterController::ShowToast(std::string message, float seconds) {
    if (auto screen = GameplayScreen::Current()) screen->ShowToast(message, seconds);
}

COMPONENT(CharacterController, Component)
