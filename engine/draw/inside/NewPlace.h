#pragma once
#include <optional>

#include "engine/draw/inside/DrawList.h"

namespace engine {

// A new place needs light and colours before it is shown. They come over several frames, so that none waits; until then
// the last picture stays, or it is dark.
class NewPlace {
 public:
  // The real time until which this frame may work for it: frames get longer and longer, and in the end there is no
  // limit.
  double Until() const;
  bool IsThere(DrawList& list, const Camera& camera, bool lit, double until);
  bool NothingToShow() const { return nothingToShow; }

 private:
  std::string place;          // whose light was asked for last
  bool nothingToShow = true;  // the last picture is of another place
  vec3 shownFrom{0};
  std::optional<double> openingSince;  // real time
};

// The sky of the present place (none indoors), and what paint and glass mirror there. Those of the last places are
// kept: they are large, and a player goes back and forth.
std::shared_ptr<Texture> SkyPicture();
std::shared_ptr<Texture> MirroredPicture();

}  // namespace engine
