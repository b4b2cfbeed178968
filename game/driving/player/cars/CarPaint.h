#pragma once
#include "engine/draw/MeshRenderer.h"
#include "game/Game.h"

// The shaders car.glsl and carfar.glsl know these by their numbers.
enum class PaintFinish { Gloss, Satin, Matt, Metal, Pearl };

// What covers a car's body: one colour, or up to three laid out by a pattern. All paints but those of bosses fit all
// bodies; they are listed in content/cars/paints.json.
class CarPaint {
 public:
  std::string path;     // "paint/tide"
  std::string pattern;  // none: the first colour all over
  std::string driver;   // the portrait of the boss who sits in this car; none: anybody
  PaintFinish finish = PaintFinish::Gloss;
  std::vector<Colour> colours;

  static std::shared_ptr<CarPaint> Load(std::string_view path);  // shared; throws when there is no such paint
  Colour MainColour() const { return colours.empty() ? Colour() : colours.front(); }
  void Cover(MeshRenderer& body) const;
};
FIELDS(CarPaint, path, pattern, driver, finish, colours)
