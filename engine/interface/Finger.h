#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

// What a press there reaches: a finger may miss a small thing by some millimetres, where nothing else wants the press.
Component* BelowFinger(vec2 pixel);

// The mouse or finger that has been held since it went down beside the interface; -1 without one.
int PointerBeside();

}  // namespace engine
