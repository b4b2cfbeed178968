#pragma once
#include "game/driving/missions/MissionEnd.h"

class VKX_CarControllerV3;

// Handles everything between crossing the finish line and the results, spread over several frames to avoid a stutter.
struct UltraOptimizedRaceFinish {
  static void TriggerRaceFinish(VKX_CarControllerV3* car, int playerPosition);  // below 1: the player has no place
  static bool IsProcessing();
  static float CalculateMissionTime();  // seconds that the player needed
  // Shows the matching results screen; see screens/results/MissionEndFlow.cpp.
  static void ShowOptimizedUI(const MissionEnd& end);
};
