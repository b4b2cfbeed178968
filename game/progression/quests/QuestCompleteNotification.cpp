#include "game/progression/quests/QuestCompleteNotification.h"

#include "game/gameplay/GameplayManager.h"

REGISTER(QuestCompleteNotification)

void QuestCompleteNotification::OnStart() {
  if (QuestsSystemBase* quests = QuestsSystemBase::IfAvailable())
    quests->OnQuestProgressFinished.Add(this, &QuestCompleteNotification::OnQuestFinished);
}

void QuestCompleteNotification::OnQuestFinished(int questId) {
  if (!GameplayManager::IsTutorialShown()) return;
  for (const auto& quest : QuestsSystemBase::Instance()->GetCurrentDailyQuests())
    if (quest->QuestID == questId) return questsToNotifyQueue.push(quest);
}

void QuestCompleteNotification::OnUpdate() {
  if (questsToNotifyQueue.empty() || !rootNotificationObject || rootNotificationObject->ActiveSelf()) return;
  const QuestDataBase& quest = *questsToNotifyQueue.front();
  if (questTitle) questTitle->SetWords(quest.TranslatedTitle());
  if (questIcon) questIcon->icon = quest.Icon;
  rootNotificationObject->SetActive(true);
  questsToNotifyQueue.pop();
}
