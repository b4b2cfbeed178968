#pragma once
#include "engine/interface/Theme.h"
#include "engine/interface/Widget.h"

namespace engine {

// The root of an interface: a rectangle as large as the screen, in units that suit its height. One below another
// canvas keeps its own rectangle, and only its order is its own. What is below a disabled one is hidden.
class Canvas : public Component {
 public:
  static constexpr bool flat = true;
  enum class Place {  // the uppermost first
    Overlay,
    Camera,  // below every overlay
    World    // stands in the scene, a metre a unit before its own scale; seen through everything, out of reach
  };
  Place place = Place::Overlay;
  int layer = 0;           // higher ones lie above
  bool ownOrder = true;    // else one below another canvas lies there like any other part
  vec2 least{1600, 1080};  // units that always fit
  bool turns = true;       // an upright screen fits them the other way round; else what is below is made for one shape

  float Scale() const;                // pixels for each unit
  vec2 FromPixels(vec2 pixel) const;  // to the canvas's own space
  vec2 ToPixels(vec2 place) const;
  const Canvas& Root() const;  // itself, or the canvas around it
  bool Apart() const;          // drawn and reached by its own order
  void OnCreate() override { LayOut(); }
  MEMBERS(Canvas, Component, place, layer, ownOrder, least, turns)

  // A copy, on an overlay of its own unless it has one.
  static SceneObject* Show(const SceneObject* original, std::string_view overlay = "ui/overlay");
  static std::vector<Canvas*> InOrder();  // lowest first
  static void LayOut();                   // sizes follow the screen
  static void DrawAll();
};

}  // namespace engine
