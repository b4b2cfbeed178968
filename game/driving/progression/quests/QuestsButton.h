#pragma once
#include "engine/interface/Button.h"
#include "game/shared/core/EventManager.h"

class QuestRewardsReminderPopup;
class QuestsScreen;

// The garage's button to the quests. Its red dot says that a reward waits, or that there are new quests; a player who
// comes back after a day with rewards waiting is reminded of them by a popup.
class QuestsButton : public Component, public Tandrel::IEventNotifiable {
 public:
  Ref<Button> button;
  Ref<SceneObject> alertDot;
  Ref<QuestsScreen> questsScreen;
  Ref<QuestRewardsReminderPopup> questRewardsReminderPopup;

  void SetInteractable(bool interactable);
  void OnStart() override;
  void OnEventHappend(Tandrel::EventType eventType) override;
  MEMBERS(QuestsButton, Component, button, alertDot, questsScreen, questRewardsReminderPopup)

 private:
  void ShowDot();
  void TryHideDot();
  void OnQuestDataReady();
  void OnMissionComplete();
  bool ReminderIsDue() const;
  void RemindAtStart();
  void RemindWhenFree();
  void Remind();
};
