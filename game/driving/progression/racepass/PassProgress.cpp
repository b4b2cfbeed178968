#include "game/driving/progression/racepass/PassProgress.h"

#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/RacePassDataManager.h"

PassProgress PassProgress::Now() {
  const PlayerInfo& player = *PlayerInfo::Instance();
  const int completedLevels = player.GetNumRacePassLevelsCompleted();
  const int lastLevel = RacePassDataManager::Instance()->GetMaxTierOfRacePass();
  const bool isComplete = lastLevel > 0 && completedLevels >= lastLevel;
  const float fraction = isComplete ? 1 : player.GetProgressTowardNextRacePassLevel();
  constexpr float pointsPerLevel = PlayerInfo::RACE_PASS_EXPERIENCE_PER_LEVEL;
  return {isComplete ? lastLevel : completedLevels, fraction,
          fmt::format("{:.0f}/{:.0f}", fraction * pointsPerLevel, pointsPerLevel)};
}
