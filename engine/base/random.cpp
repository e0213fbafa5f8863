/*
 * One generator, seeded by the system at the start, serves all calls; the same seed repeats the
 * same sequence.
 */
#include "engine/base/random.h"

#include <random>

namespace {
std::mt19937 generator{std::random_device{}()};
}

void SeedRandom(unsigned seed) { generator.seed(seed); }
int RandomInt(int lowest, int highest) { return std::uniform_int_distribution(lowest, highest)(generator); }
float RandomFloat(float lowest, float highest) { return std::uniform_real_distribution(lowest, highest)(generator); }
