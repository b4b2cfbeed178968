#pragma once
#include <optional>

#include "engine/draw/inside/DrawList.h"

namespace engine {

// Prepares the light, textures and shaders of a new place, spread over several frames so that none of them stalls.
// Until then the last picture stays on the screen, or it is dark.
class NewPlace {
 public:
  // The real time until which this frame may work on it. The longer it takes, the more time each frame gets, and in the
  // end there is no limit.
  double Until() const;
  bool IsThere(DrawList& list, const Camera& camera, bool lit, double until);
  bool NothingToShow() const { return nothingToShow; }

 private:
  std::string place;          // name of the environment in the last frame
  bool nothingToShow = true;  // the last picture is of another place
  vec3 shownFrom{0};
  std::optional<double> openingSince;  // real time
};

// The textures of the sky (null indoors) and of what paint and glass reflect. The last few are kept, since they are
// large and players go back and forth.
std::shared_ptr<Texture> SkyPicture();
std::shared_ptr<Texture> MirroredPicture();

}  // namespace engine
