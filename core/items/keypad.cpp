/*
 * Compares a typed code with the right one and tells the result through events and step lists. A
 * KeypadKey turns its fields into a command or a text and calls the Keypad above it, or else one
 * below its level. The typed text changes through SetTyped alone, so the display follows it.
 * CodeLock ties a Keypad to the code that a level's class knows.
 */
#include "core/items/keypad.h"

#include <array>

#include "core/audio/audio_ctrl.h"
#include "core/level/level.h"
#include "engine/animation/tween.h"
#include "engine/base/numbers.h"
#include "engine/scene/own.h"

using Item::ActionForStepManager::DoAll;

void Keypad::SetTyped(std::string text) {
    constexpr size_t displayed = 12;  // the last ones
    typed = std::move(text);
    // Of 15 typed characters the text from index 3 on is shown; up to 12 are shown whole.
    if (display) display->SetText(typed.substr(typed.size() - std::min(typed.size(), displayed)));
}

void Keypad::DeleteNumber() {
    if (!typed.empty()) SetTyped(typed.substr(0, typed.size() - 1));
}

void Keypad::Close() {
    object->Hide();
    Closed();
    DoAll(*this, CloseActions);
}

void Keypad::Confirm() {
    if (typed != code) {
        if (clearsWhenWrong) SetTyped("");
        AudioCtrl::Instance().PlayOneShot(failSound);
        ShakeAngle(*object, 3, 0.4f, 15);
        Confirmed(false);
        DoAll(*this, WrongActions);
        return;
    }
    if (closesWhenRight) object->Hide();
    // The right code typed again can still close the panel, but passes no hint and starts no list.
    if (std::exchange(isSolved, true)) return;
    PassHint();
    Confirmed(true);
    DoAll(*this, RightActions);
}

std::string KeypadKey::Does() const {
    if (telephoneState.empty() && numberTelephone.empty()) return key;
    constexpr std::array<std::string_view, 4> states{"number", "delete", "ok", "back"};
    const auto number = ParseNumber<size_t>(telephoneState);
    // `1` gives `delete`, and `0` gives `number` and so numberTelephone; a number from 4 on stays
    // as it is written.
    const std::string state(number && *number < states.size() ? states[*number] : telephoneState);
    return state.empty() || state == states[0] ? numberTelephone : state;
}

void KeypadKey::TapOn() {
    ItemTap::TapOn();
    auto keypad = object->GetAbove<Keypad>();
    if (auto level = keypad ? nullptr : object->GetAbove<Level>()) keypad = level->object->GetBelow<Keypad>();
    if (!keypad) return LogError(object->Path() + " has no Keypad");
    AudioCtrl::Instance().PlayOneShot(audioClip ? audioClip : keypad->keySound);
    ShakePlace(*object, 0.04f, 0.25f);
    const std::string does = Does();
    if (does == "delete")
        keypad->DeleteNumber();
    else if (does == "ok" || does == "call")
        keypad->Confirm();
    else if (does == "back")
        keypad->Close();
    else
        keypad->AddNumber(does);
}

void CodeLock::SetUp(Component& level, const char* code, const Ref<Label>& display, std::function<void()> onRight) {
    if (!passwordObj) return;
    auto& keypad = GetOrAdd<Keypad>(*passwordObj);
    keypad.code = code;
    if (display) keypad.display = display;
    if (failSound) keypad.failSound = failSound;
    keypad.Confirmed.Add(&level, [this, onRight = std::move(onRight)](bool isRight) {
        // Confirm reports true once at most, so the hint and onRight run once, before the
        // RightActions.
        if (!isRight) return;
        if (hintPassword) hintPassword->TapOn();
        onRight();
    });
}

COMPONENT(Keypad, Component)
COMPONENT(KeypadKey, Item::ItemTap)
