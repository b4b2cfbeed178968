#include "game/startup/LoadingScreen.h"

#include "game/startup/QvGameManager.h"

namespace StandardUI {

REGISTER(LoadingScreen)

void LoadingScreen::InitUI(const std::vector<std::string>& tips) {
  if (!tips.empty()) tip = tips[size_t(Random::Range(0, int(tips.size())))];
  if (QvGameManager::Available()) version = QvGameManager::Instance()->CurrentVersion;
}

void LoadingScreen::UpdateProgress(float newProgress, const std::string& textOverride) {
  progress = newProgress;
  text = textOverride.empty() ? "Loading..." : textOverride;
}

}  // namespace StandardUI
