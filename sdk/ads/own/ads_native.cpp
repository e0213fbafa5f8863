/*
 * Fills a native slot with a network's ad or, until one has loaded, a promotion, and decides which
 * slots take clicks. OnEnable puts the slot in a layer, and Start, a later enabling or Update asks
 * for content. A promotion travels from getPromo through two possible downloads to pushPromoGame,
 * while a network reports to onLoadResult, after which late promotions are dropped. The slots
 * share one list of layers, and each change to it goes on to GiveClicksToTopLayer, which sets the
 * views' buttons.
 */
#include "sdk/ads/own/ads_native.h"

#include "engine/scene/scene.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/ads/base/ad_clock.h"
#include "sdk/ads/base/ad_log.h"
#include "sdk/ads/base/ads_process_cb.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/device/game_helper.h"

COMPONENT(AdsNativeObject, Component)
COMPONENT(AdsNativeWrapper, Component)

namespace {

struct LayerNativeOb {
    int key;
    std::vector<AdsNativeWrapper*> listNativeOb;  // each leaves when it is disabled
};
std::vector<LayerNativeOb> listLayerNative;  // the topmost is the last

/// `change` is 1 after a slot has come, 2 after one has gone.
void GiveClicksToTopLayer(int change) {
    // Goes through the lower layers too, since the layer that was on top a moment ago has to lose
    // its clicks.
    for (auto& layer : listLayerNative)
        for (auto slot : layer.listNativeOb) {
            AdsNativeObject* view = slot->adNativeObject.Get();
            if (!view) continue;
            const bool isTop = &layer == &listLayerNative.back();
            view->setEnableClick(isTop);
            LogAds("native", slot->PlacementName(), "adntWrapper getPromo enable Click{0}={1}-type={2}", change, isTop,
                   int(view->CurrentType()));
        }
}

}  // namespace

// The view

void AdsNativeObject::Awake() {
    // The button is set here as well, because a view that no one has switched yet counts as a
    // network's and must not take promotion clicks.
    if (auto button = Get<Button>()) button->clicked.Add(this, &AdsNativeObject::onclickGamePromo);
    ApplyClickRule();
}

void AdsNativeObject::Log(std::string_view text) const {
    const auto* slot = object->Parent() ? object->Parent()->Get<AdsNativeWrapper>() : nullptr;
    LogAds("native", slot ? slot->PlacementName() : "", text, int(adType), isEnableClick);
}

void AdsNativeObject::setEnableClick(bool isEnabled) {
    isEnableClick = isEnabled;
    Log("ntobject setEnableClick type={0}-click={1}");
    ApplyClickRule();
}

void AdsNativeObject::switchAdType(Type type) {
    adType = type;
    Log("ntobject switchAdType={0}-click={1}");
    ApplyClickRule();
}

void AdsNativeObject::ApplyClickRule() {
    // Both conditions are needed: in the top layer a network's ad still gives true && false, so
    // the button stays off.
    if (auto button = Get<Button>()) button->SetEnabled(isEnableClick && adType == Type::Promotion);
}

void AdsNativeObject::pushPromoToNative(PromoGamePtr game, const LoadedTexture& icon, const LoadedTexture& content) {
    if (!game || (!icon && !content)) return;
    Log("admobmy pushPromoToNative");
    voRuriPromo = game;
    // A missing picture leaves the art as it was; with a null icon, for example, just the content
    // picture changes.
    if (icon) iconImg->art = ImageLoader::CreateSprite(icon);
    if (content) contentImg->art = ImageLoader::CreateSprite(content);
    headlineTxt->SetText(game->name);
    bodyTxt->SetText(game->des);
    if (callActionTxt) callActionTxt->SetText("INSTALL");
    object->Show();
}

void AdsNativeObject::onclickGamePromo() {
    if (!voRuriPromo) return;
    FIRhelper::Instance->onclickNativePromo(voRuriPromo);
    GameHelper::onClickAd();
}

// The slot's life

