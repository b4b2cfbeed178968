#pragma once
#include "engine/base/Event.h"
#include "engine/draw/Environment.h"

namespace engine {

// How the world is drawn: lighting, quality and screen effects.
class View {
 public:
  // The present lighting, which can also be changed directly. The sun maps (shadows and the ground lightmap) are only
  // redrawn at once if its name changes.
  static Environment environment;
  static void SetEnvironment(std::string_view name);  // content/environments/NAME.json

  static std::string IndoorDefine();  // the shader define for indoor scenes; empty outdoors

  static int Quality();               // 0 (lowest) to 2
  static void SetQuality(int level);  // also sets detailDistance and shadowDistance; 0 turns the glow off
  static Event<int> qualityChanged;

  static inline int targetFrameRate = 60;
  // Resolution of the world as a fraction of the window's; adapts to the frame time. Doesn't affect the UI.
  static inline float renderScale = 1;
  // Keeps renderScale at or below a limit. Each caller has its own limit: the lowest one applies, and 1 removes it.
  static void LimitRenderScale(std::string_view caller, float limit);
  static float MaxRenderScale();
  static float detailDistance;  // factor on the distances at which meshes change their level of detail or disappear
  static float shadowDistance;  // metres up to which static objects cast sharp shadows

  // Whether the world is on the screen, or would be without the UI over it. Behind an opaque UI this is false unless
  // something calls AwaitWorld() every frame, since the world is only prepared then. Always true in headless mode.
  static bool IsWorldReady();
  static bool AwaitWorld();              // returns IsWorldReady(), and has the world prepared behind an opaque UI
  static bool IsWorldAwaited();          // whether AwaitWorld() was called in this frame or the last one
  static inline bool preparing = false;  // set by the renderer while the world isn't ready to be shown

  // If false, static shadows are only redrawn for a new place, instead of following the camera.
  static inline bool shadows = true;

  static inline bool glowing = true;  // glow around bright things, if the quality and the environment have it

  static inline float crowdExcitement = 0;  // how fast the crowds jump, from 0 to 1

  static inline float roadBlur = 0;  // how far the road below a fast car blurs into streaks, from 0 to 1

  // Thin obstacles (Material::slight) aren't drawn in this circle: x, z and radius in metres; 0 = none
  static inline vec3 hiddenCircle{0};

  // Screen effects. The alpha of a colour is its strength.
  static inline Colour fade{0, 0, 0, 0}, vignette{0, 0, 0, 0};
  static inline float lensBend = 0;   // strength of the lens distortion; 0 = none
  static inline float lensScale = 1;  // zoom that is applied together with lensBend

  struct Counters {
    int calls = 0, triangles = 0, renderers = 0;
    float milliseconds = 0;
  };
  static Counters last;  // of the last frame
};

}  // namespace engine
