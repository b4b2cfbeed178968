#pragma once
#include "game/shared/ui/QvDialogMono.h"

class QuestsRacePassScreen;

// Tells a player who comes back to the garage that rewards of his quests wait for him.
class QuestRewardsReminderPopup : public QvDialogMono {
 public:
  Ref<QuestsRacePassScreen> questsRacePassScreen;
  void ShowPopup();
  void ClosePopup();
  void OnViewRewardsButtonClick();
  void OnAndroidBackButtonPressed() override { ClosePopup(); }
  MEMBERS(QuestRewardsReminderPopup, QvDialogMono, questsRacePassScreen, ClosePopup, OnViewRewardsButtonClick)
};
