#pragma once
#include <deque>

#include "game/shared/core/Singleton.h"
#include "game/shared/liveevents/difficulty/EloRankings.h"

namespace engine {
class Text;
}

namespace StandardModules::DynamicDifficulty::Generic {

// Tracks which bracket (EloDivision) the player's rating is in, and queues each change for the display to show.
class EloBracketController : public StrictSingleton<EloBracketController> {
 public:
  static inline Event<const EloDivision&> OnBracketChange;
  static inline Event<const EloDivision&, int, int> OnBracketProgressChange;  // bracket, rating before and after

  static const EloDivision* CurrentBracket() { return currentBracket; }  // null before the first rating
  static float CurrentElo() { return currentElo; }                       // −1 before the first rating
  // The next bracket above or below this one, by default the player's. If there is none, returns the player's bracket.
  static const EloDivision* GetNextElo(const EloDivision* division = nullptr);
  static const EloDivision* GetPreviousElo(const EloDivision* division = nullptr);
  static int PredictEloLoss();  // points that a lost game would cost

  // For the display
  struct Movement {
    const EloDivision* division;
    float from, to;  // ratings
  };
  static inline std::deque<Movement> UnprocessedEloChanges;
  static inline std::pair<const EloDivision*, int> LastVisualState;  // bracket and rating that were last shown
  static void UpdateLastVisualState(const EloDivision* division, int elo) { LastVisualState = {division, elo}; }

  void OnEloUpdate(float newElo);
  void OnCreate() override;
  MEMBERS(EloBracketController, Component)

 private:
  void Begin();
  static inline const EloDivision* currentBracket = nullptr;
  static inline float currentElo = -1;
};

// Warns players who are about to give up a game how many points that will cost.
class EloWarningPopup : public Component {
 public:
  Ref<Text> eloWarningText;

  void Open(Action<> onContinue);
  void OnContinueClick();
  MEMBERS(EloWarningPopup, Component, eloWarningText, OnContinueClick)

 private:
  Action<> onContinue;
};

}  // namespace StandardModules::DynamicDifficulty::Generic
