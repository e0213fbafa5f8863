/*
 * Lends out billboards for in-world ads from pools that each network's adapter keeps by size.
 * AdCanvasHelper reads the own ads and wakes the adapters in Awake, builds the rotation in Start,
 * and asks the adapters in turn in GenAd; the base genAd gives none. getAdsWithType takes a
 * billboard from a pool, cloning the prototype when none is free, and Place puts it in the scene.
 * Update then turns and lifts it after its target until freeAd returns it.
 */
#include "sdk/ads/in_game/ad_canvas.h"

#include <stdexcept>

#include "engine/base/format.h"
#include "engine/base/numbers.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/ads/rules/ad_units.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/sdk_util.h"

COMPONENT(BaseAdCanvasObject, Component)
COMPONENT(BaseAdCanvas, InGameAdNetwork)
COMPONENT(AdCanvasHelper, AdNetworkHub)

namespace {

// Fields left out of a row keep the defaults of AdCanvasNetwork, such as 15 billboards in use per
// size and no click bit. GadsMe and AdInMo share bit 0x01, so cf_adcanvas_click switches both
// together. Greedy and AdMy have no row, so Network() throws for them.
const AdCanvasNetwork canvasNetworks[] = {
    {.type = AdCanvasType::GadsMe,
     .name = "Gadsme",
     .log = "adcv gadsme",
     .defaultPlacement = "cvgm_default",
     .clickBit = 0x01,
     .clickLog = {"adcv gadsme onclickGadsme Gadsme_clicking=1", "adcv gadsme OnApplicationPause Gadsme openLink",
                  "adcv gadsme OnApplicationPause Gadsme_clicking=1", "adcv gadsme click but not openLink",
                  "adcv gadsme setFlag ads open"}},
    {.type = AdCanvasType::AdVerty,
     .name = "Adverty",
     .log = "adcv adverty",
     .defaultPlacement = "cvav_default",
     .parksSurfaces = true},
    {.type = AdCanvasType::Bidstack,
     .name = "Bidstack",
     .log = "mysdk: adcv Bidstack",
     .defaultPlacement = "cvbt_default"},
    {.type = AdCanvasType::Google,
     .name = "Google",
     .log = "adcv google",
     .defaultPlacement = "cvgg_default",
     .mostInUse = 1,
     .onlySize = AdCanvasSize::Size6x5,
     .onlyLookAt = LookAt::Always,
     .clickBit = 0x10,
     .clickLog = {"adcv google onclickGoogle Google_onclick=1", "adcv google OnApplicationPause openLink",
                  "adcv google OnApplicationPause Google_clicking=1", "adcv google click but not openLink",
                  "adcv google setFlag ads open"},
     .waitsForAd = true},
    {.type = AdCanvasType::AdInMo,
     .name = "AdInMo",
     .log = "adcv adInMo",
     .defaultPlacement = "cvgm_default",
     .clickBit = 0x01,
     .clickLog = {"adcv adInMo onclickadInMo AdInMo_clicking=1", "adcv adInMo OnApplicationPause openLink",
                  "adcv adInMo OnApplicationPause AdInMo_clicking=1", "adcv adInMo click but not openLink",
                  "adcv adInMo setFlag ads open"}},
};

Setting<int> canvasesEnabled{"cf_adcanvas_enable", 1};
Setting<int> clickMask{"cf_adcanvas_click", 255};
Setting<int> nextDefaultAd{"adcanvas_6x5_idx", 0};

std::vector<std::string> Pieces(std::string_view text, char separator) {
    const auto pieces = Split(text, separator);
    return {pieces.begin(), pieces.end()};
}

}  // namespace

// Billboards

void BaseAdCanvasObject::initAds(BaseAdCanvas& adapter, const std::string& newPlacement) {
    adCanvasHelper = &adapter;
    placement = newPlacement;
    // Google's billboards wait for a loaded ad even when cf_adcanvas_alshow is 1; those of the
    // other networks show at once in that case.
    SetAdsShown(isLoaded() || (!adapter.Network().waitsForAd && AdCanvasHelper::cf_adcanvas_alshow == 1));
}

