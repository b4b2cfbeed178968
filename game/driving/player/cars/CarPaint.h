#pragma once
#include "engine/draw/MeshRenderer.h"
#include "game/Game.h"

// The shaders car.glsl and carfar.glsl use these numbers.
enum class PaintFinish { Gloss, Satin, Matt, Metal, Pearl };

// The paint of a car's body: one colour, or up to three colours in a pattern. Paints are listed in
// content/cars/paints.json. Except for those of bosses, they fit every car.
class CarPaint {
 public:
  std::string path;     // "paint/tide"
  std::string pattern;  // empty = first colour only
  std::string driver;   // portrait of the boss who sits in the car; empty = anybody
  PaintFinish finish = PaintFinish::Gloss;
  std::vector<Colour> colours;

  static std::shared_ptr<CarPaint> Load(std::string_view path);  // shared; throws if there is no such paint
  Colour MainColour() const { return colours.empty() ? Colour() : colours.front(); }
  void Cover(MeshRenderer& body) const;  // paints it
};
FIELDS(CarPaint, path, pattern, driver, finish, colours)
