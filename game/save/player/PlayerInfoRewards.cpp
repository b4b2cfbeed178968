#include "engine/base/Format.h"
#include "game/analytics/PlayerStat.h"
#include "game/save/player/PlayerData.h"
#include "game/save/player/PlayerInfo.h"

using Assets::Scripts::PlayerStat;

namespace {

const char* SourceName(const RewardSource& s) {
  if (s.racePass) return "claim_racepass";
  if (s.rewardedVideo) return "rewared_video";
  if (s.isFCMGranted) return "fcm_grant";
  if (s.isQuestReward) return "quest_reward";
  if (s.isCrateReward)
    return s.isFreeCrateTutorial ? "open_tutorial_crate" : s.isFreeCrateReward ? "open_free_crate" : "open_crate";
  return s.isLiveRaceReward ? "live_race_reward" : "level_complete";
}

const char* KindName(ResourceType type) {
  switch (type) {
    case ResourceType::Coin:
      return "coins";
    case ResourceType::Diamond:
      return "diamonds";
    case ResourceType::Gas:
      return "gas";
    case ResourceType::EventAttempt:
      return "eventAttempt";
    case ResourceType::BronzeKey:
      return "bronzeKey";
    case ResourceType::SilverKey:
      return "silverKey";
    case ResourceType::GoldKey:
      return "goldKey";
    case ResourceType::RacePassXP:
      return "racePassXp";
    case ResourceType::Car:
      return "car";
    case ResourceType::CarBonusPart:
      return "mod";
    default:
      return "";
  }
}

}  // namespace

bool PlayerInfo::HasResource(ResourceItem r) const {
  switch (r.rType) {
    case ResourceType::Coin:
      return Coin() >= r.value;
    case ResourceType::Diamond:
      return Diamond() >= r.value;
    case ResourceType::SilverKey:
      return SilverKey() >= r.value;
    case ResourceType::GoldKey:
      return GoldKey() >= r.value;
    case ResourceType::BronzeKey:
      return BronzeKey() >= r.value;
    case ResourceType::EventAttempt:
      return EventAttempts() >= r.value;
    case ResourceType::RacePassXP:
      return RacePassExperience() >= r.value;
    case ResourceType::Gas:
      return Energy() >= r.value || UnlimitedGas();
    case ResourceType::CarBonusPart:
      return true;
    default:
      LogError("Wrong reource type queried : {}", NameOf(r.rType));
      return true;
  }
}

void PlayerInfo::SpendResource(ResourceItem r) {
  if (r.value < 1) return;
  switch (r.rType) {
    case ResourceType::Coin:
      return SetCoin(Coin() - r.value);
    case ResourceType::Diamond:
      return SetDiamond(Diamond() - r.value);
    case ResourceType::BronzeKey:
      return SetBronzeKey(BronzeKey() - r.value);
    case ResourceType::SilverKey:
      return SetSilverKey(SilverKey() - r.value);
    case ResourceType::GoldKey:
      return SetGoldKey(GoldKey() - r.value);
    case ResourceType::RacePassXP:
      return SetRacePassExperience(RacePassExperience() - r.value);
    case ResourceType::Gas:
      return ConsumeEnergy(r.value);
    case ResourceType::EventAttempt:
      if (userData) userData->eventAttempts = EventAttempts() - r.value;
      return;
    case ResourceType::CarBonusPart:
      return LogError("Trying to spend a car bonus part! this shouldn't happen!");
    default:
      return;
  }
}

void PlayerInfo::AddRewards(const Rewards& rewards, const RewardSource& source) {
  for (const auto& [type, quantity] : rewards) AddReward(type, quantity, source);
}
void PlayerInfo::AddRewards(const std::vector<ResourceItem>& rewards, const RewardSource& source) {
  for (const ResourceItem& reward : rewards) AddReward(reward.rType, reward.value, source);
}

void PlayerInfo::AddReward(ResourceType type, int quantity, const RewardSource& source) {
  if (!userData || (quantity <= 0 && type != ResourceType::Car && type != ResourceType::CarBonusPart)) return;
  PlayerStat stat;
  stat.counter = "currency_grant";
  stat.game_mode = GetGenericGameModeInfo();
  stat.game_mode_2 = FirstCharacters(source.gameMode2String, 90);
  std::string description;
  switch (type) {
    case ResourceType::Coin:
      SetCoin(Coin() + quantity);
      break;
    case ResourceType::Diamond:
      SetDiamond(Diamond() + quantity);
      break;
    case ResourceType::Gas:
      SetEnergy(Energy() + quantity);
      break;  // also beyond a full tank
    case ResourceType::EventAttempt:
      userData->eventAttempts = EventAttempts() + quantity;
      break;
    case ResourceType::BronzeKey:
      SetBronzeKey(BronzeKey() + quantity);
      break;
    case ResourceType::SilverKey:
      SetSilverKey(SilverKey() + quantity);
      break;
    case ResourceType::GoldKey:
      SetGoldKey(GoldKey() + quantity);
      break;
    case ResourceType::RacePassXP:
      SetRacePassExperience(RacePassExperience() + quantity);
      break;
    case ResourceType::Car:
      if (!CarDataManager::Instance()->GetCarData(quantity)) break;
      AddCarOrCopy(quantity);
      stat.end_state = Amounts({});
      description = fmt::format("{}_0_none", quantity);
      break;
    case ResourceType::CarBonusPart: {
      const auto part = GenerateUnusedUniversalBonusPart(quantity, CarBonusPartRarity::Rare);
      if (!part) break;
      AddUnusedBonusPart(part, source, false);
      _partRewards.push_back(*part);
      description = fmt::format("{}u_{}_{}", part->ValidForAllCarsOfTier, part->PartName, part->NumStars);
      break;
    }
    case ResourceType::FCMGrant:
    case ResourceType::Skin:
      break;
  }
  const bool key = type == ResourceType::BronzeKey || type == ResourceType::SilverKey || type == ResourceType::GoldKey;
  if (source.racePass && key) CloseRacePassAndTriggerCratesFTUE();

  if (stat.end_state.empty()) stat.end_state = Amounts({type, quantity});
  if (stat.game_mode_2.empty()) stat.game_mode_2 = description;
  stat.type = SourceName(source);
  if (source.racePass)
    stat.type_2 =
        fmt::format("{}_{}_{}", KindName(type), source.isRacePassVipReward ? "vip" : "free", source.racePassTierNumber);
  else if (source.isCrateReward)
    stat.type_2 = fmt::format("{}_{}", source.crateId, KindName(type));
  AddGeneralInfoToEvent(stat);
  if (source.sendSearchEvent) stat.SendEvent("Search");
}

void PlayerInfo::CloseRacePassAndTriggerCratesFTUE() { Run(DelayedCloseRacePassAndTriggerCrates()); }

Routine PlayerInfo::DelayedCloseRacePassAndTriggerCrates() {
  co_await NextFrame();
  NotBuilt("CratesFTUE::TryStartTutorial");
}
