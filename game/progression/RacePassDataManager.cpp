#include "game/progression/RacePassDataManager.h"

#include "game/core/GameClock.h"
#include "game/core/RemoteValues.h"
#include "game/core/ThisRun.h"
#include "game/core/text/Say.h"
#include "game/gameplay/GameplayManager.h"
#include "game/save/QvPrefs.h"
#include "game/save/player/PlayerData.h"
#include "game/screens/CanvasManager.h"
#include "game/shop/Purchaser.h"
#include "game/startup/bundles/AssetManager.h"

REGISTER(RacePassDataManager)

namespace {

constexpr int daysOfSeason = 14;
const char *const premiumKey = "IsRacePassPremium", *const lastLoadedKey = "_lastLoadedRacePassTime";

int TierCost() { return Remote().RacePassTierPurchaseDiamondCost; }

OutcomeEvent<>::Outcome Known(bool happened) {
  if (!happened) return {};
  return std::tuple<>();
}

}  // namespace

const DateTime RacePassDataManager::RACE_PASS_FIRST_SEASON{2025, 3, 16};

OutcomeEvent<> RacePassDataManager::OnRacePassSeasonReset([] { return Known(_seasonResetThisSession); });
OutcomeEvent<> RacePassDataManager::OnInitialized([] { return Known(_initialized); });

// The start

void RacePassDataManager::OnStart() {
  StrictSingleton::OnStart();
  Tandrel::EventManager::Instance()->AddListener(this);
  Initialize();
  // A subscriber has the premium rewards as well, and only the store knows who is one.
  Run([this]() -> Routine {
    co_await Purchaser::WaitForLoad();
    RollOverWhenDue();
  });
}

void RacePassDataManager::OnEventHappend(Tandrel::EventType eType) {
  if (eType != Tandrel::EventType::GarageLoaded) return;
  Initialize();
  RollOverWhenDue();
}

bool RacePassDataManager::Initialize() {
  if (_initialized || !GameplayManager::IsTutorialShown() || !LoadData()) return false;
  _initialized = true;
  OnInitialized.Raise();
  return true;
}

bool RacePassDataManager::LoadData() {
  if (!AssetManager::Available()) {
    LogError("LoadData: AssetManager is not available!");
    return false;
  }
  RacePassDataSO data;
  const TextAsset text = AssetManager::Instance()->LoadRacePassData();
  if (!text || !Guard("RacePassData", [&] { FromText(*text, "RacePassData", data); }) || data.Seasons.empty()) {
    LogError("LoadData: Race pass data is null or faulty");
    return false;
  }
  const int season = std::max(GetCurrentRacePassSeasonNum(), 1);  // the first two share a track
  racePassData = std::move(data.Seasons[size_t(season - 1) % data.Seasons.size()]);
  return true;
}

// The premium pass

bool RacePassDataManager::IsRacePassPremium() const {
  return ThisRun().isVip || ThisRun().isVipPremium || QvPrefs::GetBool(premiumKey);
}

void RacePassDataManager::SetIsRacePassPremium(bool bought) { QvPrefs::SetBool(premiumKey, bought); }

// What a subscriber buys is kept for the time after his subscription, but changes nothing yet.
void RacePassDataManager::ActivateRacePassPremium() {
  const bool already = IsRacePassPremium();
  SetIsRacePassPremium(true);
  SaveFileManager::SaveNow();
  if (!already) OnRacePassPremiumToggled.Raise(true);
}

void RacePassDataManager::DeactivateRacePassPremium() {
  if (!IsRacePassPremium()) return;
  SetIsRacePassPremium(false);
  SaveFileManager::SaveNow();
  OnRacePassPremiumToggled.Raise(false);
}

// Rewards

bool RacePassReward::IsClaimed() const {
  return PlayerInfo::Available() && PlayerInfo::Instance()->OwnsRacePassItem(Id);
}

