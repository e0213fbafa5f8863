// A level's card in a menu, as far as the end of a level needs it: the cards in their order tell which level is next.
#pragma once

#include "core/player/data_ctrl.h"
#include "engine/scene/description.h"

class LevelCard : public Component {
  public:
    virtual DataOfLevel* Level() const = 0;
};
