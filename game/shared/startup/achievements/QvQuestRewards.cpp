#include "game/shared/startup/achievements/QvQuestRewards.h"

#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/achievements/AchievementManager.h"
#include "game/shared/startup/achievements/ToastController.h"

namespace StandardModules::QvQuestRewards {
namespace {

constexpr const char* starsKey = "QvQuestRewards_Stars";

void Announce(const Reward& reward) {
  Log("Unlocked reward {}", reward.ToString());
  if (const Ref<Toast::AchievementToastController>& toaster = QvGameManager::Instance()->achievementToaster)
    toaster->Send(Say("Unlocked a new {0} collection item!", reward.Category));
}

}  // namespace

bool Reward::IsAffordable() const { return QvGameManager::Instance()->qvQuestRewards->GetStars() >= Cost; }
void Reward::Activate() const { QvGameManager::Instance()->qvQuestRewards->Activate(*this); }
std::string Reward::ToString() const {
  return fmt::format("ID: {}, Category: {}, Cost: {}", ID, NameOf(Category), Cost);
}

int QvQuestRewards::GetStars() const { return QvPrefs::GetInt(starsKey); }

void QvQuestRewards::SetStars(int value) {
  const int before = GetStars();
  for (const Reward& reward : Rewards)
    if (reward.Cost > before && reward.Cost <= value) Announce(reward);
  QvPrefs::SetInt(starsKey, value);
}

void QvQuestRewards::Award(const Social_Platform_Plugin::QvAchievement& achievement) {
  const std::string grantedKey = "QvQuestRewards_Granted_" + achievement.ID();
  if (QvPrefs::GetBool(grantedKey)) return;
  SetStars(GetStars() + starsForAchievement);
  QvPrefs::SetBool(grantedKey, true);
  Log("Added {} stars for {}", starsForAchievement, achievement.CanonicalName);
}

void QvQuestRewards::Activate(const Reward& reward) {
  const Action<>* activator = Lookup(RewardActivators, reward.ID);
  if (!activator)
    return LogError("No activator for reward {}. Add one in the game's QvGameManager void start() override!",
                    reward.ToString());
  Log("Activating reward {}", reward.ToString());
  SetSelectedRewardID(reward.Category, reward.ID);
  (*activator)();
}

void QvQuestRewards::SetSelectedRewardID(RewardCategory category, int id) {
  QvPrefs::SetInt(fmt::format("QvQuestRewards_SelectedRewardID_{}", NameOf(category)), id);
}

}  // namespace StandardModules::QvQuestRewards
