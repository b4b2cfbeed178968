#include "engine/base/Format.h"
#include "engine/motion/Tween.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/menus/quests/QuestManager.h"
#include "game/cards/menus/quests/QuestsWindow.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/ShopAd.h"
#include "game/cards/store/popups/CollectRewardsParticles.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/text/Say.h"

REGISTER(QuestDisplayPrefab)

namespace {

// Rows are wide and low, so all rewards go in one line, with their signs close to the amounts.
std::string InOneLine(std::string rewards) {
  for (size_t at = rewards.find("  <"); at != std::string::npos; at = rewards.find("  <")) rewards.erase(at, 1);
  for (size_t at = rewards.find('\n'); at != std::string::npos; at = rewards.find('\n')) rewards.replace(at, 1, "  ");
  return rewards;
}

}  // namespace

void QuestDisplayPrefab::SetQuestDisplay(const ActiveQuest& activeQuest, bool isRefresh) {
  quest = activeQuest;
  SetText(questDescription, quest.GetDescription());
  SetText(questRewards, InOneLine(quest.GetRewardString()));
  SetIcon();
  SetProgressDisplay();
  quest.CheckLockState();  // updates the time that Locked() reads
  ShowPart(lockContainer, Locked());
  ShowPart(placeholderContainer, quest.isPlaceholder);
  ShowPart(bonusObject, quest.CountedByBonus().has_value());
  if (isRefresh) {  // unfold the row
    Tween::Of(this).Append(0.2f, Ease::OutCubic, [this](float t) { transform->SetScale({1, t, 1}); }).Unscaled();
  }
}

void QuestDisplayPrefab::SetIcon() {
  if (!questIcon) return;
  const auto found = std::ranges::find_if(
      questIcons, [this](const QuestIcon& icon) { return Contains(icon.questTypes, quest.questType); });
  questIcon->icon = found == questIcons.end() || found->icon.empty() ? defaultQuestIcon : found->icon;
  questIcon->colour = found == questIcons.end() ? Tint() : found->colour;
}

void QuestDisplayPrefab::SetProgressDisplay() {
  const bool needsAd = quest.questType == QuestType::WatchAd && !quest.complete;
  const bool toCollect = CanBeCollected();
  if (questProgressBar) {
    questProgressBar->amount =
        quest.complete || quest.questTarget < 1 ? 1.f : Clamp01(float(quest.questProgress) / float(quest.questTarget));
    questProgressBar->colour = quest.complete ? barDone : barUnderWay;
  }
  SetText(questProgress, quest.complete ? SayTagged("txtQuestComplete", "COMPLETE")
                                        : Format("{0:N0} / {1:N0}", quest.questProgress, quest.questTarget));
  if (redeemQuestButton) {
    std::string look = "off", label = SayTagged("txtCollect", "Collect");
    if (needsAd) {
      look = "normal";
      label = SayTagged("txtQuestWatch", "Watch");
    }
    if (toCollect) look = "next";
    if (quest.redeemed) label = SayTagged("txtQuestClear", "Clear");
    redeemQuestButton->look = look;
    redeemQuestButton->label = UpperCase(label);
    redeemQuestButton->SetEnabled(!quest.redeemed);
  }
  ShowPart(readyObject, toCollect);
  for (const auto& part : questCompleteObjects) ShowPart(part, quest.redeemed);
  if (shown) shown->alpha = quest.redeemed ? 0.5f : 1;
  ShowPart(adRefreshButton, quest.questCategory == QuestCategory::Daily && !quest.complete && !quest.redeemed);
}

void QuestDisplayPrefab::FillBar() {
  if (!questProgressBar) return;
  const float full = questProgressBar->amount;
  Tween::Of(questProgressBar.Get())
      .Append(0.4f, Ease::OutCubic, [bar = questProgressBar.Get(), full](float t) { bar->amount = t * full; })
      .Unscaled();
}

