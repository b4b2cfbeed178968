#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

// A finger may miss what it means by this many millimetres.
constexpr float fingerMisses = 3;

// Who presses twice within this time means what he saw at the first press, not what has come since.
constexpr double doublePress = 0.3;  // seconds

// What a press there reaches: a finger may miss a small thing by some millimetres, where nothing else wants the press.
Component* BelowFinger(vec2 pixel);

// The mouse or finger that has been held since it went down beside the interface; -1 without one.
int PointerBeside();

}  // namespace engine
