#pragma once
#include "game/missions/MissionData.h"

class VKX_CarControllerV3;

// What happens between the line and the result, spread over frames: the verdict, the cars, the reward, the popup, the
// reports.
struct UltraOptimizedRaceFinish {
  // What the result popup is told.
  struct UIData {
    SharedMission missionData;
    GameEndReason reason = GameEndReason::Success;
    float timeSpent = 0, speed = 0;  // seconds, mph
    int passengers = 0, playerPosition = 0;
  };

  static void TriggerRaceFinish(VKX_CarControllerV3* car, int playerPosition);
  static bool IsProcessing();
  static float CalculateMissionTime();  // seconds that the player took
  static void ShowOptimizedUI(const UIData& data);
};
