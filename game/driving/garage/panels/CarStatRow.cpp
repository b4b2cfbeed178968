#include "game/driving/garage/panels/CarStatRow.h"

REGISTER(CarStatRow)

void CarStatRow::Show(float value, float full, const std::string& words) {
  Write(number, words);
  filled = Clamp01(value / full);
  if (bar && !Grows()) bar->amount = filled;
}

void CarStatRow::Preview(float value, float full, const std::string& words) {
  if (Grows()) return;
  Write(increment, words);
  if (next) next->amount = Clamp01(value / full);
}

void CarStatRow::Grow(float before, float full, const std::string& more) {
  constexpr float leap = 0.35f, seen = 0.7f, grows = 0.6f, stays = 1;  // seconds
  constexpr float larger = 1.6f;
  growing.Kill();
  const float from = Clamp01(before / full);
  Write(increment, more);
  if (next) next->amount = filled;
  if (bar) bar->amount = from;
  growing = Tween::Of(this);
  growing
      .Append(leap, Ease::OutCubic,
              [this](float t) {
                if (increment) increment->transform->SetScale(vec3(Lerp(larger, 1, t)));
              })
      .Wait(seen)
      .Append(grows, Ease::InOutCubic,
              [this, from](float t) {
                if (bar) bar->amount = Lerp(from, filled, t);
              })
      .Append(stays, Ease::Linear, [this](float) {  // he may look at another car by now
        if (bar) bar->amount = filled;
      });
}
