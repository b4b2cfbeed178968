#pragma once
#include "game/vehicles/ai/AIDifficultyConfig.h"

// Whoever has lost a boss race several times gets an easier one.
struct PitySystem {
  struct PityConfig {
    bool enabled = false;
    int failThreshold = 3;
    float difficultyReduction = 0.35f;
  };
  static PityConfig GetConfigFromMission(const MissionData& mission);
  static bool IsPityActive(const MissionData& mission);
  static int GetCurrentFailCount(const MissionData& mission);
  static bool ApplyPityReduction(const MissionData& mission, AIDifficultyConfig& config);
  static void OnBossRaceFailed(const MissionData& mission);
  static void OnBossRaceWon(const MissionData& mission);
};
