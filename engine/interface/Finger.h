#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

// How far a finger may miss its target, in millimetres.
constexpr float fingerTolerance = 3;

// A second press within this time was meant for what was on the screen at the first press.
constexpr double doublePress = 0.3;  // seconds

// The component that a press at this pixel goes to. A finger may miss a small target by a few millimetres if there is
// nothing else to press.
Component* TargetBelowFinger(vec2 pixel);

// The mouse or finger that was pressed outside the UI and is still held; −1 if there is none.
int PointerOutsideUI();

}  // namespace engine
