#pragma once
#include "game/shared/ui/QvDialogMono.h"

class QuestsRacePassScreen;

// Tells a player who returns to the garage that there are quest rewards to claim.
class QuestRewardsReminderPopup : public QvDialogMono {
 public:
  Ref<QuestsRacePassScreen> questsRacePassScreen;
  void ShowPopup();
  void ClosePopup();
  void OnViewRewardsButtonClick();
  void OnAndroidBackButtonPressed() override { ClosePopup(); }
  MEMBERS(QuestRewardsReminderPopup, QvDialogMono, questsRacePassScreen, ClosePopup, OnViewRewardsButtonClick)
};
