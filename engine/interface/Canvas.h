#pragma once
#include "engine/interface/Theme.h"
#include "engine/interface/Widget.h"

namespace engine {

// The root of a UI: a rectangle that fills the safe area of the screen, in units that scale with it. A canvas inside
// another one keeps its own rectangle, but can have its own drawing order. Everything below a disabled canvas is
// hidden.
class Canvas : public Component {
 public:
  static constexpr bool isUI = true;
  enum class Place {  // topmost first
    Overlay,
    Camera,  // below all overlays
    World    // in the scene, one metre per unit before scaling; drawn over all objects, ignores the pointer
  };
  Place place = Place::Overlay;
  int layer = 0;         // higher layers are on top
  bool ownOrder = true;  // for a canvas inside another one; if false, it is drawn like any other part of that canvas
  static constexpr vec2 defaultSize{1600, 1080};
  // The size in units that always fits on the screen, which determines the scale. Like `place` and `turns`, it only
  // counts for the outermost canvas.
  vec2 least = defaultSize;
  bool turns = true;  // swaps width and height of `least` in portrait; off if there is only one layout

  float Scale() const;                // pixels per unit
  vec2 FromPixels(vec2 pixel) const;  // to canvas space
  vec2 ToPixels(vec2 point) const;
  const Canvas& Root() const;  // the outermost canvas around this one, or itself
  bool HasOwnOrder() const;    // `ownOrder`, which is always on for the outermost canvas
  void OnCreate() override { LayOut(); }
  MEMBERS(Canvas, Component, place, layer, ownOrder, least, turns)

  // Shows a copy of an object. A part of the UI without a canvas of its own is put on a new one, from the template
  // `overlay`.
  static SceneObject* Show(const SceneObject* original, std::string_view overlay = "ui/overlay");
  static std::vector<Canvas*> InOrder();  // the visible canvases that have their own order, bottom to top
  static void LayOut();                   // adapts the outermost canvases to the screen
  static void DrawAll();
};

}  // namespace engine
