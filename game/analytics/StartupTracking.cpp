#include "game/analytics/StartupTracking.h"

REGISTER(StartupTracking)

void StartupTracking::BeginStartup() { NotBuilt("StartupTracking"); }
void StartupTracking::FirebaseStart() { NotBuilt("StartupTracking"); }
void StartupTracking::FirebaseComplete(bool) { NotBuilt("StartupTracking"); }
void StartupTracking::AttributionPartnerStart() { NotBuilt("StartupTracking"); }
void StartupTracking::AttributionPartnerStartupComplete() { NotBuilt("StartupTracking"); }
void StartupTracking::UMPConsentComplete(bool) { NotBuilt("StartupTracking"); }
void StartupTracking::EndStartup(bool) { NotBuilt("StartupTracking"); }
void StartupTracking::SendTooLongStartupEvent(std::span<const float>, float) { NotBuilt("StartupTracking"); }
