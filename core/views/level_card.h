// A level's card in a menu, as the game controller lists it.
#pragma once

#include "core/player/data_ctrl.h"
#include "engine/scene/description.h"

class LevelCard : public Component {
  public:
    virtual DataOfLevel* Level() const = 0;
};
