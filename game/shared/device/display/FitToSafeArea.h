#pragma once
#include "engine/interface/Rect.h"
#include "engine/platform/Screen.h"
#include "game/Game.h"

// Fits a panel to the safe area of the screen when FixIPhoneX() is called. Not used so far: `SafeArea` does it
// automatically.
class FitToSafeArea : public Component {
 public:
  static constexpr bool isUI = true;
  void FixIPhoneX();
  void ApplySafeArea(ScreenArea area);
  void ApplyIPhoneXFix() { gamePanel = Rect::Of(object); }  // required by FixIPhoneX()
  void OnStart() override { ApplyIPhoneXFix(); }
  MEMBERS(FitToSafeArea, Component, FixIPhoneX)

 private:
  Ref<Rect> gamePanel;
  ScreenArea LastSafeArea;
};
