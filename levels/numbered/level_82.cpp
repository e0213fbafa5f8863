// Level/Level82
#include "levels/numbered/crying_baby.h"

class Level_82 : public CryingBabyLevel {
  public:
    Sound::Clip waterSound;

    FIELDS(Level_82, waterSound)

  protected:
    std::vector<Noise> Noises() const override { return {{babyCrySound, 0.3f, 12}, {waterSound, 1, 4}}; }
    std::string ToastKey() const override { return "sub_des_082_{0}"; }
};
COMPONENT(Level_82, CryingBabyLevel)

class Level82_BabyDrop : public BabyDrop {
  public:
    bool haveCrib = false;
    Sound::Clip noCrib;

    void HaveCrib() { haveCrib = true; }

    FIELDS(Level82_BabyDrop, noCrib)
    OPERATIONS(Level82_BabyDrop, HaveCrib)

  protected:
    std::optional<Complaint> WhatIsMissing() const override {
        if (!haveCloth) return Complaint{"sub_des_082_13", noCloth};
        if (!haveCrib) return Complaint{"sub_des_082_14", noCrib};
        return {};
    }
};
COMPONENT(Level82_BabyDrop, BabyDrop)
