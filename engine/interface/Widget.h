#pragma once
#include "engine/interface/Brush.h"
#include "engine/interface/Rect.h"

namespace engine {

// A visible part of the UI. Widgets are drawn in hierarchy order, parents first. Implemented in Canvas.cpp.
class Widget : public Component {
 public:
  static constexpr bool isUI = true;
  bool blocksPointer = true;  // nothing behind it reacts to the pointer

  Rect& GetRect() const { return static_cast<Rect&>(*transform); }
  vec2 FromPixels(vec2 pixel) const;                 // relative to the lower left of its rectangle
  virtual void Draw(const Brush&) {}                 // skipped while its rectangle is far out of view
  virtual bool SolidAt(vec2) const { return true; }  // whether it blocks the pointer there; a position in local space
  MEMBERS(Widget, Component, blocksPointer)
};

// Applies its alpha to everything below it, and can disable the controls there.
class Group : public Component {
 public:
  float alpha = 1;
  bool interactable = true;   // if false, the controls below don't react, but still cover what is behind them
  bool blocksPointer = true;  // if false, the pointer passes through
  MEMBERS(Group, Component, alpha, interactable, blocksPointer)
};

// Clips everything below it to its rectangle. With half its size as the radius, a square becomes a circle.
class Mask : public Component {
 public:
  static constexpr bool isUI = true;
  float radius = 0;
  bool Shows(vec2 point) const;  // in canvas space
  // Whether a mask on the object or above it hides this point.
  static bool Hide(const SceneObject& object, vec2 point);
  MEMBERS(Mask, Component, radius)
};

}  // namespace engine
