#include "game/vehicles/ai/race/SlipstreamController.h"

REGISTER(SlipstreamController)
bool SlipstreamController::IsSlipstreamVFXEnabled() {
  NotBuilt("SlipstreamController::IsSlipstreamVFXEnabled");
  return {};
}
void SlipstreamController::Initialize(VKX_CarControllerV3*) { NotBuilt("SlipstreamController::Initialize"); }
void SlipstreamController::SetTargets(const std::vector<Ref<VKX_CarControllerV3>>&) {
  NotBuilt("SlipstreamController::SetTargets");
}
float SlipstreamController::CurrentBonus() const {
  NotBuilt("SlipstreamController::CurrentBonus");
  return {};
}
float SlipstreamController::CurrentStrength() const {
  NotBuilt("SlipstreamController::CurrentStrength");
  return {};
}
bool SlipstreamController::IsInSlipstream() const {
  NotBuilt("SlipstreamController::IsInSlipstream");
  return {};
}