void AdsNativeWrapper::OnEnable() {
    checkAddLayer();
    timeRefresh = std::max(timeRefresh, 20);
    timeRefreshWhenEnable = std::max(timeRefreshWhenEnable, 15);
    // isStart is false until checkShowStart has run, so the first request is left to Start and its
    // delay. Later, a slot without a network's ad asks at each enabling, and a loaded one asks
    // when its content is old enough, 60 s by default.
    if (isStart && (!isLoaed || TakeRefresh(timeRefreshWhenEnable))) getAd();
    if (!HideIfForbidden("showAds")) adNativeObject->object->SetShown(isLoaed || isShowVoRuri);
}

void AdsNativeWrapper::Start() {
    if (AdsHelper::Instance) return checkShowStart();
    AdsProcessCB::Enqueue(this, [this] { checkShowStart(); }, 0.2f);
}

void AdsNativeWrapper::checkShowStart() {
    isStart = true;
    if (timeDelayShow < 1) return getAd();
    AdsProcessCB::Enqueue(this, [this] { getAd(); }, float(timeDelayShow));
}

void AdsNativeWrapper::Update() {
    // An empty slot has nothing to refresh; it gets its next chance when it is enabled again.
    if (!isLoaed && !isShowVoRuri) return;
    tCount4CheckRefresh += gameTime.delta;
    if (tCount4CheckRefresh < 1) return;
    tCount4CheckRefresh = 0;
    if (!TakeRefresh(timeRefresh)) return;
    // Starting from -1 puts the next check two seconds away instead of one.
    tCount4CheckRefresh = -1;
    if (isLoaed)
        getAd();
    else
        getPromo();
}

void AdsNativeWrapper::OnDisable() { checkRemoveLayer(); }
void AdsNativeWrapper::OnDestroy() { LogDebug("ads native helper freeNative"); }

/// Whether the content is this old; if so, it counts as new from now.
bool AdsNativeWrapper::TakeRefresh(int seconds) {
    const int64_t now = AdClock::Now();
    // The clock runs in milliseconds, so 45 becomes 45000; the 64-bit factor keeps a large setting
    // from overflowing.
    if (now - tLoadAd < seconds * int64_t(1000)) return false;
    // Set before any content arrives, so a request that brings nothing is not repeated until the
    // whole interval has passed again.
    tLoadAd = now;
    return true;
}

// Content

std::string AdsNativeWrapper::PlacementName() const {
    return std::string(ValueNames<E_PlacementNative>().at(size_t(int(placement) + 1)));
}

void AdsNativeWrapper::Log(std::string_view text) const {
    LogAds("native", PlacementName(), Format("adntWrapper {0}", text));
}

bool AdsNativeWrapper::HideIfForbidden(const char* step) {
    if (!AdsHelper::Instance) return false;
    const AdCfPlacement* rule = AdsHelper::Instance->getCfAdsPlacement(PlacementName(), defaultShow);
    // Only a rule with flag 0 hides the slot; a placement without any rule may show.
    if (!rule || rule->flagShow != 0) return false;
    Log(Format("{0} cf not show", step));
    adNativeObject->object->Hide();
    return true;
}

void AdsNativeWrapper::getAd() {
    if (!AdsHelper::Instance || HideIfForbidden("getAd")) return;
    // The promotion bridges the wait for the network. Without a chosen game one is picked; a game
    // that was chosen but never reached the view has its pictures requested again; one already on
    // view stays.
    if (!isLoaed && !voRuriPromo)
        getPromo();
    else if (!isLoaed && !isShowVoRuri)
        loadAndShowPromo();
    AdsHelper::Instance->showNative(PlacementName(), adNativeObject.Get(), defaultShow);
}

