// Where the player looks from.
#pragma once

#include "engine/scene/description.h"

class Camera : public Component {
  public:
    Color background = {0.1f, 0.09f, 0.2f, 1};

    /// The first that is switched on.
    static Camera* Main();

    /// Half of the height that is seen, in world units.
    float Size() const { return size; }
    void SetSize(float halfHeight);

    /// Width by height, of the device's screen.
    static float Aspect();
    Vector2 ToWorld(Vector2 screen) const;
    Vector2 ToScreen(Vector2 world) const;
    /// What is seen of the world.
    Rect View() const;
    Affine WorldToScreen() const;

    void OnEnable() override;
    void OnDisable() override;

    FIELDS(Camera, size, background)
    OPERATIONS(Camera, SetSize)

  private:
    void TellFollowers(bool isLooking);

    float size = 5;
};
