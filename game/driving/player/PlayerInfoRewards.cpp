#include "engine/base/Format.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"

using Assets::Scripts::PlayerStat;

const char* RewardSource::CrateName() const {
  if (isFreeCrateTutorial) return "open_tutorial_crate";
  return isFreeCrateReward ? "open_free_crate" : "open_crate";
}

namespace {

const char* SourceName(const RewardSource& s) {
  if (s.racePass) return "claim_racepass";
  if (s.rewardedVideo) return "rewared_video";
  if (s.isFCMGranted) return "fcm_grant";
  if (s.isQuestReward) return "quest_reward";
  if (s.isCrateReward) return s.CrateName();
  return s.isLiveRaceReward ? "live_race_reward" : "level_complete";
}

// The currencies, in the order in which analytics list their amounts. New ones must be added at the end.
struct Currency {
  ResourceType type;
  const char* name;  // in analytics
  int (PlayerInfo::*get)() const;
  void (PlayerInfo::*set)(int);
};
constexpr Currency currencies[] = {
    {ResourceType::Coin, "coins", &PlayerInfo::Coin, &PlayerInfo::SetCoin},
    {ResourceType::Diamond, "diamonds", &PlayerInfo::Diamond, &PlayerInfo::SetDiamond},
    {ResourceType::Gas, "gas", &PlayerInfo::Energy, &PlayerInfo::SetEnergy},
    {ResourceType::EventAttempt, "eventAttempt", &PlayerInfo::EventAttempts, &PlayerInfo::SetEventAttempts},
    {ResourceType::BronzeKey, "bronzeKey", &PlayerInfo::BronzeKey, &PlayerInfo::SetBronzeKey},
    {ResourceType::SilverKey, "silverKey", &PlayerInfo::SilverKey, &PlayerInfo::SetSilverKey},
    {ResourceType::GoldKey, "goldKey", &PlayerInfo::GoldKey, &PlayerInfo::SetGoldKey},
    {ResourceType::RacePassXP, "racePassXp", &PlayerInfo::RacePassExperience, &PlayerInfo::SetRacePassExperience}};
// The other four are Car, FCMGrant, CarBonusPart and Skin.
static_assert(CountUpTo<ResourceType::Skin>() == std::size(currencies) + 4, "can the new kind be counted, too?");

const Currency* FindCurrency(ResourceType type) {
  const auto found =
      std::find_if(std::begin(currencies), std::end(currencies), [&](const Currency& c) { return c.type == type; });
  return found == std::end(currencies) ? nullptr : found;
}

const char* ResourceName(ResourceType type) {
  if (const Currency* currency = FindCurrency(type)) return currency->name;
  if (type == ResourceType::Car) return "car";
  return type == ResourceType::CarBonusPart ? "mod" : "";
}

std::string SourceDetail(const RewardSource& source, ResourceType type) {
  const char* track = source.isRacePassVipReward ? "vip" : "free";
  if (source.racePass) return fmt::format("{}_{}_{}", ResourceName(type), track, source.racePassTierNumber);
  return source.isCrateReward ? fmt::format("{}_{}", source.crateId, ResourceName(type)) : "";
}

}  // namespace

std::string PlayerInfo::Amounts(ResourceItem item) { return FindCurrency(item.rType) ? AllAmounts({item}) : ""; }

std::string PlayerInfo::AllAmounts(const std::vector<ResourceItem>& items) {
  std::vector<int> amounts;
  for (const Currency& currency : currencies) {
    const auto item = std::ranges::find(items, currency.type, &ResourceItem::rType);
    amounts.push_back(item == items.end() ? 0 : item->value);
  }
  return fmt::format("{}", fmt::join(amounts, "_"));
}

bool PlayerInfo::HasResource(ResourceItem r) const {
  if (r.rType == ResourceType::CarBonusPart) return true;  // never a price
  if (r.rType == ResourceType::Gas && UnlimitedGas()) return true;
  if (const Currency* currency = FindCurrency(r.rType)) return (this->*currency->get)() >= r.value;
  LogError("Wrong reource type queried : {}", NameOf(r.rType));
  return true;
}

void PlayerInfo::SpendResource(ResourceItem r) {
  if (r.value < 1) return;
  if (r.rType == ResourceType::CarBonusPart)
    return LogError("Trying to spend a car bonus part! this shouldn't happen!");
  if (r.rType == ResourceType::Gas) return ConsumeEnergy(r.value);
  AddCurrency(r.rType, -r.value);
}

void PlayerInfo::AddCurrency(ResourceType type, int change) {
  const Currency* currency = FindCurrency(type);
  if (!currency) return;
  using Limits = std::numeric_limits<int>;
  const int64_t sum = int64_t((this->*currency->get)()) + change;
  (this->*currency->set)(int(std::clamp<int64_t>(sum, Limits::min(), Limits::max())));
  if (type == ResourceType::Gas) ScheduleNotification(maxEnergy - Energy());  // the tank will be full earlier
}

void PlayerInfo::AddRewards(const Rewards& rewards, const RewardSource& source) {
  for (const auto& [type, quantity] : rewards) AddReward(type, quantity, source);
}
void PlayerInfo::AddRewards(const std::vector<ResourceItem>& rewards, const RewardSource& source) {
  for (const ResourceItem& reward : rewards) AddReward(reward.rType, reward.value, source);
}

void PlayerInfo::AddReward(ResourceType type, int quantity, const RewardSource& source) {
  if (type == ResourceType::Skin && !source.racePass) LogError("[PlayerInfo] only the race pass gives skins");
  const bool isAmount = type != ResourceType::Car && type != ResourceType::CarBonusPart;  // otherwise an id or a tier
  if (!userData || (isAmount && quantity <= 0)) return;
  const std::string carBefore = GetGenericGameModeInfo();
  std::string amounts = Amounts({type, quantity}), description;
  if (type == ResourceType::Car) {
    if (CarDataManager::Instance()->GetCarData(quantity)) {
      AddCarOrCopy(quantity);
      amounts = AllAmounts({});  // all zero
      description = fmt::format("{}_0_none", quantity);
    } else {
      LogError("[PlayerInfo] there is no car {} to give", quantity);
    }
  } else if (type == ResourceType::CarBonusPart) {
    if (const auto part = GenerateUnusedUniversalBonusPart(quantity, CarBonusPartRarity::Rare)) {
      AddUnusedBonusPart(part, source, /*isBonusPartFromTutorial*/ false);
      _partRewards.push_back(*part);
      description = fmt::format("{}u_{}_{}", part->ValidForAllCarsOfTier, part->PartName, part->NumStars);
    }
  } else {
    AddCurrency(type, quantity);  // gas may exceed a full tank; skins are given by AddSkinRewards()
  }
  const bool key = IsOneOf(type, {ResourceType::BronzeKey, ResourceType::SilverKey, ResourceType::GoldKey});
  if (source.racePass && key) CloseRacePassAndTriggerCratesFTUE();

  if (!source.sendSearchEvent) return;
  const std::string detail = FirstCharacters(source.gameMode2String, 90);
  PlayerStat::Report("Search", {.counter = "currency_grant",
                                .type = SourceName(source),
                                .type_2 = SourceDetail(source, type),
                                .game_mode = carBefore,
                                .game_mode_2 = detail.empty() ? description : detail,
                                .end_state = amounts});
}

void PlayerInfo::CloseRacePassAndTriggerCratesFTUE() { OnKeysFromRacePass.Raise(); }
