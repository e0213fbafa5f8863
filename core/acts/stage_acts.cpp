// Acts on the scene as a whole and on the screen over it: camera, effects, speech, sounds.
#include "core/acting/act.h"
#include "core/acting/place.h"
#include "core/audio/audio_ctrl.h"
#include "core/audio/audio_multi.h"
#include "core/characters/speaker.h"
#include "core/scenery/cam_ctrl.h"
#include "core/views/gameplay_screen.h"
#include "engine/base/files.h"
#include "engine/graphics/particles.h"
#include "engine/scene/template.h"

namespace Acting {
namespace {

/// Without values, back to the whole level.
class Camera : public Act {
  public:
    static constexpr size_t required = 0;
    Place to;
    float zoom = 1, time = 0.8f;
    Ease ease = Ease::InOutSine;

    void Check(const Data& where) override {
        if (zoom <= 0) Reader::Problem(where, "a zoom is above 0");
    }
    Task Play(IsCancelled isCancelled) override {
        if (!CamCtrl::Instance) co_return;
        Glide(time);
        co_await Pass(*this, time, isCancelled);
        // A cancelled wait may leave the glide on its way, so a second one of zero seconds takes
        // the camera to its goal.
        if (isCancelled()) Glide(0);
    }
    FIELDS(Camera, to, zoom, time, ease, wait)

  private:
    void Glide(float seconds) const {
        auto rig = CamCtrl::Instance;
        rig->MoveMainCam(to.In(*stage), seconds, ease);
        // Dividing makes a larger zoom a smaller view: zoom 2 halves the default size, 0.5 doubles
        // it. Check demands a zoom above 0 because it is the divisor here.
        rig->MoveSize(rig->sizeDefault / zoom, seconds, ease);
    }
};

/// Shakes the view.
class Quake : public Act {
  public:
    static constexpr size_t required = 0;
    float strength = 0.12f, time = 0.4f;

    // `wait` belongs to the base, so its default is changed in the constructor; as one of the
    // FIELDS it can still be given in the data.
    Quake() { wait = false; }
    Task Play(IsCancelled isCancelled) override {
        if (auto rig = CamCtrl::Instance) ShakePlace(*rig->object, strength, time);
        co_await Pass(*this, time, isCancelled);
    }
    FIELDS(Quake, strength, time, wait)
};

/// The file of an effect, by its name: the level's own, or one of effects/.
struct EffectFile {
    std::string path;

    void Read(Reader& reader, const Data& name) {
        // For the name 'dust' read from the folder 'levels/a', this tries levels/a/dust.yaml and
        // then effects/dust.yaml, so a level can replace a shared effect with its own.
        path = reader.folder + "/" + name.text + ".yaml";
        if (!Files::Find(path)) path = "effects/" + name.text + ".yaml";
        if (!Files::Find(path)) Reader::Problem(name, "there is no effect '" + name.text + "'");
    }
};

// Builds an effect from its file, gives it `time`, then removes it. The Ref is tested again after
// each wait, because the object may be destroyed meanwhile.
class Effect : public Act {
  public:
    static constexpr size_t required = 2;
    EffectFile effect;
    Place at;
    float time = 1.5f;  // of those that do not end by themselves
    float scale = 1;

    Effect() { wait = false; }
    Task Play(IsCancelled isCancelled) override {
        Ref<Object> made = Instantiate(effect.path, *stage);
        if (!made) co_return;
        made->SetPosition(at.In(*stage));
        // Multiplied, not set, so a scale from the effect's file counts too: 0.5 there and 2 here
        // give 1.
        made->SetLocalScale(made->LocalScale() * scale);
        co_await Pass(*this, time, isCancelled);
        // Not awaited: Play ends here and does not wait for the last particles.
        if (made) DieDown(made);
    }
    FIELDS(Effect, effect, at, time, scale, wait)

  private:
    // Takes `made` by value, so the coroutine has its own Ref over the frames it waits and does
    // not depend on Play's local.
    Task DieDown(Ref<Object> made) {
        auto isPlaying = [&] { return std::ranges::any_of(made->GetAllBelow<Particles>(), &Particles::IsPlaying); };
        // Stopped before the wait, as looping particles would never let it end. An effect without
        // particles is not waited for and goes at once.
        for (auto particles : made->GetAllBelow<Particles>()) particles->Stop();
        while (made && isPlaying()) co_await NextFrame();
        if (made) made->Destroy();
    }
};

/// A bubble over anybody or anything, with the voice of the same name if there is one.
class Say : public Act {
  public:
    static constexpr size_t required = 2;
    Ref<Object> who;
    TextKey text;
    std::optional<float> time;  // default: as long as the voice
    Sound::Clip voice;

    Say() { wait = false; }
    Task Play(IsCancelled isCancelled) override {
        if (who) co_await Pass(*this, Speaker::Of(*who).Say({text, time, voice, true}), isCancelled);
    }
    bool OnlyTells() const override { return true; }
    FIELDS(Say, who, text, time, voice, wait)
};

// Starts a sound and returns without waiting for its end. AudioCtrl drops the request while sounds
// are switched off.
class PlayNormalSound : public Act {
  public:
    Sound::Clip normalSound;
    float volumn = 1;

    Task Play(IsCancelled) override {
        AudioCtrl::Instance().PlayOneShot(normalSound, volumn);
        return {};
    }
    bool OnlyTells() const override { return true; }
    FIELDS(PlayNormalSound, normalSound, volumn)
};

class PlayMultilangSound : public Act {
  public:
    AudioMulti multilangSound;
    float volumn = 1;

    Task Play(IsCancelled) override {
        // The clip is asked for when the act plays, not when it is read.
        AudioCtrl::Instance().PlayOneShot(multilangSound.GetSoundMulti(), volumn);
        return {};
    }
    bool OnlyTells() const override { return true; }
    FIELDS(PlayMultilangSound, multilangSound, volumn)
};

/// A toast.
class ShowTextMultilang : public Act {
  public:
    TextKey key;
    float duration = 3;

    Task Play(IsCancelled) override {
        if (auto screen = GameplayScreen::Current()) screen->ShowToast(key, duration);
        return {};
    }
    bool OnlyTells() const override { return true; }
    FIELDS(ShowTextMultilang, key, duration)
};

/// A found thing flies to the list on the screen.
class FindItem : public Act {
  public:
    Ref<Object> posTarget;
    std::shared_ptr<Art> iconFind;

    Task Play(IsCancelled) override {
        auto screen = GameplayScreen::Current();
        // Without a screen or a thing, nothing flies and the act just ends.
        if (screen && posTarget) screen->SpawnFxFindItem(posTarget->Position(), iconFind);
        return {};
    }
    FIELDS(FindItem, posTarget, iconFind)
};

ACT(Camera)
ACT(Quake)
ACT(Effect)
ACT(Say)
ACT(PlayNormalSound)
ACT(PlayMultilangSound)
ACT(ShowTextMultilang)
ACT(FindItem)

}  // namespace
}  // namespace Acting
