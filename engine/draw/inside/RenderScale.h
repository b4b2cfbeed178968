#pragma once

namespace engine {

// Chooses how finely the world is drawn, from how long frames take. It gets coarser soon when most are too slow, and
// finer again only after a while in which the finer picture would have been in time. Each time that proves wrong, the
// next try comes later.
class RenderScale {
 public:
  struct Frame {  // milliseconds
    float whole;  // since the one before
    float work;   // without waiting for the screen
    float world;  // of the work: drawing the world
  };
  float Follow(const Frame& frame, float wanted);  // tells the scale for the next frame

 private:
  int step = 0, frames = 0, slow = 0, tight = 0;
  int calm = 0, patience = 8, sinceFiner = 1000;  // in looks at 30 frames, half a second each
};

}  // namespace engine
