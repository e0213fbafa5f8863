// Pictures that fill from their middle, and two aids for authoring a field of them.
#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/picture.h"
#include "engine/scene/description.h"

/// Empties the picture of its object, for the step FillSprite to fill.
class ChangeMaterial : public Component {
  public:
    void Start() override;
};

/// Previews the fill: the key A fills the picture, S empties it.
class FillColor : public Component {
  public:
    Ref<Picture> spriteRenderer;

    void Awake() override;
    void Update() override;

    FIELDS(FillColor, spriteRenderer)
    REQUIRED(FillColor, spriteRenderer)

  private:
    bool isFill = false;  // filling, or else emptying
    float fill = 0;
};

/// A cell of GenItem's grid.
class ItemSetup : public Component {
  public:
    Ref<Picture> spriteRenderer;  // drawn above the cell's own picture
    std::shared_ptr<Art> spriteColor;
    bool isBG = false;  // at the edge, where nothing is hidden

    FIELDS(ItemSetup, spriteRenderer, spriteColor, isBG)
};

/// Lays out a staggered grid of pictures, and suggests the cells to hide things in.
class GenItem : public Component {
  public:
    Ref<Picture> objctPool;  // the model of a cell: its size and colour are copied
    Ref<Object> content;     // the parent of the cells
    std::vector<std::shared_ptr<Art>> spriteNormal;
    std::vector<std::shared_ptr<Art>> spriteSpercial, spriteSpercialColor;  // the author's palette for the odd cells
    std::vector<Ref<Picture>> spriteRenderers;                              // the cells
    std::vector<int> idCatSpecial;                                          // the cells that are not background

    /// Replaces the cells made before.
    void GenObject();
    /// Logs twelve cells that are spread over the grid.
    void GenCat();

    FIELDS(GenItem, objctPool, content, spriteNormal, spriteSpercial, spriteSpercialColor)
    REQUIRED(GenItem, objctPool, content, spriteNormal)
    OPERATIONS(GenItem, GenObject, GenCat)

  private:
    void AddCell(Vector2 place, int row, bool isBackground);
};
