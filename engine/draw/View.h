#pragma once
#include "engine/base/Event.h"
#include "engine/draw/Environment.h"

namespace engine {

// How the world is shown: its light, quality, and what lies over the picture.
class View {
 public:
  static Environment environment;                     // writable; what stands still is lit anew when its name changes
  static void SetEnvironment(std::string_view name);  // content/environments/NAME.json

  static std::string PlaceDefine();  // tells shaders that can draw both whether they are indoors

  static int Quality();               // 0 to 2
  static void SetQuality(int level);  // sets the two distances below, too; without glow at 0
  static Event<int> qualityChanged;

  static inline int targetFrameRate = 60;
  static inline float renderScale = 1;  // of the world's picture, not the interface; follows the frame time
  // Keeps the scale at `most` or below. Each caller has a name and a limit: the lowest limit holds, and 1 lifts it.
  static void LimitRenderScale(std::string_view who, float most);
  static float MostRenderScale();
  static float detailDistance;  // stretches the distances at which meshes change and things vanish

  static float shadowDistance;  // metres up to which what stands still throws sharp shadows

  static inline bool opening = false;  // the camera came to another place, whose first picture takes some more frames
  // Whether the world is on the screen, or would be if nothing covered it; true also when nothing is drawn at all.
  // Behind a cover the colours of a place are only made ready while somebody keeps asking this.
  static bool ShowsWorld();
  static bool Awaited();  // whether somebody does

  static inline bool shadows = true;  // follow the camera; else they stay where they were drawn last

  static inline bool glowing = true;  // bright things shine, where the quality and the environment let them

  static inline float excitement = 0;  // of crowds, 0 to 1: how fast they jump

  static inline float rush = 0;  // of streets below a fast car, 0 to 1: how far their grain is drawn out

  static inline vec3 leftOut{0};  // x and z of slight things that are not drawn, and metres around it; 0: none

  // Screen effects.
  static inline Colour fade{0, 0, 0, 0}, vignette{0, 0, 0, 0};
  static inline float lensBend = 0, lensScale = 1;

  struct Counters {
    int calls = 0, triangles = 0, renderers = 0;
    float milliseconds = 0;
  };
  static Counters last;  // of the last frame
};

}  // namespace engine
