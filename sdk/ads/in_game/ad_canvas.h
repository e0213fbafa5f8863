// In-world ads: adverts on billboards inside the scene. The manager, the pools and the billboards work; no network's
// SDK stands behind them, and the game asks for none.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/graphics/camera.h"
#include "engine/graphics/renderer.h"
#include "sdk/ads/in_game/ad_network_hub.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/web/image_loader.h"

enum class AdCanvasType : int { GadsMe, AdVerty, Bidstack, Google, Greedy, AdMy, AdInMo };
enum class AdCanvasSize : int {
    Size6x5,
    Size32x5,
    Size4x3Video,
    Size6x5Video,
    Size300x600,
    Size320x480,
    Size960x540,
    Size970x250
};
enum class BidstackPlacementType : int { P_300x250, P_300x50, P_V4x3, P_300x600, P_960x540 };
enum class LookAt : int { Never, Always, Once };

/// What sets a network apart; ad_canvas.cpp has a row for each.
struct AdCanvasNetwork {
    AdCanvasType type;
    const char* name;
    const char* log;  // how its lines in the log begin
    const char* defaultPlacement;
    size_t mostInUse = 15;                      // of one size
    std::optional<AdCanvasSize> onlySize = {};  // given whatever size is asked for
    std::optional<LookAt> onlyLookAt = {};
    int clickBit = 0;  // of "cf_adcanvas_click"; 0: it reports no clicks
    ClickLog clickLog = {};
    bool waitsForAd = false;     // its billboards stay hidden until an ad has loaded, whatever the configuration says
    bool parksSurfaces = false;  // a hidden surface is moved far away, and stays enabled
};

struct AdCanvasRequest {
    AdCanvasSize size = AdCanvasSize::Size6x5;
    std::string placement;
    Vector3 pos, forward;
    bool isHideBillboard = false;
    Ref<Object> target;
    LookAt stateLoockat = LookAt::Never;
    bool isFollowY = false;
};

/// One picture surface of a billboard. Its parent object is the face behind it, which is scaled.
struct BaseAdInfo {
    Ref<Renderer> mesh, defaultMesh;  // the second may be empty
    bool isAdLoaded = false;          // set by the network's SDK
    std::optional<Vector2> defaultScaleFace;
    FIELDS(BaseAdInfo, mesh, defaultMesh)
};

class BaseAdCanvas;

/// A billboard. The scene is flat, so its depth is only used for turning towards the target.
class BaseAdCanvasObject : public Component {
  public:
    AdCanvasSize adType = AdCanvasSize::Size6x5;
    std::vector<BaseAdInfo> listAdInfo;
    std::vector<Ref<Object>> listObBoard;  // the frame
    FIELDS(BaseAdCanvasObject, adType, listAdInfo, listObBoard)

    Ref<BaseAdCanvas> adCanvasHelper;
    std::string placement;

    void initAds(BaseAdCanvas& adapter, const std::string& newPlacement);
    /// Puts it in the scene as asked.
    void Place(const AdCanvasRequest& request);
    bool isLoaded() const;
    /// For the network's SDK.
    void OnAdLoaded(size_t surface);

    /// Follows the target once that is more than a unit above or below `y`, by default its present height.
    void setFollowY(bool follows, std::optional<float> y = {});
    void hideBillboards(bool hide);
    void hideDefault(bool hide);
    void setScaleAd(Vector2 scale);
    /// In degrees.
    void setRotation(Vector3 rotation) { object->SetLocalAngles(rotation); }

    void Update() override;

  private:
    void SetAdsShown(bool areShown);
    void FollowHeight();

    bool isHideBillboard = false, isHideDefault = false;
    Vector2 scaleAdSize = {1, 1};
    std::optional<float> defaultYBillBoard;
    Vector3 pos, forward;
    Ref<Object> target;
    LookAt stateLoockat = LookAt::Never;
    bool isFollowY = false;
    float yTagetOrigin = 0, preYtaget = 0, yWillSet = 0;
};

