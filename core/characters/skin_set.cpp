/*
 * Keeps the order of worn skins in the Skeleton's own `skin` list and merges them into one for the
 * figure. This component holds no copy, so other code that writes the list has to call
 * RebuildMergedSkin afterwards.
 */
#include "core/characters/skin_set.h"

#include <algorithm>
#include <stdexcept>

#include "engine/animation/skeleton.h"
#include "engine/scene/own.h"

SkinSet& SkinSet::Of(Object& character) { return GetOrAdd<SkinSet>(character); }

Skeleton& SkinSet::Character() const {
    auto character = Get<Skeleton>();
    if (!character) throw std::runtime_error(object->Path() + " has a SkinSet but no character");
    return *character;
}

bool SkinSet::HasSkin(const std::string& name) const { return std::ranges::count(Character().skin, name) > 0; }

void SkinSet::AddSkin(std::string name) {
    if (name.empty() || HasSkin(name)) return;
    // A worn name has already returned above, so the toggle can only add.
    if (Character().Body().Figure().FindSkin(name)) ToggleSkin(std::move(name));
}

void SkinSet::RemoveSkin(std::string name) {
    if (std::erase(Character().skin, name)) RebuildMergedSkin();
}

void SkinSet::ToggleSkin(std::string name) {
    if (name.empty()) return;
    // The erase drops each copy of the name; zero erased means it was not worn, and it goes last.
    if (!std::erase(Character().skin, name)) Character().skin.push_back(std::move(name));
    RebuildMergedSkin();
}

void SkinSet::ClearAllSkins() {
    Character().skin.clear();
    RebuildMergedSkin();
}

void SkinSet::RebuildMergedSkin() {
    auto& body = Character().Body();
    body.SetSkins("mergedSkin", Character().skin);
    body.RestSlots();
    body.Apply();
}

COMPONENT(SkinSet, Component)
