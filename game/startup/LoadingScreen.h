#pragma once
#include "game/Game.h"

namespace StandardUI {

// What the player sees while the game loads: a bar that moves, a tip and the version.
class LoadingScreen : public Component {
 public:
  void InitUI(const std::vector<std::string>& tips);
  virtual void UpdateProgress(float progress, const std::string& textOverride);
  float Progress() const { return progress; }
  const std::string& Text() const { return text; }
  const std::string& Tip() const { return tip; }
  MEMBERS(LoadingScreen, Component)

 private:
  float progress = 0;
  std::string text, tip, version;
};

}  // namespace StandardUI
