#pragma once
#include "engine/motion/Animator.h"
#include "game/driving/player/UIState.h"
#include "game/driving/progression/quests/QuestListItem.h"
#include "game/shared/ui/QvDialogMono.h"

class RacePassScreen;

// Shows the quests of the day. Those with a reward to claim come first, and those that are done come last.
class QuestsScreen : public QvDialogMono {
 public:
  // Set by content
  Ref<Animator> animator;
  Ref<Text> questResetTimer;
  std::vector<Ref<QuestListItem>> _dailyQuestsListItems, _bonusQuestsListItems;  // as many as there are quests
  Ref<RacePassScreen> racePassScreen;
  Ref<Transform> racePassXP_Particle_EndLocation;  // where the points fly to

  UIState previousState = UIState::GARAGE;  // restored when the screen closes
  Event<> OnQuestsScreenOpened, OnQuestsScreenClosed;

  void OpenQuestsMenu() { OpenQuestsMenuFrom(UIState::GARAGE); }
  void OpenQuestsMenuFrom(UIState oldState);
  void CloseQuestsMenu();
  void RacePassScreenButtonOnClick();

  void OnAndroidBackButtonPressed() override;
  MEMBERS(QuestsScreen, QvDialogMono, animator, questResetTimer, _dailyQuestsListItems, _bonusQuestsListItems,
          racePassScreen, racePassXP_Particle_EndLocation, OpenQuestsMenu, CloseQuestsMenu, RacePassScreenButtonOnClick)

 private:
  void ShowQuests();
  void FillRows(const std::vector<Ref<QuestListItem>>& rows, bool daily);
  struct Entry;
  void FillRow(QuestListItem& row, const Entry& entry, bool daily);
  TimeSpan TimeLeft() const;  // for the quests that are shown
  void ShowTimer();
  Routine UpdateTimer();

  std::map<int, int> ranks;  // by quest id; kept while the screen is open, so that rows don't move
  DateTime newQuestsTime;
  RoutineHandle _updateTimerCoroutine;
};