void BaseAdCanvasObject::Place(const AdCanvasRequest& request) {
    placement = request.placement;
    pos = request.pos;
    forward = request.forward;
    target = request.target;
    stateLoockat = request.stateLoockat;
    // Drops any climb left over from the billboard's previous use, which would otherwise shift it
    // from its new position.
    yWillSet = 0;
    if (request.isHideBillboard != isHideBillboard) hideBillboards(request.isHideBillboard);
    object->SetPosition({pos.x, pos.y});
    object->Show();
    // Comes after target is set, because the target's present height becomes the baseline.
    setFollowY(request.isFollowY);
}

bool BaseAdCanvasObject::isLoaded() const { return std::ranges::any_of(listAdInfo, &BaseAdInfo::isAdLoaded); }

void BaseAdCanvasObject::OnAdLoaded(size_t surface) {
    LogDebug(Format("{0} OnAdLoaded", adCanvasHelper->Network().log));
    listAdInfo.at(surface).isAdLoaded = true;
    SetAdsShown(true);
}

void BaseAdCanvasObject::SetAdsShown(bool areShown) {
    constexpr float parkedX = -10000;
    if (!areShown) LogDebug(Format("mysdk: {0} hideAds", Replaced(adCanvasHelper->Network().log, "mysdk: ", "")));
    for (auto& info : listAdInfo) {
        Object& surface = *info.mesh->object;
        // A parked surface goes to x -10000 and comes back to 0, so the surfaces of such a network
        // must have their home at local x 0; y is kept.
        if (adCanvasHelper->Network().parksSurfaces)
            surface.SetLocalPosition({areShown ? 0 : parkedX, surface.LocalPosition().y});
        else
            info.mesh->SetEnabled(areShown);
        if (auto face = surface.Parent()->Get<Renderer>()) face->SetEnabled(areShown && !isHideDefault);
        if (info.defaultMesh) info.defaultMesh->SetEnabled(areShown && !isHideDefault);
    }
    for (auto& frame : listObBoard) frame->SetShown(areShown && !isHideBillboard && !isHideDefault);
    if (areShown) setScaleAd(scaleAdSize);
}

void BaseAdCanvasObject::hideBillboards(bool hide) {
    isHideBillboard = hide;
    for (auto& frame : listObBoard) frame->SetShown(!hide);
}

void BaseAdCanvasObject::hideDefault(bool hide) {
    isHideDefault = hide;
    for (auto& info : listAdInfo) {
        if (info.defaultMesh) info.defaultMesh->SetEnabled(!hide);
        if (auto face = info.mesh->object->Parent()->Get<Renderer>(); face && hide) face->SetEnabled(false);
    }
    if (!hide) return;
    for (auto& frame : listObBoard) frame->Hide();
}

// The first call keeps each face's own scale, so scales replace one another instead of
// multiplying: a face of 2 scaled by 1.5 becomes 3, and a later scale of 1 gives 2 again.
void BaseAdCanvasObject::setScaleAd(Vector2 scale) {
    scaleAdSize = scale;
    for (auto& info : listAdInfo) {
        Object& face = *info.mesh->object->Parent();
        if (!info.defaultScaleFace) info.defaultScaleFace = face.LocalScale();
        face.SetLocalScale(*info.defaultScaleFace * scale);
    }
    for (auto& frame : listObBoard) {
        if (!defaultYBillBoard) defaultYBillBoard = frame->LocalPosition().y;
        frame->SetLocalScale(scale);
        frame->SetLocalPosition({0, *defaultYBillBoard * scale.y});
    }
}

void BaseAdCanvasObject::setFollowY(bool follows, std::optional<float> y) {
    isFollowY = follows;
    if (target) yTagetOrigin = preYtaget = y.value_or(target->Position().y);
}

void BaseAdCanvasObject::Update() {
    if (!target) return;
    FollowHeight();
    if (stateLoockat == LookAt::Never) return;
    // It faces the viewer at angle 0, and the target lies at depth 0.
    setRotation({0, Degrees(std::atan2(target->Position().x - object->Position().x, pos.z)), 0});
    // Spent only after a turn has been made; without a target Update returns earlier and the
    // single turn stays pending.
    if (stateLoockat == LookAt::Once) stateLoockat = LookAt::Never;
}

