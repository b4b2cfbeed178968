#include "game/vehicles/ai/race/PitySystem.h"

PitySystem::PityConfig PitySystem::GetConfigFromMission(const MissionData&) {
  NotBuilt("PitySystem::GetConfigFromMission");
  return {};
}
bool PitySystem::IsPityActive(const MissionData&) {
  NotBuilt("PitySystem::IsPityActive");
  return {};
}
int PitySystem::GetCurrentFailCount(const MissionData&) {
  NotBuilt("PitySystem::GetCurrentFailCount");
  return {};
}
bool PitySystem::ApplyPityReduction(const MissionData&, AIDifficultyConfig&) {
  NotBuilt("PitySystem::ApplyPityReduction");
  return {};
}
void PitySystem::OnBossRaceFailed(const MissionData&) { NotBuilt("PitySystem::OnBossRaceFailed"); }
void PitySystem::OnBossRaceWon(const MissionData&) { NotBuilt("PitySystem::OnBossRaceWon"); }
