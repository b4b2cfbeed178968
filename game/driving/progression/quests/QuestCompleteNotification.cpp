#include "game/driving/progression/quests/QuestCompleteNotification.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/screens/Attention.h"
#include "game/driving/screens/CanvasManager.h"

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
      if (quest->QuestID == questId && system.RewardWaits(questId)) Run(Tell(quest));
}

Routine QuestCompleteNotification::Tell(std::shared_ptr<const QuestDataBase> quest) {
  SceneObject& banner = *rootNotificationObject;
  for (bool again = true; again;) {
    co_await Until([&] { return !banner.ActiveSelf() && Attention::Free(); });
    if (!QuestsSystemBase::Instance()->RewardWaits(quest->QuestID)) co_return;  // claimed meanwhile
    const bool driving = CanvasManager::Instance()->currentUIState == UIState::GAMEPLAY;
    Write(questTitle, quest->TranslatedTitle());
    if (questIcon) questIcon->icon = quest->Icon;
    Rect::Of(&banner)->SetAt(driving ? belowClock : overBar);
    banner.SetActive(true);
    const double since = Time::now;
    co_await Until([&] { return !banner.ActiveSelf() || Attention::OnCountdown() || Attention::OnWindow(); });
    // It began as he left the map for a race, or in the frame before a window opened: shown again when there is room.
    constexpr float glimpse = 0.3f;  // seconds
    again = banner.ActiveSelf() && (Attention::OnCountdown() || Time::now - since < glimpse);
    banner.SetActive(false);
  }
}