// yWillSet holds the movement still owed. With a baseline of 0, a target at 0.8 adds nothing; at
// 1.5 the full 1.5 is owed, and at 0.02 seconds a frame it is paid in steps of 0.15, about ten
// frames. Later changes add only the difference from preYtaget.
void BaseAdCanvasObject::FollowHeight() {
    constexpr float unitsPerSecond = 7.5f;
    const float height = target->Position().y;
    if (isFollowY && std::abs(height - yTagetOrigin) > 1) yWillSet += height - std::exchange(preYtaget, height);
    // A remainder of 0.1 or less is not moved but stays in yWillSet, so it counts towards the next
    // movement.
    if (std::abs(yWillSet) <= 0.1f) return;
    const float longestStep = unitsPerSecond * gameTime.delta;
    const float step = std::clamp(yWillSet, -longestStep, longestStep);
    yWillSet -= step;
    object->SetPosition(object->Position() + Vector2{0, step});
}

// Adapters

const AdCanvasNetwork& BaseAdCanvas::Network() const {
    const auto row = std::ranges::find(canvasNetworks, TypeAdCanvas, &AdCanvasNetwork::type);
    if (row == std::end(canvasNetworks)) throw std::logic_error(Format("canvas network {0} is unknown", TypeCode()));
    return *row;
}

void BaseAdCanvas::onAwake() {
    for (auto& prototype : AdsPrefabs) {
        prototype->initAds(*this, Network().defaultPlacement);
        prototype->object->Hide();
        // The prototype is both the model for clones and the first billboard to lend. A second
        // prototype of the same size replaces the pool of the first.
        pools[prototype->adType] = {prototype, {prototype}, {}};
    }
}

void BaseAdCanvas::onStart() {
    if (TypeAdCanvas != AdCanvasType::Google) return;
    initListIds(settings.GetText("mem_list_immirsive", Services::admob_immersive.Get()));
    AdsHelper::OnImmersiveIds.Add(this, &BaseAdCanvas::initListIds);
}

void BaseAdCanvas::onShowCmpNative() { LogDebug(Format("{0} onShowCmpiOS", Network().log)); }
void BaseAdCanvas::onCMPOK(const std::string& text) { LogDebug(Format("{0} onCMPOK={1}", Network().log, text)); }

void BaseAdCanvas::initListIds(const std::string& text) {
    // "a;b#c" gives two placements, the first with ids a and b, the second with c. The old list is
    // dropped, so an OnImmersiveIds event replaces it whole.
    listIds.clear();
    for (auto placement : Split(text, '#')) listIds.push_back(Pieces(placement, ';'));
}

BaseAdCanvasObject* BaseAdCanvas::getAdsWithType(AdCanvasRequest request) {
    // Google gets Size6x5 here even when Size32x5 was asked for. The limit counts billboards in
    // use, so a full pool lends again once freeAd has returned one.
    const auto found = pools.find(Network().onlySize.value_or(request.size));
    if (found == pools.end() || found->second.inUse.size() >= Network().mostInUse) return nullptr;
    Pool& pool = found->second;
    if (pool.free.empty()) {
        const Object& original = *pool.prototype->object;
        pool.free.push_back(Clone(original, *original.Parent()).Get<BaseAdCanvasObject>());
        // The clone has had no ad reported yet, so its flags are cleared before initAds, which
        // decides by them whether to show it.
        for (auto& info : pool.free.back()->listAdInfo) info.isAdLoaded = false;
        pool.free.back()->initAds(*this, request.placement);
    }

    auto chosen = std::ranges::find_if(pool.free, [](auto& billboard) { return billboard->isLoaded(); });
    if (chosen == pool.free.end()) chosen = pool.free.begin();
    pool.inUse.push_back(*chosen);
    pool.free.erase(chosen);
    request.stateLoockat = Network().onlyLookAt.value_or(request.stateLoockat);
    pool.inUse.back()->Place(request);
    return pool.inUse.back().Get();
}

void BaseAdCanvas::freeAd(BaseAdCanvasObject& billboard) {
    const auto pool = pools.find(billboard.adType);
    // A billboard that is already free, or belongs to another adapter, stops here. Without this a
    // second freeAd would put it into free twice, and two requests could get the same billboard.
    if (pool == pools.end() || std::erase(pool->second.inUse, &billboard) == 0) return;
    pool->second.free.push_back(&billboard);
    billboard.object->Hide();
}

