#include "game/driving/progression/quests/QuestCompleteNotification.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/screens/Attention.h"
#include "game/driving/screens/CanvasManager.h"

REGISTER(QuestCompleteNotification)

namespace {

constexpr vec2 belowClock(0, -248), overTopBar(0, -8);  // offset from the centre of the upper edge, in canvas units

}  // namespace

void QuestCompleteNotification::OnStart() {
  if (QuestsSystemBase* quests = QuestsSystemBase::IfAvailable())
    quests->OnQuestProgressFinished.Add(this, &QuestCompleteNotification::OnQuestFinished);
}

void QuestCompleteNotification::OnQuestFinished(int questId) {
  if (!GameplayManager::IsTutorialShown()) return;
  // Also check for a reward: after midnight, the new day may have the same quest, but without any progress.
  QuestsSystemBase& system = *QuestsSystemBase::Instance();
  for (const Quests* quests : {&system.GetCurrentDailyQuests(), &system.GetCurrentBonusQuests()})
    for (const auto& quest : *quests)
      if (quest->QuestID == questId && system.HasClaimableReward(questId)) Run(ShowBanner(quest));
}

Routine QuestCompleteNotification::ShowBanner(std::shared_ptr<const QuestDataBase> quest) {
  SceneObject& banner = *rootNotificationObject;
  bool interrupted = false;
  do {
    co_await Until([&] { return !banner.ActiveSelf() && Attention::IsFree(); });
    if (!QuestsSystemBase::Instance()->HasClaimableReward(quest->QuestID)) co_return;  // claimed in the meantime
    const bool driving = CanvasManager::Instance()->currentUIState == UIState::GAMEPLAY;
    SetText(questTitle, quest->TranslatedTitle());
    if (questIcon) questIcon->icon = quest->Icon;
    Rect::Of(&banner)->SetAt(driving ? belowClock : overTopBar);
    banner.SetActive(true);
    const double shownAt = Time::now;
    co_await Until(
        [&] { return !banner.ActiveSelf() || Attention::IsCountdownVisible() || Attention::IsWindowOpen(); });
    // If a countdown interrupted the banner, or a popup opened right after it appeared, it is shown again later.
    constexpr float tooShort = 0.3f;  // seconds
    interrupted = banner.ActiveSelf() && (Attention::IsCountdownVisible() || Time::now - shownAt < tooShort);
    banner.SetActive(false);
  } while (interrupted);
}
