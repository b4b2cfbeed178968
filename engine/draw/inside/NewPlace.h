#pragma once
#include <optional>

#include "engine/draw/inside/DrawList.h"

namespace engine {

// Prepares the light, textures and shaders of a new place, spread over several frames so that none of them stalls.
// Meanwhile the last picture stays on the screen. It is dark instead if that picture shows another place, or if an
// opaque UI has covered it.
class NewPlace {
 public:
  // The real time until which this frame may work on it. The longer it takes, the more time each frame gets, and in the
  // end there is no limit.
  double Until() const;
  // Prepares what the camera sees, until that real time. `lit`: whether the sun maps are ready. Returns true once
  // everything can be drawn.
  bool Prepare(DrawList& list, const Camera& camera, bool lit, double until);
  bool NothingToShow() const { return nothingToShow; }
  void ForgetPicture() { nothingToShow = true; }

 private:
  std::string environment;               // by name, as of the last frame
  bool nothingToShow = true;             // the last picture is of another place, or from before an opaque UI
  vec3 shownFrom{0};                     // the camera's position in the last picture
  std::optional<double> preparingSince;  // real time
};

// The textures of the sky (null indoors) and of what paint and glass reflect. The last few are kept, since they are
// large and players go back and forth.
std::shared_ptr<Texture> SkyPicture();
std::shared_ptr<Texture> MirroredPicture();

}  // namespace engine
