#include "engine/draw/inside/RenderScale.h"

#include "engine/draw/View.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

constexpr float steps[] = {1, 0.9f, 0.8f, 0.7f};
constexpr int framesPerCheck = 30, lastStep = std::size(steps) - 1;
constexpr int soon = 20;  // checks; if it is lowered again this soon, raising it was a mistake
constexpr int maxChecksNeeded = 2048;

double began = 0;
const AtFrame begin(FramePhase::Begin, [] { began = Time::RealNow(); }, -1000);
const AtFrame end(FramePhase::End, [] {
  static RenderScale scale;
  if (App::headless || App::deterministic) return;
  const float work = float(Time::RealNow() - began) * 1000;
  View::renderScale =
      scale.Follow({Time::unscaledDelta * 1000, work, View::last.milliseconds}, 1000 / float(View::targetFrameRate));
});

}  // namespace

float RenderScale::Follow(const Frame& frame, float targetMilliseconds) {
  if (frame.whole > 250 || frame.world <= 0) return steps[step];  // loading, or covered by the UI
  const float ratioToHigherScale = step ? steps[step - 1] / steps[step] : 1;
  // The GPU works in the background, so the time between frames counts, too. 50 Hz screens are tolerated.
  slowFrames += frame.work > targetMilliseconds || frame.whole > targetMilliseconds * 1.25f;
  tightFrames += frame.work + frame.world * (ratioToHigherScale * ratioToHigherScale - 1) > targetMilliseconds * 0.92f;
  ++frames;
  if (frames < framesPerCheck) return steps[step];

  const bool tooSlow = slowFrames > framesPerCheck / 2, hasRoom = tightFrames <= framesPerCheck / 10;
  frames = slowFrames = tightFrames = 0;
  ++sinceRaised;
  goodChecks = hasRoom && !tooSlow ? goodChecks + 1 : 0;
  if (tooSlow && step < lastStep) {
    ++step;
    checksNeeded = sinceRaised < soon ? std::min(checksNeeded * 4, maxChecksNeeded) : minChecksNeeded;
  } else if (step && goodChecks >= checksNeeded) {
    --step;
    goodChecks = sinceRaised = 0;
  }
  return steps[step];
}

}  // namespace engine
