// Many small pictures that fly out, drift and fade: sparks, snow, smoke, confetti. data/effects/ has ready-made ones.
//
//     particles: {art: particle-star, burst: 12, speed: [1, 3], gravity: [0, -3], size: [0.4, 0]}
//     particles: {art: particle-snow, rate: 6, life: 5, speed: 1, angle: -90, spread: 20, area: [5.6, 0]}
#pragma once

#include "engine/graphics/art.h"
#include "engine/graphics/mesh.h"
#include "engine/graphics/renderer.h"

class Particles : public Renderer {
  public:
    std::vector<std::shared_ptr<Art>> art;  // one is picked at random
    int burst = 0;                          // emitted at once
    float rate = 0;                         // a second, until it stops
    bool playsWhenShown = true;

    // Lowest and highest, or one value
    Vector2 life = {1, 1};   // seconds
    Vector2 speed = {1, 1};  // units a second
    Vector2 spin;            // degrees a second

    float angle = 90, spread = 360;  // direction of emission
    Vector2 area;                    // emission area, around the object
    Vector2 gravity;
    Vector2 size = {0.3f, 0.3f};  // width at the beginning and at the end
    Color color;
    float fade = 0.3f;  // the fraction of their life in which they fade out

    void Play();
    /// Stops emitting; live particles finish.
    void Stop() { isPlaying = false; }
    bool IsPlaying() const { return isPlaying || !all.empty(); }

    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    void Draw(Painter& painter) override;
    Color GetColor() const override { return color; }
    void SetColor(Color to) override { color = to; }

    FIELDS(Particles, art, burst, rate, playsWhenShown, life, speed, spin, angle, spread, area, gravity, size, color,
           fade)
    OPERATIONS(Particles, Play, Stop)

  private:
    struct One {
        Vector2 at, speed;
        float angle, spin;
        float age, life;
        size_t look;
    };
    void Emit();
    void AddTo(Mesh& mesh, const One& one) const;

    std::vector<One> all;
    bool isPlaying = false;
    float due = 0;  // fraction of the next particle
};
