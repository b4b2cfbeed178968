#pragma once
#include "game/driving/missions/MissionEnd.h"

class VKX_CarControllerV3;

// What happens between the line and the result, spread over frames so that the finish stays smooth.
struct UltraOptimizedRaceFinish {
  static void TriggerRaceFinish(VKX_CarControllerV3* car, int playerPosition);
  static bool IsProcessing();
  static float CalculateMissionTime();                 // seconds that the player took
  static void ShowOptimizedUI(const MissionEnd& end);  // the window that fits, see screens/results/MissionEndFlow.cpp
};