void AdsNativeWrapper::onLoadResult(AD_State state) {
    // A failure matters only while no network's ad is there: a loaded ad stays on view, and
    // otherwise another game is picked.
    if (state == AD_LOAD_FAIL && !isLoaed) getPromo();
    if (state != AD_LOAD_OK) return;
    // From here on pushPromoGame refuses promotions, including those whose pictures are still on
    // the way.
    isLoaed = true;
    isShowVoRuri = false;
    tLoadAd = AdClock::Now();
    adNativeObject->switchAdType(AdsNativeObject::Type::Network);
}

void AdsNativeWrapper::getPromo() {
    if (HideIfForbidden("getPromo") || !FIRhelper::Instance) return;
    Log("getPromo");
    voRuriPromo = FIRhelper::Instance->getGame4Native(AdOrientation);
    loadAndShowPromo();
}

void AdsNativeWrapper::loadAndShowPromo() {
    if (!voRuriPromo) return;
    Log("loadAndShowPromo=" + voRuriPromo->name);
    // The download may outlast the slot, so the callback holds a Ref and tests it. It also keeps
    // its own game, because voRuriPromo may have moved on to another by then.
    const auto onContent = [self = Ref<AdsNativeWrapper>(this), game = voRuriPromo](LoadedTexture content) {
        if (!self || !content) return;
        self->Log("loadAndShowPromo on load content");
        if (self->adNativeObject->isActiveIcon() && game->ImageCount() > 0)
            self->downicGame(game, content);
        else
            self->pushPromoGame(game, nullptr, content);
    };
    if (AdOrientation == MyAdNativeOrient::Horizontal)
        ImageLoader::loadImageTexture(voRuriPromo->imgH, 556, 256, onContent);
    else
        ImageLoader::loadImageTexture(voRuriPromo->imgV, 256, 292, onContent);
}

void AdsNativeWrapper::downicGame(PromoGamePtr game, LoadedTexture content) {
    // The content picture waits in the callback. An icon that fails to load is passed on empty, so
    // the promotion still appears with its content alone.
    const auto onIcon = [self = Ref<AdsNativeWrapper>(this), game, content](LoadedTexture icon) {
        if (!self) return;
        self->Log("downicGame on load icon");
        self->pushPromoGame(game, icon, content);
    };
    ImageLoader::loadImageTexture(game->getImg(0), 100, 100, onIcon);
}

void AdsNativeWrapper::pushPromoGame(PromoGamePtr game, const LoadedTexture& icon, const LoadedTexture& content) {
    // A network's ad may have loaded during the downloads, and it must not be covered.
    if (isLoaed) return;
    Log("pushPromoGame=" + game->name);
    tLoadAd = AdClock::Now();
    isShowVoRuri = true;
    adNativeObject->pushPromoToNative(std::move(game), icon, content);
    adNativeObject->switchAdType(AdsNativeObject::Type::Promotion);
}

// Layers

void AdsNativeWrapper::checkAddLayer() {
    Log("getPromo checkAddLayer");
    const auto shared = std::ranges::find(listLayerNative, layerObject, &LayerNativeOb::key);
    // A slot that joins an existing layer leaves that layer where it is: joining layer 3 below a
    // popup's layer gives no clicks. Slots with 0 or a negative number get a layer each, on top.
    if (layerObject > 0 && shared != listLayerNative.end())
        shared->listNativeOb.push_back(this);
    else
        listLayerNative.push_back({layerObject, {this}});
    GiveClicksToTopLayer(1);
}

void AdsNativeWrapper::checkRemoveLayer() {
    Log("getPromo checkRemoveLayer isdes=False");
    const bool isShared = layerObject > 0;
    for (auto& layer : listLayerNative)
        if (std::erase(layer.listNativeOb, this) > 0)
            Log(isShared ? "remove this from diclayer" : "remove this from listlayer");
    // Empty layers have to go before clicks are given out, or an empty one at the back would count
    // as the top and no slot would be clickable.
    if (std::erase_if(listLayerNative, [](auto& layer) { return layer.listNativeOb.empty(); }) > 0)
        Log(isShared ? "remove layer from listlayer1" : "remove layer from listlayer2");
    GiveClicksToTopLayer(2);
}
