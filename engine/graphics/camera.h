// An orthographic camera.
#pragma once

#include "engine/scene/description.h"

class Camera : public Component {
  public:
    Color background = {0.1f, 0.09f, 0.2f, 1};

    /// The first enabled camera, or nullptr.
    static Camera* Main();

    /// Half the view's height, in world units.
    float Size() const { return size; }
    void SetSize(float halfHeight);

    /// The screen's width divided by its height.
    static float Aspect();
    // Through the main camera; without one, both are the same

    static Vector2 InWorld(Vector2 screen);
    static Vector2 OnScreen(Vector2 world);

    Vector2 ToWorld(Vector2 screen) const;
    Vector2 ToScreen(Vector2 world) const;
    /// The visible rectangle of the world.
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
