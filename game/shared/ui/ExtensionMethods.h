#pragma once
#include "engine/interface/ScrollView.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

// Small helpers that the menus share.
namespace StandardUI::ExtensionMethods {

// Stops a movement before another takes its place. Its later steps and calls are dropped.
inline void KillCheck(Tween& sequence) { sequence.Kill(); }

// Carries `value` over from the first range to the second, and keeps it inside.
float Map(float value, float fromMin, float fromMax, float toMin, float toMax);

// The upright box around `source`, in the space of `target`. Without a source it is a point at zero.
Box TransformBoundsTo(const Rect* source, const Transform& target);

// How a list is moved by code: by shares of its way, 0 at the left and bottom ends, 1 at the right and top ones.
enum class Axis { Horizontal, Vertical };
float NormalizeScrollDistance(const ScrollView& scroll, Axis axis, float distance);  // units
float GetNormalizedPositionToCenter(const ScrollView& scroll, const Rect& target, Axis axis);

}  // namespace StandardUI::ExtensionMethods