void BaseAdCanvas::freeAll() {
    // Ends because freeAd takes each billboard out of inUse, which relies on adType staying the
    // same while it is lent.
    for (auto& [size, pool] : pools)
        while (!pool.inUse.empty()) freeAd(*pool.inUse.back());
}

void BaseAdCanvas::onclick() const {
    constexpr float secondsToLeaveTheApp = 3.5f;
    if (Network().clickBit == 0) return;
    FIRhelper::logEvent(Format("{0}_onclick", Network().name));
    // The click event is logged before this test, so the mask only governs the call to GameHelper.
    // A mask of 1 passes GadsMe and AdInMo but stops Google, whose bit is 0x10.
    if (!(clickMask & Network().clickBit)) return;
    GameHelper::onClickAd(secondsToLeaveTheApp, Network().clickLog);
}

std::optional<std::string> BaseAdCanvas::getPlacementId(BidstackPlacementType type) {
    const auto ids = std::ranges::find(listPlacementsWithType, type, &BidstackPlacementIdWithType::type);
    // The index test also catches an empty list, whose size would otherwise be the divisor in the
    // next step.
    if (ids == listPlacementsWithType.end() || ids->idx >= ids->listPlacements.size()) return {};
    // Gives the current id and moves on with wrap-around: three ids are taken at 0, 1, 2 and then
    // 0 again.
    return ids->listPlacements[std::exchange(ids->idx, (ids->idx + 1) % ids->listPlacements.size())];
}

bool BaseAdCanvas::PointInCameraView(Vector2 point, const Camera& camera) {
    const Rect view = camera.View();
    return view.min.x < point.x && point.x < view.max.x && view.min.y < point.y && point.y < view.max.y;
}

// The manager

void AdCanvasHelper::Awake() {
    if (Instance) return object->Destroy();
    Instance = this;
    // Must run before the adapters wake, because it sets cf_adcanvas_alshow, which initAds reads
    // for the prototypes.
    configDefault();
    WakeAdapters();
}

void AdCanvasHelper::Start() {
    if (Instance != this) return;
    const std::string list = settings.GetText("cf_list_adcanvas", "0,1,0");
    LogDebug("adcv initListAdcanvas=" + list);
    BuildRotation(list, canvasesEnabled == 1);
    isDeviceStrong = SdkUtil::isDevicesStrong();
    StartAdapters();
}

/// "picture,picture;store#picture"
void AdCanvasHelper::configDefault() {
    const std::string text = settings.GetText("adcanvas_v1_6x5");
    if (!text.empty()) LogDebug("adcv adcanvas_v1_6x5=" + text);
    for (auto& entry : Pieces(text, '#')) {
        const auto parts = Pieces(entry, ';');
        // Skips entries without a picture, since getTTDefault takes the front of urlImgs. A store
        // is kept only from an entry with exactly two parts.
        if (parts.empty() || parts[0].empty()) continue;
        defaultAds.push_back({Pieces(parts[0], ','), parts.size() == 2 ? parts[1] : "", {}});
    }
    // Without own ads the setting is ignored, and billboards stay hidden until an ad has loaded.
    cf_adcanvas_alshow = defaultAds.empty() ? 0 : settings.GetInt("cf_adcanvas_alshow", 1);
}

void AdCanvasHelper::getTTDefault(AdCanvasSize size, onLoadImageTexture callback) {
    LogDebug("adcv getTTDefault");
    if (size != AdCanvasSize::Size6x5 || defaultAds.empty()) return;
    // A stored index can lie beyond a list that has become shorter; it then falls back to 0, as
    // does a negative one, which turns huge as size_t. With two ads, 5 serves ad 0 and stores 1.
    const size_t index = size_t(nextDefaultAd.Get()) < defaultAds.size() ? size_t(nextDefaultAd.Get()) : 0;
    LogDebug(Format("adcv getTTDefault idx={0}", index));
    // Moved on before the download, so a picture that fails to load does not hold up the next ad.
    nextDefaultAd = int((index + 1) % defaultAds.size());
    if (defaultAds[index].texture) return callback(defaultAds[index].texture);
    // The download may outlast the helper, so the lambda holds a Ref and tests it before touching
    // defaultAds.
    const auto keep = [self = Ref<AdCanvasHelper>(this), index, callback](LoadedTexture texture) {
        if (!self || !texture) return;
        self->defaultAds[index].texture = texture;
        callback(texture);
    };
    ImageLoader::loadImageTexture(defaultAds[index].urlImgs.front(), 60, 50, keep);
}

