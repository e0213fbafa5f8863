/*
 * Simulates short-lived pictures in the local space of their object and draws them batched by
 * picture. Play emits a burst at once and starts the steady flow; Update then ages and moves the
 * living, drops those past their life and emits what is due. Draw rebuilds the quads from that
 * shared list on each call, with size and opacity derived from age.
 */
#include "engine/graphics/particles.h"

#include "engine/base/random.h"
#include "engine/graphics/painter.h"
#include "engine/scene/scene.h"

static float Any(Vector2 range) { return RandomFloat(range.x, range.y); }

void Particles::OnEnable() {
    Renderer::OnEnable();
    if (playsWhenShown) Play();
}
void Particles::OnDisable() {
    Renderer::OnDisable();
    isPlaying = false;
    all.clear();
}

void Particles::Play() {
    // A rate of zero still gives the burst, but no flow after it.
    isPlaying = rate > 0;
    due = 0;
    for (int i = 0; i < burst; ++i) Emit();
}

void Particles::Emit() {
    if (art.empty()) return;
    const float way = angle + RandomFloat(-spread / 2, spread / 2);
    all.push_back({.at = {RandomFloat(-area.x / 2, area.x / 2), RandomFloat(-area.y / 2, area.y / 2)},
                   .speed = Affine::Turned(way).right * Any(speed),
                   .angle = spin == Vector2() ? 0 : RandomFloat(0, 360),
                   .spin = Any(spin),
                   .age = 0,
                   .life = std::max(0.01f, Any(life)),
                   .look = size_t(RandomInt(0, int(art.size()) - 1))});
}

void Particles::Update() {
    const float seconds = gameTime.delta;
    for (auto& one : all) {
        one.age += seconds;
        one.speed += gravity * seconds;
        one.at += one.speed * seconds;
        one.angle += one.spin * seconds;
    }
    std::erase_if(all, [](auto& one) { return one.age >= one.life; });
    if (!isPlaying) return;
    // The fraction left in `due` carries over: 30 a second over 0.05 s makes 1.5, so one is
    // emitted and 0.5 stays.
    for (due += rate * seconds; due >= 1; --due) Emit();
}

void Particles::AddTo(Mesh& mesh, const One& one) const {
    const float part = one.age / one.life, wide = Mix(size.x, size.y, part);
    // With a `fade` of 0.25, opacity is full until three quarters of the life; at 0.9 it is 0.1 /
    // 0.25 = 0.4.
    const float alpha = fade > 0 ? std::min(1.0f, (1 - part) / fade) : 1;
    const Vector2 natural = art[one.look]->NaturalSize();
    const Affine place = Affine::Turned(one.angle, {1, 1}, one.at);
    const size_t first = mesh.corners.size();
    mesh.AddQuad(Rect::Around({}, {wide, wide * natural.y / natural.x}), color.WithAlpha(color.a * alpha));
    for (size_t i = first; i < mesh.corners.size(); ++i) mesh.corners[i].at = place * mesh.corners[i].at;
}

void Particles::Draw(Painter& painter) {
    // One mesh for each picture, so they overlap in the order of `art`, not by age.
    for (size_t look = 0; look < art.size(); ++look) {
        Mesh mesh;
        for (auto& one : all)
            if (one.look == look && art[look]) AddTo(mesh, one);
        if (mesh.corners.empty()) continue;
        const float wide = std::max(size.x, size.y);
        Texture& texture = art[look]->TextureFor(painter, object->World(), {wide, wide});
        painter.Draw({.texture = &texture}, mesh, object->World());
    }
}

COMPONENT(Particles, Renderer)
SHORT_FORM(Particles, "particles", art)
