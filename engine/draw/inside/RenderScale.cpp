#include "engine/draw/inside/RenderScale.h"

#include "engine/draw/View.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

constexpr float steps[] = {1, 0.9f, 0.8f, 0.7f};
constexpr int look = 30, lastStep = std::size(steps) - 1;
constexpr int soon = 20, mostPatient = 2048;

double began = 0;
const AtFrame begin(FramePhase::Begin, [] { began = Time::RealNow(); }, -1000);
const AtFrame end(FramePhase::End, [] {
  static RenderScale scale;
  if (App::headless || App::steady) return;
  const float work = float(Time::RealNow() - began) * 1000;
  View::renderScale =
      scale.Follow({Time::unscaledDelta * 1000, work, View::last.milliseconds}, 1000 / float(View::targetFrameRate));
});

}  // namespace

float RenderScale::Follow(const Frame& frame, float wanted) {
  if (frame.whole > 250 || frame.world <= 0) return steps[step];  // something was loaded, or covers the world
  const float finer = step ? steps[step - 1] / steps[step] : 1;
  // A graphics card works while nobody waits for it, so the time between frames counts too; a screen of 50 Hz is fine.
  slow += frame.work > wanted || frame.whole > wanted * 1.25f;
  tight += frame.work + frame.world * (finer * finer - 1) > wanted * 0.92f;
  if (++frames < look) return steps[step];

  const bool tooSlow = slow > look / 2, room = tight <= look / 10;
  frames = slow = tight = 0;
  ++sinceFiner;
  calm = room && !tooSlow ? calm + 1 : 0;
  if (tooSlow && step < lastStep) {
    ++step;
    patience = sinceFiner < soon ? std::min(patience * 4, mostPatient) : 8;
  } else if (step && calm >= patience) {
    --step;
    calm = sinceFiner = 0;
  }
  return steps[step];
}

}  // namespace engine
