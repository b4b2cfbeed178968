#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/player/missions/MissionDataManager.h"

using Assets::Scripts::PlayerStat;

namespace {

std::string RandomPartType() {
  return PlayerInfo::PART_TYPES[Random::ForRewards().Range(0, int(std::size(PlayerInfo::PART_TYPES)))];
}

// Parts for specific cars come first, then parts for a whole tier. Equal parts are next to each other.
bool SortsBefore(const CarBonusPart& a, const CarBonusPart& b) {
  const auto key = [](const CarBonusPart& part) {
    return std::make_tuple(part.ValidForAllCarsOfTier, part.ValidCarIds.size(), part.ValidCarIds, part.Rarity,
                           part.NumStars, part.PartName);
  };
  return key(a) < key(b);
}

bool FitsCar(const CarBonusPart& part, const CarDataInfo& car) {
  return part.ValidForAllCarsOfTier == car.Tier + 1 || Contains(part.ValidCarIds, car.Id);
}

// A part's source in analytics. Parts that are neither from a crate nor from the tutorial are reported as made from
// duplicates, even if they are rewards.
const char* PartSourceName(const RewardSource& source, bool tutorial) {
  if (source.isCrateReward) return source.CrateName();
  return tutorial ? "mod_from_tutorial" : "mod_from_duplicates";
}

}  // namespace

// A negative tier stands for a random one below its absolute value: −4 gives 1 to 3.
std::optional<CarBonusPart> PlayerInfo::GenerateUnusedUniversalBonusPart(int tier, CarBonusPartRarity rarity) {
  if (tier < 0) tier = Random::ForRewards().Range(1, std::max(2, -tier));
  return CarBonusPart{RandomPartType(), StarsOf(rarity), std::max(tier, 1), {}, int(rarity)};
}

std::optional<CarBonusPart> PlayerInfo::GenerateUnusedBonusPartForCar(int carId, CarBonusPartRarity rarity) {
  if (!CarDataManager::Instance()->GetCarData(carId)) {
    LogError("CarDataInfo for car id: {} does not exist in CarDataManager!", carId);
    return {};
  }
  return CarBonusPart{RandomPartType(), StarsOf(rarity), /*ValidForAllCarsOfTier*/ -1, {carId}, int(rarity)};
}

void PlayerInfo::AddUnusedBonusPart(const std::optional<CarBonusPart>& part, const RewardSource& source,
                                    bool isBonusPartFromTutorial) {
  if (!part) return LogError("Error when trying to add unused bonus part: provided part is null!");
  if (!userData) return;
  userData->unusedBonusParts.Change([&](std::vector<CarBonusPart>& parts) {
    parts.insert(std::upper_bound(parts.begin(), parts.end(), *part, SortsBefore), *part);
  });

  const bool carSpecific = part->ValidForAllCarsOfTier == -1 && !part->ValidCarIds.empty();
  const std::string cars =
      carSpecific ? std::to_string(part->ValidCarIds[0]) : fmt::format("{}u", part->ValidForAllCarsOfTier);
  PlayerStat({.counter = "currency_grant",
              .type = PartSourceName(source, isBonusPartFromTutorial),
              .type_2 = source.isCrateReward ? fmt::format("{}_mod", source.crateId) : "",
              .game_mode = GetGenericGameModeInfo(),
              .game_mode_2 = fmt::format("{}_{}_{}", cars, part->PartName, part->NumStars)})
      .SendEvent("Search");
  OnCarBonusPartObtained.Raise(*part);
}

PlayerInfo::Stacked<CarBonusPart> PlayerInfo::GetUnusedBonusPartsForCarAndPartName(int carId,
                                                                                   const std::string& partName) const {
  Stacked<CarBonusPart> stacks;
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(carId);
  if (!car) LogError("Could not find car with id {} in static data", carId);
  if (!car || !userData) return stacks;
  for (const CarBonusPart& part : userData->unusedBonusParts) {
    if (!FitsCar(part, *car) || (!partName.empty() && part.PartName != partName)) continue;
    const auto same =
        std::find_if(stacks.begin(), stacks.end(), [&](const auto& stack) { return stack.first.Equals(part); });
    if (same == stacks.end())
      stacks.push_back({part, 1});
    else
      ++same->second;
  }
  return stacks;
}

