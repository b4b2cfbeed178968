#pragma once
#include "engine/base/Event.h"
#include "engine/draw/Environment.h"

namespace engine {

// How the world is drawn: lighting, quality and screen effects.
class View {
 public:
  static Environment environment;  // writable; the sun maps only follow at once if its name changes, too
  static void SetEnvironment(std::string_view name);  // content/environments/NAME.json

  static std::string IndoorDefine();  // the shader define for indoor scenes; empty outdoors

  static int Quality();               // 0 (lowest) to 2
  static void SetQuality(int level);  // also sets the two distances below; no glow at 0
  static Event<int> qualityChanged;

  static inline int targetFrameRate = 60;
  static inline float renderScale = 1;  // resolution of the world, but not of the UI; adapts to the frame time
  // Keeps the scale at `most` or below. Each caller has a name and a limit: the lowest limit applies, and 1 removes it.
  static void LimitRenderScale(std::string_view who, float most);
  static float MaxRenderScale();
  static float detailDistance;  // factor on the distances at which meshes change their level of detail or disappear

  static float shadowDistance;  // metres up to which static objects cast sharp shadows

  // Whether the world is on the screen, or would be without the UI over it. Always true in headless mode. Behind an
  // opaque UI, this is false unless AwaitWorld() is called every frame, since a covered place is only prepared then.
  static bool IsWorldReady();
  static bool AwaitWorld();  // the same, for code that waits until it is true
  static bool IsWorldAwaited();
  static inline bool preparing = false;  // set while there is no picture of the world to show

  // If false, static shadows are only redrawn for a new place, instead of following the camera.
  static inline bool shadows = true;

  static inline bool glowing = true;  // glow around bright things, if the quality and the environment have it

  static inline float crowdExcitement = 0;  // how fast the crowds jump, from 0 to 1

  static inline float roadBlur = 0;  // how far the road below a fast car blurs into streaks, from 0 to 1

  // Thin obstacles (Material::slight) aren't drawn in this circle: x, z and radius in metres; 0 = none
  static inline vec3 hiddenCircle{0};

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
