#pragma once
#include "engine/interface/Brush.h"
#include "engine/interface/Rect.h"

namespace engine {

// Something to see. Widgets draw in hierarchy order, parents first. The functions of this header are in Canvas.cpp.
class Widget : public Component {
 public:
  static constexpr bool flat = true;
  bool blocksPointer = true;  // what lies behind it is out of reach

  Rect& GetRect() const { return static_cast<Rect&>(*transform); }
  vec2 FromPixels(vec2 pixel) const;                 // from the lower left of its rectangle
  virtual void Draw(const Brush&) {}                 // left out while its rectangle is far out of sight
  virtual bool SolidAt(vec2) const { return true; }  // else a pointer there goes through; a place in its own space
  MEMBERS(Widget, Component, blocksPointer)
};

// Passes its alpha on to everything below, and may take it out of reach.
class Group : public Component {
 public:
  float alpha = 1;
  bool interactable = true;   // else the controls below don't answer, but still cover what is behind them
  bool blocksPointer = true;  // else the pointer goes through
  MEMBERS(Group, Component, alpha, interactable, blocksPointer)
};

// Cuts what is below it to its rectangle. With half its height as the radius it is a circle.
class Mask : public Component {
 public:
  static constexpr bool flat = true;
  float radius = 0;
  bool Shows(vec2 place) const;                             // on the canvas
  static bool Hide(const SceneObject& object, vec2 place);  // whether its own mask hides it there, or one above
  MEMBERS(Mask, Component, radius)
};

}  // namespace engine
