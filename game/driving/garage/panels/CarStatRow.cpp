#include "game/driving/garage/panels/CarStatRow.h"

REGISTER(CarStatRow)

void CarStatRow::Show(float value, float maxValue, const std::string& words) {
  SetText(number, words);
  filledFraction = Clamp01(value / maxValue);
  if (bar && !IsGrowing()) bar->amount = filledFraction;
}

void CarStatRow::Preview(float value, float maxValue, const std::string& words) {
  if (IsGrowing()) return;
  SetText(increment, words);
  if (next) next->amount = Clamp01(value / maxValue);
}

void CarStatRow::Grow(float previousValue, float maxValue, const std::string& more) {
  constexpr float popTime = 0.35f, holdTime = 0.7f, growTime = 0.6f, settleTime = 1;  // seconds
  constexpr float popScale = 1.6f;
  growing.Kill();
  const float from = Clamp01(previousValue / maxValue);
  SetText(increment, more);
  if (next) next->amount = filledFraction;
  if (bar) bar->amount = from;
  growing = Tween::Of(this);
  growing
      .Append(popTime, Ease::OutCubic,
              [this](float t) {
                if (increment) increment->transform->SetScale(vec3(Lerp(popScale, 1, t)));
              })
      .Wait(holdTime)
      .Append(growTime, Ease::InOutCubic,
              [this, from](float t) {
                if (bar) bar->amount = Lerp(from, filledFraction, t);
              })
      .Append(settleTime, Ease::Linear, [this](float) {  // Show() may change the value, but leaves the bar to this
        if (bar) bar->amount = filledFraction;
      });
}
