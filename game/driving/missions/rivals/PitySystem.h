#pragma once
#include "game/driving/vehicles/ai/AIDifficultyConfig.h"

// A player who has lost the same boss race several times in a row gets an easier one, where the mission allows it.
struct PitySystem {
  struct PityConfig {
    bool enabled = false;
    int failThreshold = 3;              // losses in a row from which the race gets easier
    float difficultyReduction = 0.35f;  // fraction by which the rivals get weaker
  };
  static PityConfig GetConfigFromMission(const MissionData& mission);
  static bool IsPityActive(const MissionData& mission);
  static int GetCurrentFailCount(const MissionData& mission);
  // Returns false if nothing was changed.
  static bool ApplyPityReduction(const MissionData& mission, AIDifficultyConfig& config);
  static void OnBossRaceFailed(const MissionData& mission);
  static void OnBossRaceWon(const MissionData& mission);
};
