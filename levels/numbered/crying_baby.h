// Base of the levels with a crying baby: steps are numbered, each with its own sound and toast.
#pragma once

#include <optional>

#include "core/audio/sound_source.h"
#include "core/items/step_items.h"
#include "core/level/staged_level.h"

class CryingBabyLevel : public StagedLevel {
  public:
    Sound::Clip babyCrySound;
    std::vector<Sound::Clip> soundAtSteps;  // from step 1 on
    Ref<SoundSource> audioSource;           // plays them; a new sound interrupts the last

    CryingBabyLevel() { playsCorrectSoundAtLast = false; }

    void Begin() override;

    FIELDS(CryingBabyLevel, babyCrySound, soundAtSteps, audioSource)

  protected:
    /// 0 is a step without sound and toast.
    void CompleteStep(int step) override;
    struct Noise {
        Sound::Clip clip;
        float volume;
        int lastStep;  // which silences it
    };
    virtual std::vector<Noise> Noises() const = 0;
    /// Of a step's toast, with {0} for its number.
    virtual std::string ToastKey() const = 0;
};

/// Where the baby comes to rest, once it has all it needs for that.
class BabyDrop : public Item::ItemDrop {
  public:
    bool haveCloth = false;
    Sound::Clip noCloth;
    Ref<SoundSource> audioSource;

    void WearCloth() { haveCloth = true; }
    bool Accepts(const BaseDraggableObject& thing) const override {
        return ItemDrop::Accepts(thing) && !WhatIsMissing();
    }
    void OnRefused(BaseDraggableObject& thing) override;

    FIELDS(BabyDrop, noCloth, audioSource)
    OPERATIONS(BabyDrop, WearCloth)

  protected:
    struct Complaint {
        std::string toast;
        Sound::Clip sound;
    };
    virtual std::optional<Complaint> WhatIsMissing() const = 0;
};
