// Every unit test begins in the same empty world, and fails on any logged error that it did not take.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

/// Empties the scene, and resets input, time, device, settings, data folders and services. It runs before and after
/// every test. A fixture calls it too where the scene must go before the fixture's own members do.
void ResetWorld();
/// For the layers above the engine: adds a step that ResetWorld runs once the scene is empty.
bool AddToWorldReset(void (*reset)());

/// The errors logged since the test began or last asked, one a line. Taken errors do not fail the test.
std::string TakeErrors();
/// Takes the errors, and fails the test unless each of these texts is part of them.
void ExpectErrors(std::initializer_list<std::string_view> parts);
