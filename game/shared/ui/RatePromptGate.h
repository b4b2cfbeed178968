#pragma once
#include "game/Game.h"

// Decides whether the game may ask for a rating: not too early, not too often, and never again once RegisterUserRated()
// or DisableRate() was called.
class RatePromptGate {
 public:
  static int RatePopupCount();  // how often the store's own dialog or the card game's popup was requested
  static void SetRatePopupCount(int count);
  static bool RateEnabled();
  static void SetRateEnabled(bool enabled);
  static int64_t NextRateTicks();  // don't ask before this time
  static void SetNextRateTicks(int64_t ticks);
  static bool IsFakeReviewPopupShownAndroid();  // the player has given a good rating in the game's own panel
  static void SetFakeReviewPopupShownAndroid();

  // Whether the game may ask now, no matter which zone the player has reached
  static bool BaseCheck();
  static bool Check(int metricValue);  // `metricValue`: the zone that the player has reached
  static void AskLater();
  static void RegisterUserRated();
  static void DisableRate() { SetRateEnabled(false); }
};
