// Gives a level the operations of one character's SkinSet, under names that end in that character's word:
//
//     class Dressing : public ChatLevel, public SkinOperations {
//       public:
//         Ref<Skeleton> girlAnim;
//         OPERATIONS_WITH_SKINS(Dressing, "ForGirl", GirlIdle)    // AddSkinForGirl, ..., and its own GirlIdle
//
//       protected:
//         Object& SkinWearer() override { return *girlAnim->object; }
//     };
#pragma once

#include "core/characters/skin_set.h"

class SkinOperations {
  public:
    virtual ~SkinOperations() = default;

    virtual void AddSkin(std::string name) { Skins().AddSkin(std::move(name)); }
    void RemoveSkin(std::string name) { Skins().RemoveSkin(std::move(name)); }
    void ToggleSkin(std::string name) { Skins().ToggleSkin(std::move(name)); }
    void ClearAllSkins() { Skins().ClearAllSkins(); }
    void RebuildMergedSkin() { Skins().RebuildMergedSkin(); }

  protected:
    virtual Object& SkinWearer() = 0;

  private:
    SkinSet& Skins() { return SkinSet::Of(SkinWearer()); }
};

/// In place of OPERATIONS. `suffix` is a string literal, and may be empty.
#define OPERATIONS_WITH_SKINS(Class, suffix, ...)                              \
    template <class Visitor>                                                   \
    static void VisitOperations(Visitor& visitor, std::type_identity<Class>) { \
        using Self_ = Class;                                                   \
        visitor("AddSkin" suffix, &Self_::AddSkin);                            \
        visitor("RemoveSkin" suffix, &Self_::RemoveSkin);                      \
        visitor("ToggleSkin" suffix, &Self_::ToggleSkin);                      \
        visitor("ClearAllSkins" suffix, &Self_::ClearAllSkins);                \
        visitor("RebuildMergedSkin" suffix, &Self_::RebuildMergedSkin);        \
        FOR_EACH_NAME(VISIT_MEMBER_, __VA_ARGS__)                              \
    }
