#include "game/cards/record/CardConstants.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/player/GameStatTracker.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/IAPItem.h"

namespace {

// A stored 0 may mean that there is no value yet, so the preference is used instead. To store a real 0, set both, as
// PlayerPrefsHandler does.
int ValueOrPreference(int value, const char* preference, int fallback = 0) {
  return value >= 1 ? value : QvPrefs::GetInt(preference, fallback);
}

// Uses the progress of the guide if there is any, otherwise what older versions stored.
int GuideStep(const TutorialProgress& progress, const char* guide, int stored) {
  return progress.HasData(guide) ? progress.GetTutorialCompletion(guide) : ValueOrPreference(stored, guide);
}
void SetGuideStep(TutorialProgress& progress, const char* guide, int& stored, int value) {
  stored = value;
  progress.UpdateTutorialCompletion(guide, value);
}

}  // namespace

// Purchases and offers

int UserData::GetPurchaseCount(const IAPItem* iapItem) const {
  return iapItem ? int(std::ranges::count(PurchasedIapItems(), iapItem->productID)) : 0;
}

int UserData::GetUniqueIdPurchaseCount(const std::string& uniqueIapId) const {
  return int(std::ranges::count(userDataInfo.purchasedUniqueIapIds, uniqueIapId));
}

void UserData::AddPurchasedItem(const IAPItem& iapItem) {
  userDataInfo.purchasedIapItems.push_back(iapItem.productID);
  if (iapItem.HasUniqueID()) userDataInfo.purchasedUniqueIapIds.push_back(iapItem.uniqueID);
  SaveUserData(true);
  GameStatTracker::IAPPurchased(iapItem.productID);
}

bool UserData::IapItemHasBeenOffered(const IAPItem& product) const {
  return Contains(product.InCollection() ? OfferedIapCollectionItems() : OfferedIapItems(), product.productID);
}

void UserData::AddOfferedIapItem(const IAPItem& product, bool checkForExisting) {
  if (product.productID.empty()) return;
  if (product.InCollection()) {
    std::vector<std::string>& offered = userDataInfo.offeredIapCollectionItems;
    if (int(offered.size()) + 1 >= product.validCollectionSaleCount) offered.clear();  // all were offered: start again
    offered.push_back(product.productID);
  } else {
    if (checkForExisting && IapItemHasBeenOffered(product)) return;
    userDataInfo.offeredIapItems.push_back(product.productID);
  }
  SaveUserData(true);
}

// Daily check-in

bool UserData::HasReceivedCheckInReward(int uniqueID) const {
  return Contains(userDataInfo.dailyCheckInProgress, uniqueID);
}

bool UserData::RequestDailyCheckInReward(const DailyCheckInRewardInfo& rewardInfo, int checkInDay) {
  if (HasReceivedCheckInReward(rewardInfo.uniqueID) || !ConnectionCheck() || !CanAddReward(rewardInfo)) return false;
  userDataInfo.dailyCheckInProgress.push_back(rewardInfo.uniqueID);
  AddReward(rewardInfo, checkInDay);
  Store(userDataInfo.lastDailyCheckInTicks, GameClock::UtcNowTicks());
  return true;
}

// Guides

int UserData::Tut1Complete() const {
  return GuideStep(userDataInfo.tutorialProgress, "tut1complete", userDataInfo.tut1Complete) > 0;
}
int UserData::Tut2Complete() const {
  return GuideStep(userDataInfo.tutorialProgress, "tut2complete", userDataInfo.tut2Complete) > 0;
}
int UserData::Tut3Complete() const {
  return GuideStep(userDataInfo.tutorialProgress, "tut3complete", userDataInfo.tut3Complete);
}
int UserData::CoopTutComplete() const {
  return GuideStep(userDataInfo.tutorialProgress, "coopTutComplete", userDataInfo.coopTutComplete) > 0;
}

void UserData::SetTut1Complete(int value) {
  SetGuideStep(userDataInfo.tutorialProgress, "tut1complete", userDataInfo.tut1Complete, value);
}
void UserData::SetTut2Complete(int value) {
  SetGuideStep(userDataInfo.tutorialProgress, "tut2complete", userDataInfo.tut2Complete, value);
}
void UserData::SetTut3Complete(int value) {
  SetGuideStep(userDataInfo.tutorialProgress, "tut3complete", userDataInfo.tut3Complete, value);
}
void UserData::SetCoopTutComplete(int value) {
  SetGuideStep(userDataInfo.tutorialProgress, "coopTutComplete", userDataInfo.coopTutComplete, value);
}

// Values that older versions kept in the preferences

int UserData::SkipQuestTutorial() const { return ValueOrPreference(userDataInfo.skipQuestTut, "skipTutQuestStep"); }
int UserData::SkipUpgradeTutorial() const {
  return ValueOrPreference(userDataInfo.skipUpgradeTut, "skipTutUpgradeStep");
}
int UserData::RedditGrantClaimed() const {
  return ValueOrPreference(userDataInfo.redditGrantClaimed, "RedditGrantClaimed");
}
int UserData::DiscordGrantClaimed() const {
  return ValueOrPreference(userDataInfo.discordGrantClaimed, "DiscordGrantClaimed");
}
int UserData::WhatsappGrantClaimed() const {
  return ValueOrPreference(userDataInfo.whatsappGrantClaimed, "WhatsappGrantClaimed");
}
int UserData::TiktokGrantClaimed() const {
  return ValueOrPreference(userDataInfo.tiktokGrantClaimed, "TiktokGrantClaimed");
}
int UserData::CoopModeCount() const {
  return ValueOrPreference(userDataInfo.coopModeCount, "CoopModeCount", MaxCoopMode());
}
int UserData::MaxCoopMode() const {
  return ValueOrPreference(userDataInfo.maxCoopMode, "MaxCoopMode", StandardUI::Utils::Constants::coopGames);
}
std::string UserData::LastCoopModeTicks() const {
  const std::string& ticks = userDataInfo.lastCoopModeTicks;
  return ticks.empty() ? QvPrefs::GetString("LastCoopModePlayedTicks", "0") : ticks;
}
int UserData::GoalTarget() const { return ValueOrPreference(userDataInfo.goalTarget, "goalTarget"); }
float UserData::VersionPlayed() const {
  return userDataInfo.versionPlayed > 0 ? userDataInfo.versionPlayed : QvPrefs::GetFloat("versionPlayed");
}
