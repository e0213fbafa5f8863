// A tap item that can be a handset: a phone, a remote control. Whenever it is shown it slides up from below and takes
// the input until it is pressed, once, or hidden. Hide it in the scene; something else shows it.
#pragma once

#include "core/items/plain_items.h"

class HandsetTap : public Item::PlainTap {
  public:
    void OnEnable() override;
    void OnDisable() override;
    bool IsInHand() const override { return bool(inHand); }

  protected:
    virtual bool IsHandset() const = 0;
    /// Ends with LetPlay.
    virtual void OnPress() = 0;
    /// The scene takes touches again.
    void LetPlay() { inHand.End(); }

  private:
    InputLock inHand;
};
