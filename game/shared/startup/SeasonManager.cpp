#include "game/shared/startup/SeasonManager.h"

#include "game/shared/core/GameClock.h"
#include "game/shared/startup/bundles/AssetManager.h"

namespace StandardUI::Scripts::Utils {

void SeasonManager::GetSeasonData() {
  seasonList.emplace();
  const TextAsset text = AssetManager::Available() ? AssetManager::Instance()->LoadSeasonData() : TextAsset();
  if (!text) return;
  if (!text->empty()) Guard("[SeasonManager]", [&] { FromText(*text, "seasonData", *seasonList); });
  FindCurrentSeason();
}

void SeasonManager::FindCurrentSeason() {
  if (seasonList) currentSeasonIdx = GameClock::UtcNow().Month() - 1;
}

}  // namespace StandardUI::Scripts::Utils
