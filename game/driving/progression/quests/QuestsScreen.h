#pragma once
#include "engine/motion/Animator.h"
#include "game/driving/player/UIState.h"
#include "game/driving/progression/quests/QuestListItem.h"
#include "game/shared/ui/QvDialogMono.h"

class RacePassScreen;

// The quests of the day, a row each: those whose reward waits come first, those that are done last.
class QuestsScreen : public QvDialogMono {
 public:
  // What content sets
  Ref<Animator> animator;
  Ref<Text> questResetTimer;
  std::vector<Ref<QuestListItem>> _dailyQuestsListItems, _bonusQuestsListItems;  // as many as there are quests
  Ref<RacePassScreen> racePassScreen;
  Ref<Transform> racePassXP_Particle_EndLocation;  // where the points fly

  UIState previousState = UIState::GARAGE;  // comes back when it closes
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
  TimeSpan TimeLeft() const;  // for the quests that are shown
  void ShowTimer();
  Routine UpdateTimer();

  std::map<int, int> ranks;  // by quest: the rows keep their places while it is open
  DateTime newQuests;        // when they come
  RoutineHandle _updateTimerCoroutine;
};
