/*
 * Opens views by looking up their data file, building them in a container and initializing them
 * once; those that ask to be kept are reused from the caches. The views call back: Active and Show
 * register the view here, and Hide ends in ClosePopup. Each of these calls runs CheckCurScreen,
 * which reports the newest popup, or else the screen, as the ads' placement.
 */
#include "core/views/ui_ctrl.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/scene/template.h"
#include "sdk/startup/sdk_manager.h"

Ref<UICtrl> UICtrl::Instance;

void UICtrl::Awake() {
    if (Instance && Instance != this) return object->Destroy();
    Instance = this;
}

Object* UICtrl::Open(const std::string& path, Object* container) {
    return Instantiate("views/" + path + ".yaml", container ? *container : *object);
}

template <class Entry, class State>
static const std::string* PathOf(const std::vector<Entry>& entries, State Entry::* state, State wanted) {
    // Searched from the back, so of two entries with the same state the later one wins.
    auto found = std::find_if(entries.rbegin(), entries.rend(), [&](auto& entry) { return entry.*state == wanted; });
    return found == entries.rend() ? nullptr : &found->resourcePath;
}

// Screens

static std::string_view NameOf(ScreenState state) { return ValueNames<ScreenState>()[size_t(state) + 1]; }

void UICtrl::DeactivateAllScreen() {
    if (activeScreen) {
        if (!activeScreen->dontDestroyOnClose) cachedScreens.erase(activeScreen->screenState);
        activeScreen->Deactive();
    }
    activeScreen = nullptr;
}

ScreenUI* UICtrl::ShowScreen(ScreenState state) {
    DeactivateAllScreen();
    if (auto kept = cachedScreens[state]) {
        kept->Active();
        return kept.Get();
    }
    auto path = PathOf(screens, &ScreenEntry::screenState, state);
    auto view = path ? Open(*path, screenConten.Get()) : nullptr;
    auto screen = view ? view->Get<ScreenUI>() : nullptr;
    if (!screen) {
        LogError("there is no screen " + std::string(NameOf(state)));
        return nullptr;
    }
    // Set before Active, which registers the screen and so reads this state for the placement.
    screen->screenState = state;
    screen->Initialize(*this);
    if (screen->dontDestroyOnClose) cachedScreens[state] = screen;
    screen->Active();
    return screen;
}

void UICtrl::AddCurScreen(ScreenUI* screen) {
    if (!screen) return;
    activeScreen = screen;
    CheckCurScreen();
}

// Popups

PopupUI* UICtrl::ShowPopup(PopupState state, std::function<void()> onClose) {
    auto popup = cachedPopups[state];
    if (!popup) {
        auto path = PathOf(popups, &PopupEntry::popupState, state);
        auto view = path ? Open(*path, popupConten.Get()) : nullptr;
        popup = view ? view->Get<PopupUI>() : nullptr;
        if (!popup) return nullptr;
        popup->popupState = state;
        popup->Initialize(*this);
        if (popup->dontDestroyOnClose) cachedPopups[state] = popup;
    }
    // An index past the last child asks for the end; a reused popup would otherwise keep its place
    // below later ones.
    popup->object->SetSiblingIndex(popup->object->Parent()->Children().size());
    popup->Show(std::move(onClose));
    return popup.Get();
}

bool UICtrl::IsOpen(PopupState state) const {
    return std::any_of(activePopups.begin(), activePopups.end(),
                       [&](auto& popup) { return popup && popup->popupState == state; });
}

void UICtrl::AddCurPopup(PopupUI* popup) {
    if (!popup) return;
    if (std::find(activePopups.begin(), activePopups.end(), popup) == activePopups.end()) activePopups.push_back(popup);
    CheckCurScreen();
}

void UICtrl::ClosePopup(PopupUI* popup) {
    if (!popup) return;
    // Removed before CheckCurScreen, so that the placement falls back to the popup below or to the
    // screen.
    std::erase(activePopups, popup);
    CheckCurScreen();
    if (popup->dontDestroyOnClose) {
        popup->object->Hide();
    } else {
        cachedPopups.erase(popup->popupState);
        popup->object->Destroy();
    }
}

void UICtrl::HidePopup(PopupState state) {
    // The return must follow at once, since ClosePopup erases from the list that this loop walks.
    for (auto& popup : activePopups)
        if (popup && popup->popupState == state) return ClosePopup(popup.Get());
}

void UICtrl::CloseAllPopups() {
    // Walks a copy, because Hide shrinks the list; popups that close actions open meanwhile stay
    // open.
    for (auto& popup : std::vector(activePopups))
        if (popup) popup->Hide();
}

// The ads' current placement

std::string UICtrl::NamePopup(const std::string& name) { return name.substr(name.rfind(']') + 1); }

void UICtrl::CheckCurScreen() {
    std::erase_if(activePopups, [](auto& popup) { return !popup; });
    if (!SDKManager::Instance) return;
    // An object named "[2]Win" gives "Win". Without a bracket rfind gives npos, and npos + 1 is 0,
    // so the whole name is used.
    if (!activePopups.empty())
        SDKManager::Instance->onChangePlacement(NamePopup(activePopups.back()->object->name));
    else if (activeScreen)
        SDKManager::Instance->onChangePlacement(NameOf(activeScreen->screenState));
}

COMPONENT(UICtrl, Component)
