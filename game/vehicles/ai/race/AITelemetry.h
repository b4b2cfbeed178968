#pragma once
#include "game/core/Singleton.h"

class VKX_AICarController;

// Notes how the rivals drove, for those who tune them.
class AITelemetry : public Component {
 public:
  static AITelemetry* Instance();  // none where nothing is noted
  void StartRace();
  void EndRace();
  void RegisterAI(VKX_AICarController* driver);
  MEMBERS(AITelemetry, Component)
};