bool QuestDisplayPrefab::FitsDailyLimit() const {
  int hearts = 0;
  for (const QuestReward& reward : quest.questRewards)
    if (reward.rewardType == QuestRewardType::Hearts) hearts += reward.rewardQuantity;
  return UserData::Instance && hearts <= UserData::Instance->HeartsLeftToday();
}

void QuestDisplayPrefab::Press() {
  if (quest.redeemed) return;
  if (quest.complete) {
    const Ref<QuestsWindow> window = object->GetInParents<QuestsWindow>();
    if (RequestQuestRedeem() && window) window->CollectOthers();
    return;
  }
  if (quest.questType == QuestType::WatchAd) return RequestQuestAd();
  ToastInMenuNow(SayTagged("QuestMoreToComplete", "{0} more to complete!", quest.questTarget - quest.questProgress));
}

bool QuestDisplayPrefab::RequestQuestRedeem() {
  const int id = quest.questID;
  const Ref<QuestDisplayPrefab> self = this;
  const bool redeemed = ConnectionCheck() && QuestManager::RedeemQuest(id);
  if (!redeemed) return false;
  // The redeemed quest contains the card that was drawn.
  const ActiveQuest collected = QuestManager::GetActiveQuest(id);
  QuestRewardsPopup(collected.questRewards.empty() ? quest.questRewards : collected.questRewards);
  if (!self) return true;
  if (collected.trackingID) SetQuestDisplay(collected);
  constexpr float larger = 0.03f;
  Tween::Of(this)
      .Append(0.25f, Ease::OutCubic, [this](float t) { transform->SetScale(vec3(1 + larger * (1 - t))); })
      .Unscaled();
  return true;
}

void QuestDisplayPrefab::QuestRewardsPopup(const std::vector<QuestReward>& rewards) const {
  StandardUIController* menu = StandardUIController::IfAvailable();
  for (const QuestReward& reward : rewards) {
    const bool isCard = IsOneOf(reward.rewardType, {QuestRewardType::Special, QuestRewardType::Cards});
    const PlayerInfoStatic* card = isCard && Inventory::FinishedLoading()
                                       ? Inventory::Instance()->GetPlayerInfoStatic(reward.rolledRewardIndex)
                                       : nullptr;
    if (card && menu)
      menu->ShowRewardPopup(card, reward.rewardQuantity, /*coins*/ 0, /*gems*/ 0, /*eventTickets*/ 0,
                            SayTagged("txtQuestRewards", "QUEST REWARDS"));
    if (reward.rewardType == QuestRewardType::Hearts && CollectRewardsParticles::Instance)
      CollectRewardsParticles::Instance->EnqueueBattlePassParticle();
  }
}

// Captures the quest's id and not this row, which may show another quest by the end of the ad.
void QuestDisplayPrefab::RequestQuestAd() {
  ShopAd::Show(
      [id = quest.questID] {
        for (ActiveQuest& watched : QuestManager::questTracker.activeQuests)
          if (watched.questID == id) watched.Progress(1);
        QuestManager::SaveQuests();
        QuestManager::QuestsUpdated.Raise();
      },
      "quest_watch");
}

void QuestDisplayPrefab::RequestQuestRefresh() {
  ShopAd::Show([id = quest.questID] { QuestManager::RefreshQuest(id, /*invoke*/ true); }, "quest_refresh");
}

void QuestDisplayPrefab::OnUpdate() {
  if (!quest.IsSeasonBased() || !lockContainer || !lockContainer->Active()) return;
  quest.lockedTime.UpdateTimeRemaining();
  SetText(lockTimeDisplay,
          quest.lockedTime.DisplayTimeRemaining(true, true, true, true, false, false));  // days, hours, minutes
  if (Locked()) return;
  ShowPart(lockContainer, false);
  if (auto* window = object->GetInParents<QuestsWindow>()) window->CheckLockStatus();
}
