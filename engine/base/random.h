// Random numbers. Scripted plays fix the seed, so that they are repeatable.
#pragma once

void SeedRandom(unsigned seed);
/// Both ends included.
int RandomInt(int lowest, int highest);
float RandomFloat(float lowest, float highest);
