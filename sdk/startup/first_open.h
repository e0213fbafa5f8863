// The popups of a first open, language and then age, which hold back the start of the game.
#pragma once

#include <functional>

class Object;

class FirstOpen {
  public:
    /// Not even the question which popups are wanted has been settled yet.
    static bool IsNew();
    /// Opens what is wanted and was not shown yet. The start follows at once when that is nothing, else when the last
    /// popup closes; an interstitial may show then.
    void Begin(Object& parent, std::function<void()> start);

    void onCloseLanguage();
    void onCloseLangAge();

  private:
    void Open(const char* placement, const char* view, int progress);

    Object* parent = nullptr;
    std::function<void()> start;
};
