// A code lock or a telephone: keys, a display and one right code. The ready-made panel covers the scene while it is
// open:
//
//     - object: Lock
//       from: views/pieces/keypad.yaml
//       components: [Keypad: {code: "2719", hint: hint_5, RightActions: [Door.Play: open, AddPoint]}]
//
//     TapOnActions: [Lock.Open]
//
// Plays tap Key0 to Key9, KeyDelete, KeyOk and KeyBack. For another look, put a Keypad on any object and a KeypadKey on
// each collider below it. A level whose class knows the code adds the Keypad by itself; one of the scene says the rest.
#pragma once

#include <string>

#include "core/acting/action_for_step.h"
#include "core/items/step_items.h"
#include "core/touch/hint_source.h"
#include "engine/base/event.h"
#include "engine/platform/sound.h"
#include "engine/widgets/label.h"

class Keypad : public Component, public HintSource {
  public:
    std::string code;
    Ref<Label> display;
    Sound::Clip keySound, failSound;
    int longest = 0;  // digits that it takes; 0 for any number, and too many make the code wrong
    bool clearsWhenWrong = true, closesWhenRight = true;
    Item::StepList RightActions;  // once, after the hint is passed
    Item::StepList WrongActions;
    Item::StepList CloseActions;  // when the player backs out
    Event<bool> Confirmed;        // whether the code was right; before the lists
    Event<> Closed;

    /// What was typed before is still there.
    void Open() { object->Show(); }
    void Close();
    void AddNumber(std::string number) {
        if (longest == 0 || std::ssize(typed) < longest) SetTyped(typed + number);
    }
    void DeleteNumber();
    void Confirm();
    const std::string& Typed() const { return typed; }

    FIELDS(Keypad, code, hint, hintIf, display, keySound, failSound, longest, clearsWhenWrong, closesWhenRight,
           RightActions, WrongActions, CloseActions)
    OPERATIONS(Keypad, Open, Close, AddNumber, DeleteNumber, Confirm)

  private:
    void SetTyped(std::string text);

    std::string typed;
    bool isSolved = false;
};

class KeypadKey : public Item::ItemTap {
  public:
    std::string key;  // "delete", "ok" or "call", "back", or what it types
    // The same in two fields: number, delete, ok and back, also as 0 to 3; and what a number types
    std::string telephoneState, numberTelephone;
    Sound::Clip audioClip;  // default: the keypad's

    void TapOn() override;

    FIELDS(KeypadKey, key, telephoneState, numberTelephone, audioClip)

  private:
    std::string Does() const;
};

/// A code lock in the fields of a level's class.
class CodeLock {
  public:
    Ref<Object> passwordObj;          // its panel
    Ref<Item::ItemTap> hintPassword;  // tapped by the right code
    Sound::Clip failSound;

  protected:
    void SetUp(Component& level, const char* code, const Ref<Label>& display, std::function<void()> onRight);
};
