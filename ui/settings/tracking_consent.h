// Two panels that ask whether ads may know the player. Nothing opens them by itself: there is no such question on this
// device, and only that it was asked is remembered.
#pragma once

#include "engine/scene/description.h"

class UIPopupRequestIDFA : public Component {
  public:
    void Initialize() { object->Hide(); }
    void Show() { object->Show(); }
    void Continue();
    void Close();

    OPERATIONS(UIPopupRequestIDFA, Initialize, Show, Continue, Close)
};

/// The same with a gift for a yes.
class PopupGiftIDFA : public Component {
  public:
    Ref<Object> closeBtn;
    Ref<Object> giftObj, itemObj;  // what is offered, and what the player got

    void Initialize() { object->Hide(); }
    void Show();
    void Continue();
    void ActionComplete(bool isAllowed);
    void Close() { object->Hide(); }

    FIELDS(PopupGiftIDFA, closeBtn, giftObj, itemObj)
    REQUIRED(PopupGiftIDFA, closeBtn, giftObj, itemObj)
    OPERATIONS(PopupGiftIDFA, Initialize, Show, Continue, ActionComplete, Close)
};
