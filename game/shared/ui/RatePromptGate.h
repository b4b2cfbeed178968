#pragma once
#include "game/Game.h"

// Decides whether the game may ask for a rating: not too early, not too often, and never again once there is one.
class RatePromptGate {
 public:
  static int RatePopupCount();  // how often the store's own question was asked
  static void SetRatePopupCount(int count);
  static bool RateEnabled();
  static void SetRateEnabled(bool enabled);
  static int64_t NextRateTicks();  // no question before this time
  static void SetNextRateTicks(int64_t ticks);
  static bool IsFakeReviewPopupShownAndroid();  // the game's own panel has had a good rating
  static void SetFakeReviewPopupShownAndroid();

  static bool BaseCheck();
  static bool Check(int metricValue);  // the zone that the player has reached
  static void AskLater();
  static void RegisterUserRated();
  static void DisableRate() { SetRateEnabled(false); }
};
