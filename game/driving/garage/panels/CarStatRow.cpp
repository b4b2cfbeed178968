#include "game/driving/garage/panels/CarStatRow.h"

REGISTER(CarStatRow)

void CarStatRow::Show(float value, float full, const std::string& words) {
  SetText(number, words);
  filled = Clamp01(value / full);
  if (bar && !IsGrowing()) bar->amount = filled;
}

void CarStatRow::Preview(float value, float full, const std::string& words) {
  if (IsGrowing()) return;
  SetText(increment, words);
  if (next) next->amount = Clamp01(value / full);
}

void CarStatRow::Grow(float before, float full, const std::string& more) {
  constexpr float popTime = 0.35f, holdTime = 0.7f, growTime = 0.6f, settleTime = 1;  // seconds
  constexpr float popScale = 1.6f;
  growing.Kill();
  const float from = Clamp01(before / full);
  SetText(increment, more);
  if (next) next->amount = filled;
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
                if (bar) bar->amount = Lerp(from, filled, t);
              })
      .Append(settleTime, Ease::Linear, [this](float) {  // the player may have switched to another car
        if (bar) bar->amount = filled;
      });
}
