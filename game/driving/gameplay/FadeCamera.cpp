#include "game/driving/gameplay/FadeCamera.h"

REGISTER(FadeCamera)

FadeCamera::FadeCamera() : FadeCurve({{0, 1, {}, {}}, {0.6f, 0.7f, -1.8f, -1.2f}, {1, 0, {}, {}}}) {}

void FadeCamera::Reset() {
  _done = false;
  _time = 0;
}

void FadeCamera::OnLateUpdate() {
  if (!cover || (_done && !blackScreen)) return;
  _time += std::min(Time::unscaledDelta, Time::maxFrameTime);
  const float alpha = blackScreen ? 1 : FadeCurve.At(_time);
  cover->alpha = std::max(alpha, 0.f);
  _done = alpha <= 0;
}
