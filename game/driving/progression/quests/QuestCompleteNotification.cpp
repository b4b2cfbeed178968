#include "game/driving/progression/quests/QuestCompleteNotification.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/FadeOutText.h"
#include "game/shared/ui/AndroidBackButtonHandler.h"

REGISTER(QuestCompleteNotification)

namespace {

constexpr vec2 belowClock(0, -248), overBar(0, -8);  // canvas units from the middle of the upper edge

}  // namespace

void QuestCompleteNotification::OnStart() {
  if (QuestsSystemBase* quests = QuestsSystemBase::IfAvailable())
    quests->OnQuestProgressFinished.Add(this, &QuestCompleteNotification::OnQuestFinished);
}

void QuestCompleteNotification::OnQuestFinished(int questId) {
  if (!GameplayManager::IsTutorialShown()) return;
  // After midnight the next day may have the same quest, at its beginning.
  QuestsSystemBase& system = *QuestsSystemBase::Instance();
  for (const Quests* quests : {&system.GetCurrentDailyQuests(), &system.GetCurrentBonusQuests()})
    for (const auto& quest : *quests)
      if (quest->QuestID == questId && system.RewardWaits(questId)) questsToNotifyQueue.push(quest);
}

void QuestCompleteNotification::OnUpdate() {
  if (questsToNotifyQueue.empty() || !rootNotificationObject) return;
  const auto& countDown = CanvasManager::Instance()->countDownText;
  const bool counting = countDown && countDown->Speaks();
  const bool covers = AndroidBackButtonHandler::Instance()->HasActiveDialogs();  // the title of a window
  if (rootNotificationObject->ActiveSelf()) {
    if (!counting && !covers) return;
    rootNotificationObject->SetActive(false);
    // It began on the map, or in the frame before a result opened: shown again when there is room.
    constexpr float glimpse = 0.3f;  // seconds
    if (counting || Time::now - since < glimpse) telling = false;
  }
  if (std::exchange(telling, false)) return questsToNotifyQueue.pop();
  if ((waitsFor && waitsFor->Active()) || counting || covers || !GameplayManager::HasTimeToRead()) return;
  const QuestDataBase& quest = *questsToNotifyQueue.front();
  const bool claimed = !QuestsSystemBase::Instance()->RewardWaits(quest.QuestID);  // meanwhile
  if (claimed) return questsToNotifyQueue.pop();
  const bool driving = CanvasManager::Instance()->currentUIState == UIState::GAMEPLAY;
  Write(questTitle, quest.TranslatedTitle());
  if (questIcon) questIcon->icon = quest.Icon;
  Rect::Of(rootNotificationObject.Get())->SetAt(driving ? belowClock : overBar);
  rootNotificationObject->SetActive(true);
  telling = true;
  since = Time::now;
}
