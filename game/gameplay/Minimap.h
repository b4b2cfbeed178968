#pragma once
#include "engine/interface/Widget.h"
#include "game/gameplay/FirstDrive.h"

// The streets around the player's car, seen from above and turned as he drives, with the way ahead and his rivals.
class Minimap : public Widget {
 public:
  float sight = 170;  // metres from the middle to the rim

  void Draw(const Brush& brush) override;
  MEMBERS(Minimap, Widget, sight)

 private:
  struct Lens;
  void DrawStreets(const Brush& brush, const Lens& lens);
  void DrawWay(const Brush& brush, const Lens& lens, const Spline& way) const;
  void DrawCars(const Brush& brush, const Lens& lens, const FirstDrive& drive) const;

  std::shared_ptr<Texture> streets;
};
