// Says that content cannot be downloaded without a connection.
#pragma once

#include <functional>

#include "engine/widgets/button.h"
#include "engine/widgets/image.h"

class CDMUINoInternet : public Component {
  public:
    Ref<Button> closeBtn;
    Ref<Object> content;
    Ref<Image> backgroundImg;

    /// Shown again while it is open, it calls the earlier close action first.
    void Show(std::function<void()> onClose);
    void Close();

    void Awake() override;

    FIELDS(CDMUINoInternet, closeBtn, content, backgroundImg)
    OPERATIONS(CDMUINoInternet, Close)

  private:
    std::function<void()> OnClose;
};
