// Base of the characters that have a class of their own.
#pragma once

#include <vector>

#include "core/characters/bubbles_ctrl.h"

class Level;

class CharacterController : public Component {
  public:
    std::vector<ContentBubble> voiceText;
    Ref<Object> spawnTextPos;  // where its bubbles appear
    Ref<Level> level;

    virtual void Initialize(Level& owner);
    /// One of its texts, for so many seconds.
    virtual void PlayText(int id, float seconds);
    /// By text key.
    void ShowToast(std::string message, float seconds);

    FIELDS(CharacterController, voiceText, spawnTextPos)
    OPERATIONS(CharacterController, PlayText, ShowToast)

  protected:
    /// A new bubble at its place, or nullptr.
    BubblesCtrl* Bubble() { return BubblesCtrl::Spawn(spawnTextPos.Get()); }
};