bool PlayerInfo::HasUnusedBonusPartForCarAndType(int, const std::string& partName) const {
  if (!userData) {
    LogError("Error in HasUnusedBonusPartForCarAndType: userData is null!");
    return false;
  }
  const auto& parts = userData->unusedBonusParts.Get();
  return std::any_of(parts.begin(), parts.end(), [&](const CarBonusPart& part) { return part.PartName == partName; });
}

void PlayerInfo::EquipBonusPartForCar(int carId, const CarBonusPart& bonusPart) {
  if (!userData) return LogError("Error in EquipBonusPart: userData is null!");
  if (!OwnsCar(carId)) return;
  const CarBonusPart newPart = bonusPart;  // a copy, since `bonusPart` may be in the list that changes below
  const auto& unused = userData->unusedBonusParts.Get();
  const auto found =
      std::find_if(unused.begin(), unused.end(), [&](const CarBonusPart& part) { return part.Equals(newPart); });
  if (found == unused.end())
    return LogError("Error in EquipBonusPart: trying to equip a bonus part that the user does not have");
  userData->unusedBonusParts.Change(
      [at = found - unused.begin()](std::vector<CarBonusPart>& parts) { parts.erase(parts.begin() + at); });
  ChangeCar(carId, [&](CarSaveData& car) { car.EquipBonusPart(newPart); });
  ProcessCarData();
  OnBonusPartApplied.Raise(carId, newPart);
}

static_assert(MissionDataManager::MaxZoneCount == 6, "AddSkinRewards lists the tiers, one for each zone");

std::vector<std::string> PlayerInfo::AddSkinRewards(const std::vector<ResourceItem>& rewards, bool isRacePass,
                                                    bool isRacePassVipReward, int racePassTierNumber) {
  std::vector<std::string> guids;
  const Skins::SkinDb* skins = Skins::SkinDb::Instance();
  for (const ResourceItem& reward : rewards) {
    if (reward.rType != ResourceType::Skin) continue;
    // All cars, beginning with those of the reward's tier. Within a tier, owned cars come first.
    std::vector<const CarDataInfo*> cars;
    for (const int tier : {reward.value, 0, 1, 2, 3, 4, 5}) {
      std::vector<const CarDataInfo*> ofTier = CarDataManager::Instance()->GetPlayableCarsOfTier(tier);
      Random::ForRewards().Shuffle(ofTier);
      std::stable_partition(ofTier.begin(), ofTier.end(), [this](const CarDataInfo* car) { return OwnsCar(car->Id); });
      cars.insert(cars.end(), ofTier.begin(), ofTier.end());
    }
    // The locked skins of the first car that has any. The default skin always comes first: it is never unlocked, but
    // every player can use it.
    std::vector<const Skins::SkinInfo*> locked;
    for (const CarDataInfo* car : cars) {
      locked.clear();
      if (skins)
        for (const Skins::SkinInfo& skin : skins->GetSkinsForCar(car->Id))
          if (!skins->IsSkinUnlocked(skin.guid)) locked.push_back(&skin);
      if (locked.size() > 1) break;
    }
    if (locked.size() < 2) {
      guids.emplace_back();  // the player has all skins
      continue;
    }
    // Any of them except the default skin
    const Skins::SkinInfo& skin = *locked[Random::ForRewards().Range(1, int(locked.size()))];
    UnlockSkin(skin.guid);
    guids.push_back(skin.guid);
    const char* const track = isRacePassVipReward ? "vip" : "free";
    PlayerStat::Report("Search", {.counter = "currency_grant",
                                  .type = isRacePass ? "claim_racepass" : "buy_skin",
                                  .type_2 = fmt::format("skin_{}_{}", track, racePassTierNumber),
                                  .game_mode = GetGenericGameModeInfo(),
                                  .game_mode_2 = skin.name + "_" + skin.guid});
  }
  return guids;
}

void PlayerInfo::UnlockSkin(const std::string& skinGuid) {
  if (!userData || skinGuid.empty()) return;
  const auto& owned = userData->ownedSkins.Get();
  if (Contains(owned, skinGuid)) return;
  userData->ownedSkins.Add(skinGuid);
  OnSkinUnlocked.Raise(skinGuid);
}