struct BidstackPlacementIdWithType {
    BidstackPlacementType type = BidstackPlacementType::P_300x250;
    std::vector<std::string> listPlacements;
    size_t idx = 0;
    FIELDS(BidstackPlacementIdWithType, type, listPlacements)
};

/// The adapter of the network that `TypeAdCanvas` names: a pool of billboards for each size.
class BaseAdCanvas : public InGameAdNetwork {
  public:
    AdCanvasType TypeAdCanvas = AdCanvasType::GadsMe;
    std::vector<Ref<BaseAdCanvasObject>> AdsPrefabs;                  // a prototype for each size
    std::vector<BidstackPlacementIdWithType> listPlacementsWithType;  // Bidstack's
    FIELDS(BaseAdCanvas, TypeAdCanvas, AdsPrefabs, listPlacementsWithType)

    // For the network's SDK
    Ref<Camera> mainCamera;
    bool isEnableClick = false;
    std::vector<std::vector<std::string>> listIds;  // Google's ad units, by placement

    /// Throws for a type that has no adapter.
    const AdCanvasNetwork& Network() const;
    int TypeCode() const final { return int(TypeAdCanvas); }
    void onAwake() override;
    void onStart() override;
    void onShowCmpNative() override;
    void onCMPOK(const std::string& iABTCv2String) override;

    /// Gives no billboard: a network with an SDK would answer with getAdsWithType.
    virtual BaseAdCanvasObject* genAd(const AdCanvasRequest&) { return nullptr; }
    /// From the pool, a loaded one first; nullptr for a size without a prototype, or with too many in use.
    BaseAdCanvasObject* getAdsWithType(AdCanvasRequest request);
    void freeAd(BaseAdCanvasObject& billboard);
    void freeAll();

    /// Reports a click, and keeps the return from its link free of an app-open ad.
    void onclick() const;
    /// The ids of a type in turn.
    std::optional<std::string> getPlacementId(BidstackPlacementType type);
    static bool PointInCameraView(Vector2 point, const Camera& camera);

  private:
    struct Pool {
        Ref<BaseAdCanvasObject> prototype;
        std::vector<Ref<BaseAdCanvasObject>> free, inUse;
    };
    void initListIds(const std::string& text);

    std::map<AdCanvasSize, Pool> pools;
};

/// One of the maker's own ads, which a billboard shows by default.
struct TTAdCanvas {
    std::vector<std::string> urlImgs;
    std::string urlStore;
    LoadedTexture texture;  // of the first address, once it is downloaded
};

class AdCanvasHelper : public AdNetworkHub {
  public:
    /// The first one to wake; a later one destroys its object. Without one the static calls do nothing.
    inline static Ref<AdCanvasHelper> Instance;
    /// 1: billboards show before an ad has loaded.
    inline static int cf_adcanvas_alshow = 1;

    /// From the first network of the rotation that gives one, or nullptr.
    static BaseAdCanvasObject* GenAd(const AdCanvasRequest& request, std::optional<AdCanvasType> excluded = {});
    static void FreeAd(BaseAdCanvasObject& billboard);
    static void FreeAll();
    /// nullptr stands for the main camera.
    static void OnChangeCamera(Camera* camera);
    static void InitClick(bool isClick, float lenghtRay, const std::string& nameUiIgnore);

    /// The picture of the next own ad. Only Size6x5 has any; without a picture the callback is not called.
    void getTTDefault(AdCanvasSize size, onLoadImageTexture callback);
    std::vector<TTAdCanvas> defaultAds;

    // For the networks' SDKs
    std::shared_ptr<Art> textureDefault;
    bool isDeviceStrong = false;
    float lenghtRayClick = 0;
    std::string nameUiObIgnore;
    FIELDS(AdCanvasHelper, textureDefault)

    void Awake() override;
    void Start() override;

  private:
    void configDefault();
};
