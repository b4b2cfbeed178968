#pragma once

namespace engine {

// Adapts the resolution of the world to the frame time. Lowers it quickly if most frames are too slow, and raises it
// after a while in which the higher resolution would have been fast enough. Each failed attempt delays the next one.
class RenderScale {
 public:
  struct Frame {  // milliseconds
    float whole;  // since the previous frame
    float work;   // without waiting for the screen
    float world;  // the part of `work` that draws the world
  };
  float Follow(const Frame& frame, float targetMilliseconds);  // returns the scale for the next frame

 private:
  static constexpr int minChecksNeeded = 8;
  int step = 0;                        // index in `steps`; 0 = full resolution
  int frames = 0;                      // since the last check
  int slowFrames = 0;                  // how many of these were too slow
  int tightFrames = 0;                 // how many of these would be too slow at the next higher resolution
  int goodChecks = 0;                  // successive checks with time to spare
  int checksNeeded = minChecksNeeded;  // good checks that it takes to raise the resolution
  int sinceRaised = 1000;              // checks since the resolution was raised
};

}  // namespace engine
