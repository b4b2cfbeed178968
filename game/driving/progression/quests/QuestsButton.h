#pragma once
#include "engine/interface/Button.h"
#include "game/shared/core/EventManager.h"

class QuestRewardsReminderPopup;
class QuestsScreen;

// Opens the quests from the garage. Has a badge if a reward can be claimed, or if there are new quests. At most once a
// day, a popup also reminds the player of unclaimed rewards.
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
  void ShowDotIfNeeded();
  void TryHideDot();
  void OnQuestDataReady();
  void OnMissionComplete();
  bool ReminderIsDue() const;
  void QueueReminderAtStart();
  void QueueReminder();
  void ShowReminder();
};
