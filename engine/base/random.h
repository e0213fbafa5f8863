// Chance. A scripted play seeds it, so that the same play meets the same luck.
#pragma once

void SeedRandom(unsigned seed);
/// Both ends included.
int RandomInt(int lowest, int highest);
float RandomFloat(float lowest, float highest);
