#pragma once
#include "engine/interface/ScrollView.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

// Small helpers that the menus share.
namespace StandardUI::ExtensionMethods {

// Stops a tween before another one takes its place. Its remaining steps and callbacks are dropped.
inline void KillCheck(Tween& sequence) { sequence.Kill(); }

// Maps `value` from the first range to the second, and clamps it.
float Map(float value, float fromMin, float fromMax, float toMin, float toMax);

// The bounding box of `source` in the space of `target`. If `source` is null, it is a point at 0.
Box TransformBoundsTo(const Rect* source, const Transform& target);

// For scrolling by code. Positions are fractions: 0 is the left or bottom end of a list, 1 the right or top end.
enum class Axis { Horizontal, Vertical };
float NormalizeScrollDistance(const ScrollView& scroll, Axis axis, float distance);  // from canvas units to a fraction
float GetNormalizedPositionToCenter(const ScrollView& scroll, const Rect& target, Axis axis);

}  // namespace StandardUI::ExtensionMethods
