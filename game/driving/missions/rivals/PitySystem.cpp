#include "game/driving/missions/rivals/PitySystem.h"

#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"

namespace {

bool IsBossRace(const MissionData& mission) {
  return IsBoss(mission.markerType) && (mission.mType == MissionType::Race || mission.mType == MissionType::Boss);
}

}  // namespace

PitySystem::PityConfig PitySystem::GetConfigFromMission(const MissionData& mission) {
  const PityConfig defaults;
  PityConfig config;
  config.enabled = mission.Condition(ConditionType::PityEnabled) > 0.5f;
  config.failThreshold =
      std::max(1, int(mission.Condition(ConditionType::PityFailThreshold, float(defaults.failThreshold))));
  config.difficultyReduction =
      Clamp01(mission.Condition(ConditionType::PityDifficultyReduction, defaults.difficultyReduction));
  return config;
}

bool PitySystem::IsPityActive(const MissionData& mission) {
  const PityConfig config = GetConfigFromMission(mission);
  return IsBossRace(mission) && config.enabled && GetCurrentFailCount(mission) >= config.failThreshold;
}

int PitySystem::GetCurrentFailCount(const MissionData& mission) {
  const PlayerData* record = PlayerInfo::DataIfLoaded();
  if (!record) return 0;
  return record->gameProgress->GetConsecutiveFailCount(mission.zoneId, mission.markerType, mission.MissionNumber);
}

bool PitySystem::ApplyPityReduction(const MissionData& mission, AIDifficultyConfig& config) {
  if (!IsPityActive(mission)) return false;
  const PityConfig pity = GetConfigFromMission(mission);
  const float reduction = pity.difficultyReduction;
  // Nitro, slipstream and catch-up torque stay as they are.
  for (float* value : {&config.speedMultiplier, &config.accelerationMultiplier, &config.catchUpLightIntensity,
                       &config.catchUpModerateIntensity, &config.catchUpAggressiveIntensity, &config.catchUpBoost})
    *value *= 1 - reduction;
  config.leadSlowdown = std::max(config.leadSlowdown - 0.2f * reduction, 0.5f);
  config.raceStartHandicap = std::max(config.raceStartHandicap - 0.2f * reduction, 0.3f);
  Log("[PitySystem] Applied {}% difficulty reduction (fails: {}/{})", reduction * 100, GetCurrentFailCount(mission),
      pity.failThreshold);
  return true;
}

void PitySystem::OnBossRaceFailed(const MissionData& mission) {
  PlayerData* record = PlayerInfo::DataIfLoaded();
  if (!record || !IsBossRace(mission)) return;
  record->gameProgress.Change([&](GameProgressData& progress) {
    progress.IncrementFailCount(mission.zoneId, mission.markerType, mission.MissionNumber);
  });
  const PityConfig pity = GetConfigFromMission(mission);
  if (!pity.enabled) return;
  const int fails = GetCurrentFailCount(mission);
  Log("[PitySystem] Boss race failed. Consecutive fails: {}/{}", fails, pity.failThreshold);
  if (fails >= pity.failThreshold)
    Log("[PitySystem] Pity threshold reached! AI difficulty will be reduced by {}% on next attempt.",
        pity.difficultyReduction * 100);
}

void PitySystem::OnBossRaceWon(const MissionData& mission) {
  PlayerData* record = PlayerInfo::DataIfLoaded();
  if (!record || !IsBoss(mission.markerType)) return;
  record->gameProgress.Change([&](GameProgressData& progress) {
    progress.ResetFailCount(mission.zoneId, mission.markerType, mission.MissionNumber);
  });
  Log("[PitySystem] Boss race won - fail counter reset");
}
