// The skins that a character wears together, later ones over earlier ones.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "engine/animation/skeleton.h"

// Keeps an ordered list of skin names without duplicates and dresses the character in their
// merger. Add, Remove and Clear edit the list and then rebuild the whole merged skin, so the
// figure follows the list.
class SkinSet {
  public:
    Ref<Skeleton> character;

    void Add(const std::string& name) {
        // A name that is already worn keeps its place in the order instead of moving to the top.
        if (!character || !character->Body().Figure().FindSkin(name) || Has(name)) return;
        activeSkins.push_back(name);
        RebuildMergedSkin();
    }
    void Remove(const std::string& name) {
        if (std::erase(activeSkins, name)) RebuildMergedSkin();
    }
    void Toggle(const std::string& name) { Has(name) ? Remove(name) : Add(name); }
    void Clear() {
        activeSkins.clear();
        RebuildMergedSkin();
    }
    bool Has(const std::string& name) const { return std::ranges::count(activeSkins, name) > 0; }

  private:
    void RebuildMergedSkin() {
        if (!character) return;
        character->Body().SetSkins("mergedSkin", activeSkins);
        // Slots rest only after the new skin is set, and Apply comes last to put the animation's
        // pose back over them.
        character->Body().RestSlots();
        character->Body().Apply();
    }

    std::vector<std::string> activeSkins;
};
