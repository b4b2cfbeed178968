/*
 * Shows one stat of a car as words and a bar, and beside it a preview with its own words and bar.
 */
#include "game/garage/panels/CarStatRow.h"

REGISTER(CarStatRow)

void CarStatRow::Show(float value, float full, const std::string& words) {
  if (number) number->SetWords(words);
  // The bar takes a share from 0 to 1: 150 of 200 fills 0.75, and 250 of 200 stays at 1.
  if (bar) bar->amount = Clamp01(value / full);
}

void CarStatRow::Preview(float value, float full, const std::string& words) {
  if (increment) increment->SetWords(words);
  if (next) next->amount = Clamp01(value / full);
}