bool RacePassReward::IsClaimable() const {
  return PlayerInfo::Available() && PlayerInfo::Instance()->CanCaimRacePassItem(Id);
}

std::vector<RacePassReward>* RacePassDataManager::GetAllRacePassRewards() {
  if (!racePassData) Initialize();
  return racePassData ? &racePassData->RacePassRewards : nullptr;
}

const RacePassReward* RacePassDataManager::GetRacePassData(int racePassId) {
  if (const std::vector<RacePassReward>* track = GetAllRacePassRewards())
    for (const RacePassReward& reward : *track)
      if (reward.Id == racePassId) return &reward;
  return nullptr;
}

std::vector<RacePassReward> RacePassDataManager::OfTier(RacePassItemTier tier) {
  std::vector<RacePassReward> rewards;
  if (const std::vector<RacePassReward>* track = GetAllRacePassRewards())
    for (const RacePassReward& reward : *track)
      if (reward.RacePassItemTier == tier) rewards.push_back(reward);
  return rewards;
}

int RacePassDataManager::GetRewardLevelInTier(int racePassId) const {
  if (!racePassData) return -1;
  const std::vector<RacePassReward>& track = racePassData->RacePassRewards;
  const auto own =
      std::find_if(track.begin(), track.end(), [&](const RacePassReward& reward) { return reward.Id == racePassId; });
  if (own == track.end()) return -1;
  return int(std::count_if(track.begin(), track.end(), [&](const RacePassReward& reward) {
    return reward.RacePassItemTier == own->RacePassItemTier && reward.UnlocksAt < own->UnlocksAt;
  }));
}

bool RacePassDataManager::HasClaimableReward() {
  const std::vector<RacePassReward>* track = GetAllRacePassRewards();
  return track && std::any_of(track->begin(), track->end(), std::mem_fn(&RacePassReward::IsClaimable));
}

int RacePassDataManager::GetMaxTierOfRacePass() const {
  int last = 0;
  if (racePassData)
    for (const RacePassReward& reward : racePassData->RacePassRewards) last = std::max(last, reward.UnlocksAt);
  return last;
}

std::shared_ptr<Texture> RacePassDataManager::GetSeasonCarRewardSprite() {
  const auto none = [](const std::string& why) {
    LogError("{}", why);
    return nullptr;
  };
  if (!AssetManager::Available()) return none("GetSeasonCarRewardSprite: AssetManager is not available!");
  if (!CarDataManager::Available()) return none("GetSeasonCarRewardSprite: CarDataManager is not available!");

  const RacePassReward* last = nullptr;
  if (const std::vector<RacePassReward>* track = GetAllRacePassRewards())
    for (const RacePassReward& reward : *track)
      if (reward.RacePassItemTier == RacePassItemTier::RacePass) last = &reward;
  if (!last) return none("Can't get image of race pass premium car reward!");

  const auto car = std::find_if(last->Rewards.begin(), last->Rewards.end(),
                                [](const ResourceItem& item) { return item.rType == ResourceType::Car; });
  if (car == last->Rewards.end()) return none("Last Premium Reward is not a car!");
  const CarDataInfo* info = CarDataManager::Instance()->GetCarData(car->value);
  if (!info) return none(fmt::format("Cannot retrieve car data info! no such car with id: {} exists!", car->value));
  return AssetManager::Instance()->LoadCarPreviewSprite(*info);
}

// Buying a level

bool RacePassDataManager::CanPurchaseRacePassTier() const {
  if (!PlayerInfo::Available()) {
    LogError("CanPurchaseRacePassTier: PlayerInfo is not available!");
    return false;
  }
  const PlayerInfo& player = *PlayerInfo::Instance();
  return player.GetNumRacePassLevelsCompleted() < GetMaxTierOfRacePass() &&
         player.HasResource({ResourceType::Diamond, TierCost()});
}

