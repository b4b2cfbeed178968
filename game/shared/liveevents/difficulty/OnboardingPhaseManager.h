#pragma once
#include "game/shared/liveevents/difficulty/EloConfig.h"

namespace StandardModules::DynamicDifficulty::Generic {

// Chooses the phase of each game. New players go through a short list; after that, phases are drawn at random, but
// players who win nearly always get a very hard one, and players who mostly lose a very easy one.
class OnboardingPhaseManager {
 public:
  static void LoadConfig();

  // Call this before each deal, with the result of the previous game. Null once the player has finished the list. Later
  // calls may return a phase again: check OnboardingDone(), too.
  static const OnBoardingGameMode* ProgressOnboardingPhase(bool lastGameWon, bool isLastGameDailyChallenge);
  // For players who have finished the list. Null if no phases are configured.
  static const MainGameMode* GetNextMainGameDeck(GamePhase lastGamePhase, bool lastGameWon, float winRate);
  static const MainGameMode* BucketOf(GamePhase phase);  // the phase's first entry in EloConfigData::main, or null
  static std::string OnboardingEvent();                  // "WARMUP_3": phase and number of the game

  static bool OnboardingDone();

 private:
  static void EnsureConfig();
  static inline bool configLoaded = false;
};

}  // namespace StandardModules::DynamicDifficulty::Generic
