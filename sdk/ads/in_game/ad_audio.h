// Audio ads: short sound adverts with a companion banner. The two adapters mark where a network's SDK would be called
// and play nothing, and the game asks for none.
#pragma once

#include <cstdint>

#include "engine/platform/settings_store.h"
#include "sdk/ads/in_game/ad_network_hub.h"

class Box;
class Canvas;

enum class AdAudioType : int { Odeeo, Audiomob };

class BaseAdAudio : public InGameAdNetwork {
  public:
    AdAudioType typeAdAudio;
    FIELDS(BaseAdAudio, typeAdAudio)
    int TypeCode() const final { return int(typeAdAudio); }

    /// Plays an ad with its banner at these offsets, or in this box. nullptr when none plays.
    virtual BaseAdAudio* show(int xOffset, int yOffset, int size) = 0;
    virtual BaseAdAudio* show(Canvas* cv, Box* rectTf) = 0;
    virtual BaseAdAudio* updatePos(Canvas*, Box*) { return this; }
    /// Hides the banner.
    virtual void hideAds() = 0;
    /// Stops the ad.
    virtual void close() {}
    /// Whether it may show now.
    virtual bool isShow() const { return true; }

  protected:
    explicit BaseAdAudio(AdAudioType type) : typeAdAudio(type) {}
};

class OdeeoAd : public BaseAdAudio {
  public:
    OdeeoAd() : BaseAdAudio(AdAudioType::Odeeo) {}

    BaseAdAudio* show(int xOffset, int yOffset, int size) override;
    BaseAdAudio* show(Canvas* cv, Box* rectTf) override;
    void hideAds() override { object->Hide(); }

    // For the network's SDK
    bool isInit = false;
    void OnInitializationSuccess();
    void OnInitializationFailed(int errorCode, const std::string& message);
};

class AudiomobAd : public BaseAdAudio {
  public:
    /// In this run of the app.
    inline static int CountShow = 0;
    /// What takes the banner's input.
    Ref<Object> eventSys;
    FIELDS(AudiomobAd, eventSys)

    AudiomobAd() : BaseAdAudio(AdAudioType::Audiomob) {}

    BaseAdAudio* show(int xOffset, int yOffset, int size) override;
    BaseAdAudio* show(Canvas* cv, Box* rectTf) override;
    void hideAds() override;
    bool isShow() const override;
};

class AdAudioHelper : public AdNetworkHub {
  public:
    /// The first one to wake; a later one destroys its object. Without one the static calls do nothing.
    inline static Ref<AdAudioHelper> Instance;
    /// The most Audiomob ads in a run.
    inline static Setting<int> CfCountShowAudioMob{"cf_count_show_aodiomob", 3};

    /// Plays an ad if the gap has passed and the player has seen enough interstitials: by default more than three for
    /// the first form, and one for the second.
    static void show(int xOffset, int yOffset, int size);
    static void show(Canvas* cv, Box* rectTf);
    static void hide();
    static void close();

    /// An adapter's reports; each restarts the gap.
    void onShowAd(BaseAdAudio&);
    void onCloseAd(BaseAdAudio& adapter) { onShowAd(adapter); }
    bool isOverTimeShow() const;
    /// The next adapter of the rotation that may show, or nullptr.
    BaseAdAudio* getAd();

    void Awake() override;
    void Start() override;

  private:
    static BaseAdAudio* AdThatIsDue(int defaultInterstitials);

    int64_t tShowAd = 0;
};
