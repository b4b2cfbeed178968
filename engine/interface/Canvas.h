#pragma once
#include "engine/interface/Theme.h"
#include "engine/interface/Widget.h"

namespace engine {

// The root of an interface: a rectangle as large as the screen, in units that suit its height. A canvas below another
// one keeps the rectangle that content gives it, but has its own order. What is below a disabled one is hidden.
class Canvas : public Component {
 public:
  static constexpr bool flat = true;
  enum class Place {  // the uppermost first
    Overlay,
    Camera,  // below every overlay
    World    // stands in the scene, a metre a unit before its own scale; nothing hides it, no pointer reaches it
  };
  Place place = Place::Overlay;
  int layer = 0;                            // higher ones lie above
  bool ownOrder = true;                     // else it is ordered like any other part of the canvas around it
  static constexpr vec2 usual{1600, 1080};  // `least`, where content says nothing else
  vec2 least = usual;                       // units that always fit
  bool turns = true;  // an upright screen fits them the other way round; else what is below is made for one shape

  float Scale() const;                // pixels for each unit
  vec2 FromPixels(vec2 pixel) const;  // to the canvas's own space
  vec2 ToPixels(vec2 place) const;
  const Canvas& Root() const;  // itself, or the canvas around it
  bool Apart() const;          // drawn and reached by its own order
  void OnCreate() override { LayOut(); }
  MEMBERS(Canvas, Component, place, layer, ownOrder, least, turns)

  // Shows a copy, on a new overlay unless the original is a canvas itself.
  static SceneObject* Show(const SceneObject* original, std::string_view overlay = "ui/overlay");
  static std::vector<Canvas*> InOrder();  // lowest first
  static void LayOut();                   // sizes follow the screen
  static void DrawAll();
};

}  // namespace engine
