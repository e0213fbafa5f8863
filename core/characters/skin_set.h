// The skins that a character wears together, later ones over earlier ones. It starts with the character's own `skin`.
//
//     - {object: Girl, character: {who: mia, skin: [pyjamas]}, components: [SkinSet]}
//
//     DragDoneActions: [Girl.RemoveSkin: pyjamas, Girl.AddSkin: dress]
//     SkinSet::Of(*girl).AddSkin("dress");
#pragma once

#include <string>
#include <vector>

#include "engine/scene/description.h"

class SkinSet : public Component {
  public:
    /// The character's set, added if it has none.
    static SkinSet& Of(Object& character);

    /// A name that the character has no skin for is logged and changes nothing.
    void AddSkin(std::string name);
    void RemoveSkin(std::string name);
    void ToggleSkin(std::string name);
    void ClearAllSkins();
    /// Puts the set on again, after something else has changed the character's skin.
    void RebuildMergedSkin();
    bool HasSkin(const std::string& name) const;

    OPERATIONS(SkinSet, AddSkin, RemoveSkin, ToggleSkin, ClearAllSkins, RebuildMergedSkin)

  private:
    class Skeleton& Character() const;
};
