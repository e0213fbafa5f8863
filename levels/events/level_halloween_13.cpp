// EventHallowen/Level13: A search in which the last thing gives itself away.
#include <vector>

#include "levels/shared/find_list_level.h"

class LevelHalloween13 : public FindListLevel {
  public:
    std::vector<Ref<Object>> checkObjs;  // hidden when the level is won
    Ref<Object> hintEyeObj;              // shown when one thing is left to find

    FIELDS(LevelHalloween13, checkObjs, hintEyeObj)
    REQUIRED(LevelHalloween13, hintEyeObj)

  protected:
    void OnPoint() override {
        if (IsOneLeft()) hintEyeObj->Show();
    }
    void OnWinning() override {
        for (auto& thing : checkObjs) thing->Hide();
    }
};
COMPONENT(LevelHalloween13, FindListLevel)

class Halloween13_ItemTap : public FindListTap {};
COMPONENT(Halloween13_ItemTap, FindListTap)
