#pragma once
#include "engine/base/Spline.h"
#include "engine/interface/Widget.h"
#include "game/Game.h"
#include "game/city/guidance/StreetWay.h"

class RacingTrack;

// The streets around the player's car, seen from above and turned as he drives, with the way ahead, his rivals,
// and where somebody waits or wants to go.
class Minimap : public Widget {
 public:
  float sight = 170;  // metres from the middle to the rim

  void Draw(const Brush& brush) override;
  MEMBERS(Minimap, Widget, sight)

 private:
  struct Lens;
  void DrawStreets(const Brush& brush, const Lens& lens);
  void DrawWay(const Brush& brush, const Lens& lens, const Spline& way) const;
  void DrawRivals(const Brush& brush, const Lens& lens, const RacingTrack& track) const;
  void DrawRides(const Brush& brush, const Lens& lens) const;
  void Follow(const RacingTrack* track);

  std::shared_ptr<Texture> streets;
  Ref<RacingTrack> known;  // to which `way` belongs
  Spline way;
  StreetWay toPassenger;
};