BaseAdCanvasObject* AdCanvasHelper::GenAd(const AdCanvasRequest& request, std::optional<AdCanvasType> excluded) {
    if (!Instance || canvasesEnabled != 1) return nullptr;
    // The tries are bounded by the rotation's length, and an excluded network uses up its turn.
    // Without an exclusion the empty optional equals no type.
    for (size_t tries = Instance->ListTypeAdUse.size(); tries > 0; --tries) {
        auto& adapter = dynamic_cast<BaseAdCanvas&>(Instance->TakeTurn());
        if (adapter.TypeAdCanvas == excluded) continue;
        if (auto billboard = adapter.genAd(request)) return billboard;
    }
    return nullptr;
}

void AdCanvasHelper::FreeAd(BaseAdCanvasObject& billboard) {
    if (billboard.adCanvasHelper) billboard.adCanvasHelper->freeAd(billboard);
}

void AdCanvasHelper::FreeAll() {
    if (!Instance) return;
    for (auto adapter : Instance->Adapters<BaseAdCanvas>()) adapter->freeAll();
}

void AdCanvasHelper::OnChangeCamera(Camera* camera) {
    if (!Instance) return;
    for (auto adapter : Instance->Adapters<BaseAdCanvas>()) adapter->mainCamera = camera ? camera : Camera::Main();
}

void AdCanvasHelper::InitClick(bool isClick, float lenghtRay, const std::string& nameUiIgnore) {
    if (!Instance) return;
    LogDebug(Format("adcv initClick isClick={0} lenghtRay={1}", isClick, lenghtRay));
    // A mask of 0 turns clicks off in every adapter and leaves the ray length and ignored name as
    // they were. With a positive mask isClick decides for all of them, and onclick checks each
    // network's own bit.
    const bool isAllowed = clickMask > 0;
    if (isAllowed) LogDebug(Format("adcv initClick 2 isClick={0} lenghtRay={1}", isClick, lenghtRay));
    if (isAllowed) Instance->lenghtRayClick = lenghtRay;
    if (isAllowed && isClick) Instance->nameUiObIgnore = nameUiIgnore;
    for (auto adapter : Instance->Adapters<BaseAdCanvas>()) adapter->isEnableClick = isAllowed && isClick;
}

// The networks by their own names

namespace {

// The constructor sets the type by which Network() finds the row, so the named adapters below need
// no code of their own.
template <AdCanvasType type>
struct CanvasOf : BaseAdCanvas {
    CanvasOf() { TypeAdCanvas = type; }
};
struct GadsmeHelper : CanvasOf<AdCanvasType::GadsMe> {};
struct AdvertyHelper : CanvasOf<AdCanvasType::AdVerty> {};
struct BidstackHelper : CanvasOf<AdCanvasType::Bidstack> {};
struct GoogleHelper : CanvasOf<AdCanvasType::Google> {};
struct AdInMoHelper : CanvasOf<AdCanvasType::AdInMo> {};

struct GadsmeObject : BaseAdCanvasObject {};
struct AdvertyObject : BaseAdCanvasObject {};
struct BidstackObject : BaseAdCanvasObject {};
struct GoogleObject : BaseAdCanvasObject {};
struct AdInMoObject : BaseAdCanvasObject {};

}  // namespace

COMPONENT(GadsmeHelper, BaseAdCanvas)
COMPONENT(AdvertyHelper, BaseAdCanvas)
COMPONENT(BidstackHelper, BaseAdCanvas)
COMPONENT(GoogleHelper, BaseAdCanvas)
COMPONENT(AdInMoHelper, BaseAdCanvas)
COMPONENT(GadsmeObject, BaseAdCanvasObject)
COMPONENT(AdvertyObject, BaseAdCanvasObject)
COMPONENT(BidstackObject, BaseAdCanvasObject)
COMPONENT(GoogleObject, BaseAdCanvasObject)
COMPONENT(AdInMoObject, BaseAdCanvasObject)
