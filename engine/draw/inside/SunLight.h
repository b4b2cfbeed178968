#pragma once
#include "engine/draw/inside/SunMap.h"

namespace engine {

// The light of what stands still: a coarse map holds the whole city, a fine one goes with the camera. Each has a spare
// one, in which the next is drawn bit by bit; a new place or another time of day takes most of a few frames.
class SunLight {
 public:
  bool Follow(vec3 eye, double until);  // false while a new place has no light yet; works up to that real time
  bool Lights(std::string_view environment, vec3 eye) const;  // whether its maps are right for that light and place
  const SunMap& Fine() const { return fine.Shown(); }
  const SunMap& Coarse() const { return coarse.Shown(); }

 private:
  struct Maps {
    SunMap both[2];
    int shown = 0;
    bool drawing = false;

    const SunMap& Shown() const { return both[shown]; }
    const SunMap& Coming() const { return both[1 - shown]; }
    void Begin(vec2 middle, float size, bool fine);
    void Continue(size_t triangles = 6000, int tiles = 3);
  };
  void BeginCoarse();
  void BeginFine(vec2 middle);
  void Count();
  bool Open(double until);
  bool FarOff(vec2 eye) const;

  Maps fine, coarse;
  std::string litFor;
  Bounds casters;
  size_t count = 0;
  bool opening = false, coarseIsOld = false, fineIsOld = false;
  bool elsewhere = false;  // the eye has leapt to where the fine map does not reach
  vec2 lastEye{0};
  int64_t lastFrame = 0;
};

}  // namespace engine
