#include "game/vehicles/ai/race/AITelemetry.h"

REGISTER(AITelemetry)
AITelemetry* AITelemetry::Instance() {
  NotBuilt("AITelemetry::Instance");
  return {};
}
void AITelemetry::StartRace() { NotBuilt("AITelemetry::StartRace"); }
void AITelemetry::EndRace() { NotBuilt("AITelemetry::EndRace"); }
void AITelemetry::RegisterAI(const std::string&) { NotBuilt("AITelemetry::RegisterAI"); }
