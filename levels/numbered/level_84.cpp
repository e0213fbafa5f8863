// Level/Level84
#include "levels/numbered/crying_baby.h"

class Level_84 : public CryingBabyLevel {
  public:
    Sound::Clip snowSound;

    FIELDS(Level_84, snowSound)

  protected:
    std::vector<Noise> Noises() const override { return {{babyCrySound, 0.4f, 10}, {snowSound, 0.5f, 1}}; }
    std::string ToastKey() const override { return "sub_des_084_{0}"; }
};
COMPONENT(Level_84, CryingBabyLevel)

class Level84_BabyDrop : public BabyDrop {
  public:
    // Not among the FIELDS: it starts false until HaveBed is called, and nothing here resets it.
    bool haveBed = false;
    Sound::Clip noBed;

    void HaveBed() { haveBed = true; }

    FIELDS(Level84_BabyDrop, noBed)
    OPERATIONS(Level84_BabyDrop, HaveBed)

  protected:
    // Checks the cloth before the bed and returns just the first complaint that applies; once both
    // are there, the result is empty.
    std::optional<Complaint> WhatIsMissing() const override {
        if (!haveCloth) return Complaint{"sub_des_084_11", noCloth};
        if (!haveBed) return Complaint{"sub_des_084_12", noBed};
        return {};
    }
};
COMPONENT(Level84_BabyDrop, BabyDrop)
