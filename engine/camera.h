// Where the player looks from.
#pragma once

#include "engine/component.h"
#include "engine/geometry.h"

class Camera : public Component {
  public:
    /// Half of the height that is seen, in world units.
    float size = 5;
    Color background = {0.1f, 0.09f, 0.2f, 1};

    /// The first that is switched on.
    static Camera* Main();

    /// Width by height, of the device's screen.
    static float Aspect();
    Vector2 ToWorld(Vector2 screen) const;
    Vector2 ToScreen(Vector2 world) const;
    /// What is seen of the world.
    Rect View() const;
    Affine WorldToScreen() const;

    void OnEnable() override;
    void OnDisable() override;
};
