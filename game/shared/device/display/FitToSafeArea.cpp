#include "game/shared/device/display/FitToSafeArea.h"

REGISTER(FitToSafeArea)

void FitToSafeArea::FixIPhoneX() {
  if (const ScreenArea area = Screen::SafeArea(); area != LastSafeArea) ApplySafeArea(area);
}

void FitToSafeArea::ApplySafeArea(ScreenArea area) {
  LastSafeArea = area;
  const vec2 screen = Screen::Size();
  gamePanel->SetAnchorMin(area.at / screen);
  gamePanel->SetAnchorMax((area.at + area.size) / screen);
}
