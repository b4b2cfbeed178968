#pragma once
#include <span>

#include "game/core/Singleton.h"

// Measures the start of the game on a clock that counts only while it is in front, and reports it.
class StartupTracking : public Singleton<StartupTracking> {
 public:
  void BeginStartup();
  void FirebaseStart();
  void FirebaseComplete(bool success);
  void AttributionPartnerStart();
  void AttributionPartnerStartupComplete();
  void UMPConsentComplete(bool complete);
  void EndStartup(bool offlineMode);
  static void SendTooLongStartupEvent(std::span<const float> elapsedPerStage, float totalElapsed);
  MEMBERS(StartupTracking, Component)
};
