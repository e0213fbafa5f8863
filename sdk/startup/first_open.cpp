/*
 * Leads a new player through the language and age popups and then calls the function that starts
 * the game. Begin opens the first popup that is due, or starts the game at once. Each popup's
 * close runs from onClose through GoOn back into FirstOpen, which opens the next popup or shows
 * the interstitial and starts the game. The stored progress lets a start that was broken off
 * resume at the right popup. Begin has to come before the close methods, which use the parent and
 * function it keeps.
 */
#include "sdk/startup/first_open.h"

#include <algorithm>
#include <utility>

#include "engine/base/format.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/template.h"
#include "engine/widgets/button.h"
#include "engine/widgets/label.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/ads/base/game_around_ads.h"
#include "sdk/foundation/device/country_code_util.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/mutil_language.h"
#include "sdk/foundation/stored_language.h"
#include "sdk/startup/notices.h"
#include "sdk/startup/sdk_manager.h"

namespace {

/// A button for each language. A tap applies it at once, so that the player can read the rest.
class ChooseLanguageCtr : public Component {
  public:
    /// Hidden; with the children Name and Selected.
    Ref<Button> buttonPrefab;

    void Start() override {
        for (auto& language : Data::Load("languages.yaml").items)
            AddButton(language["MultiLanguageKey"].text, language["LanguagePreviewValue"].text);
        // Comes after the buttons are made, since the choice is looked up among them. It is
        // applied like a tap, so a language is set even if the player touches nothing.
        Choose(FirstChoice());
    }

    FIELDS(ChooseLanguageCtr, buttonPrefab)
    REQUIRED(ChooseLanguageCtr, buttonPrefab)

  private:
    void AddButton(const std::string& code, const std::string& name) {
        Object& button = Clone(*buttonPrefab->object, *buttonPrefab->object->Parent());
        // The name holds the language code; FirstChoice and Choose find the button by it.
        button.name = code;
        Ref<Label> label = button.Find("Name")->Get<Label>();
        label->language = code;
        label->SetText(name);
        button.Get<Button>()->clicked.Add(this, [this, code] { Choose(code); });
        button.Show();
        buttons.push_back(&button);
    }

    std::string FirstChoice() const {
        const GameHelper& helper = *GameHelper::Instance;
        // In order of preference: the stored language, that of the country, that of the device. A
        // code without a button is passed over.
        for (auto& code : {storedLanguage.Get(), CountryCodeUtil::getLanguageCodeFromCountryCode(helper.countryCode),
                           helper.languageCode})
            if (std::ranges::any_of(buttons, [&](auto& button) { return button->name == code; })) return code;
        // The first language of the list is the last resort, so the list must not be empty.
        return buttons.front()->name;
    }

    void Choose(const std::string& code) {
        for (auto& button : buttons) button->Find("Selected")->SetShown(button->name == code);
        MutilLanguage::Instance().setLang(code);
    }

    std::vector<Ref<Object>> buttons;
};

/// The chosen age is neither stored nor sent.
class ChooseAgeCtr : public Component {
  public:
    Ref<Label> Agetxt;
    Ref<Button> LeftBtn, RightBtn;
    // The label starts with dashes, not with 18, so the first tap shows 17 or 19.
    int minValue = 1, maxValue = 99, currValue = 18;

    void Start() override {
        Agetxt->SetText("---");
        LeftBtn->clicked.Add(this, &ChooseAgeCtr::PreClick);
        RightBtn->clicked.Add(this, &ChooseAgeCtr::NextClick);
    }
    void PreClick() { Show(currValue - 1); }
    void NextClick() { Show(currValue + 1); }

    FIELDS(ChooseAgeCtr, Agetxt, LeftBtn, RightBtn, minValue, maxValue, currValue)
    REQUIRED(ChooseAgeCtr, Agetxt, LeftBtn, RightBtn)

  private:
    void Show(int age) {
        // Held within the limits: at 99 another tap to the right leaves 99.
        currValue = std::max(minValue, std::min(age, maxValue));
        Agetxt->SetText(Format("{0}", currValue));
    }
};

/// Acts on its first close only.
class FirstOpenPopup : public Component {
  public:
    Ref<Button> btClose;

    void Start() override { btClose->clicked.Add(this, &FirstOpenPopup::onClose); }
    void onClose() {
        // A second tap, or the timer of WrapperChoiseAge after a tap, would otherwise go on twice
        // and start the game twice.
        if (object->IsDying()) return;
        object->Destroy();
        GoOn(SDKManager::Instance->firstOpen);
    }

    FIELDS(FirstOpenPopup, btClose)
    REQUIRED(FirstOpenPopup, btClose)

