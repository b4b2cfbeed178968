#pragma once
#include "game/core/Singleton.h"

// Notes how the rivals drove, for those who tune them.
class AITelemetry : public Component {
 public:
  static AITelemetry* Instance();  // none where nothing is noted
  void StartRace();
  void EndRace();
  void RegisterAI(const std::string& carName);
  MEMBERS(AITelemetry, Component)
};
