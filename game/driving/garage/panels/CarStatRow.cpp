#include "game/driving/garage/panels/CarStatRow.h"

REGISTER(CarStatRow)

void CarStatRow::Show(float value, float full, const std::string& words) {
  Write(number, words);
  if (bar) bar->amount = Clamp01(value / full);
}

void CarStatRow::Preview(float value, float full, const std::string& words) {
  Write(increment, words);
  if (next) next->amount = Clamp01(value / full);
}