  private:
    // Tells FirstOpen which popup has closed; this is all that differs between them on closing.
    virtual void GoOn(FirstOpen& firstOpen) = 0;
};

class WrapperChoiseLang : public FirstOpenPopup {
    void GoOn(FirstOpen& firstOpen) override { firstOpen.onCloseLanguage(); }
};

class WrapperChoiseAge : public FirstOpenPopup {
  public:
    /// Above 5, it closes by itself after so many seconds.
    int TimeAutoClose = -1;

    void Start() override {
        FirstOpenPopup::Start();
        // Takes the same path as the button. A value of 6 closes after six seconds, while 5 leaves
        // the popup open.
        if (TimeAutoClose > 5) After(TimeAutoClose, [this] { onClose(); });
    }

    FIELDS(WrapperChoiseAge, TimeAutoClose)

  private:
    void GoOn(FirstOpen& firstOpen) override { firstOpen.onCloseLangAge(); }
};

}  // namespace

COMPONENT(ChooseLanguageCtr, Component)
COMPONENT(ChooseAgeCtr, Component)
COMPONENT(FirstOpenPopup, Component)
COMPONENT(WrapperChoiseLang, FirstOpenPopup)
COMPONENT(WrapperChoiseAge, FirstOpenPopup)

namespace {
// Bits of wantedPopups: 3 asks for both popups.
enum FirstOpenPopups { Language = 1, Age = 2 };
// Stored as numbers and compared by order, so new steps must keep both the values and their
// sequence.
enum FirstOpenProgress { Nothing, LanguageShown, Done };
Setting<int> wantedPopups{"cf_show_langage", 0};
Setting<int> firstOpenProgress{"mem_show_langage", Nothing};

const std::string adPlacement = "full_chooseage";
/// The interstitial after the popups: 0 or less for none, else its image type plus 1.
int AdFlag() { return AdsHelper::Instance->getCfAdsPlacement(adPlacement, 3)->flagShow; }

/// The game chooses the player's language only when it starts.
void ChooseLanguageOfCountry() {
    const std::string code = CountryCodeUtil::getLanguageCodeFromCountryCode(GameHelper::Instance->countryCode);
    // A language that is already stored is kept, and a country that yields "default" changes
    // nothing.
    if (storedLanguage.Get().empty() && code != "default") MutilLanguage::Instance().setLang(code);
}
}  // namespace

bool FirstOpen::IsNew() { return firstOpenProgress == Nothing; }

void FirstOpen::Begin(Object& popupParent, std::function<void()> startGame) {
    // Kept as a pointer for the popup that opens after the first closes, so the parent must live
    // until then.
    parent = &popupParent;
    start = std::move(startGame);
    // A negative number such as -1 has both bits set and would open both popups; here it counts as
    // none.
    const int wanted = std::max(wantedPopups.Get(), 0);
    // Settles the question for good: popups that the setting asks for later are not shown to this
    // player.
    if (wanted == 0) firstOpenProgress = Done;
    // With 3 wanted and the progress at LanguageShown, the age popup opens; with 1 wanted the game
    // starts at once.
    if ((wanted & Language) && firstOpenProgress == Nothing)
        Open("choose_lang", "UIChooseLanguage", LanguageShown);
    else if ((wanted & Age) && firstOpenProgress <= LanguageShown)
        Open("choose_age", "UIChooseAge", Done);
    else
        return start();

    // Only reached with a popup open, so the ad can load while the player chooses.
    if (const int flag = AdFlag(); flag > 0)
        AdsHelper::Instance->loadFull4ThisTurn(
            {.placement = adPlacement, .level = GameRes::LevelCommon(), .typeImg = flag - 1});
}

void FirstOpen::Open(const char* placement, const char* view, int progress) {
    // Set before the view is made, so that the popup can open in the player's language.
    ChooseLanguageOfCountry();
    SDKManager::Instance->onChangePlacement(placement);
    OpenView(view, *parent).SetSiblingIndex(0);  // beneath the cover
    // Stored on opening, not on closing: a player who quits during a popup does not see that one
    // again.
    firstOpenProgress = progress;
}

void FirstOpen::onCloseLanguage() {
    if (wantedPopups & Age)
        Open("choose_age", "UIChooseAge", Done);
    else
        onCloseLangAge();
}

void FirstOpen::onCloseLangAge() {
    // The game starts beneath the ad, and stands still until that is gone.
    const int flag = AdFlag();
    // The image type is the same flag minus 1 that Begin loaded with: flag 1 gives type 0.
    const FullAdRequest request{.placement = adPlacement,
                                .level = GameRes::LevelCommon(),
                                .callback = GameAroundAds::OnAdState,
                                .isCheckDeltaTime = false,
                                .isAllowShow2 = false,
                                .typeShowImg = flag - 1,
                                .ischecknumover = false};
    // The result is not used, because the game has to start whether or not an ad shows.
    if (flag > 0) GameAroundAds::Instance->FreezeWhile([&] { return AdsHelper::Instance->showFull(request); });
    start();
}
