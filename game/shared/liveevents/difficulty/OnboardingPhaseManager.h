#pragma once
#include "game/shared/liveevents/difficulty/EloConfig.h"

namespace StandardModules::DynamicDifficulty::Generic {

// Chooses the phase of each game: a new player goes through a short list, later phases are drawn at random. A player
// who has won nearly all of his last games gets a very hard one, one who has lost most of them a very easy one.
class OnboardingPhaseManager {
 public:
  static void LoadConfig();

  // Before each deal, with the result of the game before it. None: the player has finished the list. Later calls may
  // name a phase again, which counts no more: ask OnboardingDone(), too.
  static const OnBoardingGameMode* ProgressOnboardingPhase(bool lastGameWon, bool isLastGameDailyChallenge);
  static const MainGameMode* GetNextMainGameDeck(GamePhase lastGamePhase, bool lastGameWon, float winRate);
  static const MainGameMode* BucketOf(GamePhase phase);  // the first with this phase; may be none
  static std::string OnboardingEvent();                  // "WARMUP_3": phase and number of the game

  static bool OnboardingDone();

 private:
  static void EnsureConfig();
  static inline bool configLoaded = false;
};

}  // namespace StandardModules::DynamicDifficulty::Generic
