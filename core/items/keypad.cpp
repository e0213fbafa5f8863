#include "core/items/keypad.h"

#include "core/audio/audio_ctrl.h"
#include "engine/animation/tween.h"

using Item::ActionForStepManager::DoAll;

void Keypad::SetTyped(std::string text) {
    constexpr size_t displayed = 12;  // the last ones
    typed = std::move(text);
    if (display) display->SetText(typed.substr(typed.size() - std::min(typed.size(), displayed)));
}

void Keypad::DeleteNumber() {
    if (!typed.empty()) SetTyped(typed.substr(0, typed.size() - 1));
}

void Keypad::Close() {
    object->Hide();
    DoAll(*this, CloseActions);
}

void Keypad::Confirm() {
    if (typed != code) {
        if (clearsWhenWrong) SetTyped("");
        AudioCtrl::Instance().PlayOneShot(failSound);
        ShakeAngle(*object, 3, 0.4f, 15);
        DoAll(*this, WrongActions);
        return;
    }
    if (closesWhenRight) object->Hide();
    if (std::exchange(isSolved, true)) return;
    PassHint();
    DoAll(*this, RightActions);
}

void KeypadKey::TapOn() {
    auto keypad = object->GetAbove<Keypad>();
    if (!keypad) return LogError(object->Path() + " is not below a Keypad");
    AudioCtrl::Instance().PlayOneShot(keypad->keySound);
    ShakePlace(*object, 0.04f, 0.25f);
    if (key == "delete")
        keypad->DeleteNumber();
    else if (key == "ok" || key == "call")
        keypad->Confirm();
    else if (key == "back")
        keypad->Close();
    else
        keypad->AddNumber(key);
}

COMPONENT(Keypad, Component)
COMPONENT(KeypadKey, BaseTappableObject)
