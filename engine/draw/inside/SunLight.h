#pragma once
#include "engine/draw/inside/SunMap.h"

namespace engine {

// Sunlight and shadows of static objects. A coarse map covers the whole city, and a fine one follows the camera. Each
// has a second buffer, in which the next map is drawn a little every frame. In a new place, or at another time of day,
// the maps are drawn at once, which takes up most of a few frames.
class SunLight {
 public:
  bool Follow(vec3 eye, double until);  // works until that real time; false while a new place isn't lit yet
  // Whether the maps are valid for this environment and position.
  bool Lights(std::string_view environment, vec3 eye) const;
  const SunMap& Fine() const { return fine.Shown(); }
  const SunMap& Coarse() const { return coarse.Shown(); }

 private:
  struct Maps {
    SunMap maps[2];
    int shown = 0;
    bool drawingNext = false;
    bool outdated = false;  // objects have come or gone since the last map was begun

    const SunMap& Shown() const { return maps[shown]; }
    const SunMap& Next() const { return maps[1 - shown]; }
    void Begin(vec2 middle, float size, bool fine);
    void Continue(size_t triangles = 6000, int tiles = 3);
  };
  void BeginCoarse();
  void BeginFine(vec2 middle);
  void CountCasters();
  bool Open(double until);  // draws the maps for a new place; returns true once that is done
  void Redraw(vec2 eye, vec2 velocity);
  bool IsOutsideFineMap(vec2 eye) const;

  Maps fine, coarse;
  std::string litEnvironment;
  Bounds casterBounds;
  size_t casterCount = 0;
  bool drawingNewPlace = false;
  bool jumpedAway = false;  // the camera has jumped to a place outside the fine map
  vec2 lastEye{0};
  int64_t lastFrame = 0;
};

}  // namespace engine
