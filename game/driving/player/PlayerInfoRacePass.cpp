#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/player/missions/FreeRoamDataManager.h"

static_assert(PlayerData::fullTank == PlayerInfo::maxEnergy);
static_assert(PlayerData::firstLevelExperience == PlayerInfo::RACE_PASS_EXPERIENCE_PER_LEVEL,
              "A season begins at level 1.");

float PlayerInfo::GetProgressTowardNextRacePassLevel() const {
  return std::fmod(float(RacePassExperience()), RACE_PASS_EXPERIENCE_PER_LEVEL) / RACE_PASS_EXPERIENCE_PER_LEVEL;
}

bool PlayerInfo::OwnsRacePassItem(int itemId) const {
  if (!userData) return false;
  const auto& claimed = userData->claimedRacePassItems.Get();
  return Contains(claimed, itemId);
}

bool PlayerInfo::CanCaimRacePassItem(int itemId) const {
  if (OwnsRacePassItem(itemId) || !RacePassDataManager::IsAvailable()) return false;
  RacePassDataManager& season = *RacePassDataManager::Instance();
  const RacePassReward* item = season.GetRacePassData(itemId);
  if (!item || (item->RacePassItemTier == RacePassItemTier::RacePass && !season.IsRacePassPremium())) return false;
  return GetNumRacePassLevelsCompleted() >= item->UnlocksAt;
}

void PlayerInfo::ClaimRacePassItem(int itemId, std::vector<RacePassItemObtained>* obtainedItems) {
  _partRewards.clear();
  if (!userData || !CanCaimRacePassItem(itemId)) return;
  const RacePassReward item = *RacePassDataManager::Instance()->GetRacePassData(itemId);
  const bool premium = item.RacePassItemTier == RacePassItemTier::RacePass;
  userData->claimedRacePassItems.Add(itemId);
  RewardSource source;
  source.racePass = true;
  source.isRacePassVipReward = premium;
  source.racePassTierNumber = item.UnlocksAt;
  AddRewards(item.Rewards, source);
  // AddRewards() leaves out skins, and adds mods to _partRewards. Both lists have the same order as the rewards.
  const std::vector<std::string> skins = AddSkinRewards(item.Rewards, /*isRacePass*/ true, premium, item.UnlocksAt);
  std::vector<RacePassItemObtained> localItems;
  std::vector<RacePassItemObtained>& items = obtainedItems ? *obtainedItems : localItems;
  const bool isShown = premium || item.UnlocksAt != 1;  // the first free reward isn't shown to the player
  if (!isShown) return OnRacePassItemClaimed.Raise(items);
  size_t nextSkin = 0, nextPart = 0;
  for (const ResourceItem& reward : item.Rewards) {
    RacePassItemObtained obtained{
        .Type = reward.rType, .Quantity = reward.value, .IsPremium = premium, .UnlockedAtTier = item.UnlocksAt};
    if (reward.rType == ResourceType::Skin && nextSkin < skins.size()) obtained.SkinGuid = skins[nextSkin++];
    if (reward.rType == ResourceType::Skin && obtained.SkinGuid.empty()) {  // the player has all skins
      const std::vector<const CarDataInfo*> cars = CarDataManager::Instance()->GetPlayableCarsOfTier(reward.value);
      obtained.Type = ResourceType::Diamond;
      obtained.Quantity = cars.empty() ? 0 : cars.front()->GetSkinPrice(Quality::Rare, ResourceType::Diamond);
      AddReward(obtained.Type, obtained.Quantity, source);
    }
    if (reward.rType == ResourceType::CarBonusPart && nextPart < _partRewards.size())
      obtained.BonusPart = _partRewards[nextPart++];
    if (reward.rType == ResourceType::Car) obtained.CarId = reward.value;
    items.push_back(obtained);
  }
  OnRacePassItemClaimed.Raise(items);
}

void PlayerInfo::EraseRacePassProgress() {
  if (!userData) return LogError("Could not erase race pass progress: userData is null");
  userData->claimedRacePassItems = {};
  userData->racePassExperience = PlayerData::firstLevelExperience;
}

// Adds objectives that are new in content to the save data first.
OrderedMap<int, std::vector<bool>> PlayerInfo::GetFreeRoamObjectives() {
  if (!userData) return {};
  for (const FreeRoamData& set : FreeRoamDataManager::Instance()->freeRoamData) {
    const auto known = userData->freeRoamObjectives->find(set.Id);
    if (known != userData->freeRoamObjectives->end() && int(known->second.size()) >= set.ObjectiveCount) continue;
    userData->freeRoamObjectives.Change(
        [&](OrderedMap<int, std::vector<bool>>& sets) { sets[set.Id].resize(size_t(set.ObjectiveCount)); });
  }
  return userData->freeRoamObjectives;
}

bool PlayerInfo::freeRoamObjectiveSetComplete(const std::vector<bool>& objectives) {
  return !Contains(objectives, false);
}

int PlayerInfo::GetFreeRoamRemainingObjectiveSets() const {
  if (!userData) return 0;
  const auto& sets = userData->freeRoamObjectives.Get();
  return int(std::count_if(sets.begin(), sets.end(),
                           [](const auto& set) { return !freeRoamObjectiveSetComplete(set.second); }));
}

void PlayerInfo::CompleteFreeRoamObjectiveSet(int objectiveId) {
  if (!userData || !userData->freeRoamObjectives->count(objectiveId)) return;
  userData->freeRoamObjectives.Change(
      [&](OrderedMap<int, std::vector<bool>>& sets) { sets[objectiveId].assign(sets[objectiveId].size(), true); });
}

void PlayerInfo::CompleteFreeRoamObjective(int objectiveId, int index) {
  const FreeRoamData* set = FreeRoamDataManager::Instance()->GetFreeRoamData(objectiveId);
  if (!userData || !set || index < 0) return;
  userData->freeRoamObjectives.Change([&](OrderedMap<int, std::vector<bool>>& sets) {
    std::vector<bool>& flags = sets[objectiveId];
    flags.resize(std::max({flags.size(), size_t(set->ObjectiveCount), size_t(index) + 1}));
    flags[index] = true;
  });
}
