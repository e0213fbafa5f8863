// What a frame costs when nothing is drawn.
#include <benchmark/benchmark.h>

#include "engine/scene/scene.h"

namespace {

struct Idle : Component {
    int value = 0;
    void OnEnable() override { ++value; }
};

void IdleObjects(benchmark::State& state) {
    for (int i = 0; i < 1000; ++i) scene.Root().AddChild("Idle").Add<Idle>();
    scene.Frame(0.016);
    for (auto _ : state) scene.Frame(0.016);
    scene.Clear();
}
BENCHMARK(IdleObjects)->Unit(benchmark::kMicrosecond);

}  // namespace