void RacePassDataManager::PurchaseRacePassTier() {
  if (!CanPurchaseRacePassTier()) return;
  PlayerInfo::Instance()->SpendResource({ResourceType::Diamond, TierCost()});
  PlayerInfo::Instance()->AddReward(ResourceType::RacePassXP, int(PlayerInfo::RACE_PASS_EXPERIENCE_PER_LEVEL));
}

// Seasons

int RacePassDataManager::RacePassSeasonFromDateTime(DateTime time) const {
  return int((time - RACE_PASS_FIRST_SEASON).ticks / (daysOfSeason * TimeSpan::perDay));
}

int RacePassDataManager::GetCurrentRacePassSeasonNum() const { return RacePassSeasonFromDateTime(GameClock::UtcNow()); }

int RacePassDataManager::GetLastLoadedRacePassSeason() const {
  return RacePassSeasonFromDateTime(QvPrefs::GetDate(lastLoadedKey, DateTime()));
}

TimeSpan RacePassDataManager::GetTimeUntilSeasonReset() const {
  constexpr int64_t length = daysOfSeason * TimeSpan::perDay;
  return {length - (GameClock::UtcNow() - RACE_PASS_FIRST_SEASON).ticks % length};
}

std::string RacePassDataManager::SeasonName() {
  const RacePassDataManager* pass = IfAvailable();
  return Say("Season {0}", pass ? pass->GetCurrentRacePassSeasonNum() + 1 : 1);
}
std::string RacePassDataManager::TimeLeftText() {
  const RacePassDataManager* pass = IfAvailable();
  return (pass ? pass->GetTimeUntilSeasonReset() : TimeSpan()).Text("dd'd 'hh'h 'mm'm'");
}

// Saves from before the season was kept with the progress have only the date beside the bought pass.
int RacePassDataManager::SeasonOfProgress() const {
  const Saved<int>& season = PlayerInfo::Instance()->userData->racePassSeason;
  return season.IsSet() ? season.Get() : GetLastLoadedRacePassSeason();
}

// Progress and belongings lie in one file, the bought pass in another, and the program may end between the two. So each
// file knows its own season and begins the new one by itself, the progress first: what it pays depends on the pass.
bool RacePassDataManager::RollOverWhenDue() {
  if (!racePassData || !PlayerInfo::Available() || !PlayerInfo::Instance()->userData) return false;
  const int season = GetCurrentRacePassSeasonNum();
  if (const int last = SeasonOfProgress(); last != season) {
    if (AssetManager::Available()) LoadData();  // the new track
    RacePassSeasonReset(last);
    return true;
  }
  if (GetLastLoadedRacePassSeason() != season) EndBoughtPass();
  return false;
}

// What the old progress could still claim is claimed on the new track, where a level's reward has the same id.
void RacePassDataManager::RacePassSeasonReset(int lastTimeLoadedSeason) {
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!player || !player->userData) return LogError("RacePassSeasonReset: PlayerInfo is not available!");
  if (lastTimeLoadedSeason >= 0) {
    std::vector<PlayerInfo::RacePassItemObtained> obtained;
    if (racePassData)
      for (const RacePassReward& reward : std::vector(racePassData->RacePassRewards))
        if (reward.IsClaimable()) player->ClaimRacePassItem(reward.Id, &obtained);
    if (CanvasManager* canvas = CanvasManager::IfAvailable()) canvas->InitSeasonRollover(obtained);
  }
  OnRacePassSeasonReset.Raise();
  _seasonResetThisSession = true;
  player->EraseRacePassProgress();
  player->userData->racePassSeason = GetCurrentRacePassSeasonNum();
  SaveFileManager::SaveNow();
  SaveFileManager::FinishSaving();
  EndBoughtPass();
}

void RacePassDataManager::EndBoughtPass() {
  QvPrefs::SetDate(lastLoadedKey, GameClock::UtcNow());
  DeactivateRacePassPremium();
  SaveFileManager::SaveNow();
}
