#include "game/driving/player/RacePassDataManager.h"

#include "game/driving/player/PlayerData.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/SeasonsLeft.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/LocalizedText.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(RacePassDataManager)

namespace {

constexpr int daysOfSeason = 14;                     // never to change: players' records hold the numbers of seasons
const char *const premiumKey = "IsRacePassPremium",  // of older saves: the pass of the season that was loaded last
    *const lastLoadedKey = "_lastLoadedRacePassTime";

// Whether the store of this device has last reported a subscription. The record below travels to his other devices,
// whose stores may not know of it.
constexpr const char* subscribedHereKey = "racePassSubscribedHere";
constexpr bool onDevice = true;

// What the player has reached in a season other than the current one.
struct LeftSeason {
  int season = 0, experience = 0;
  std::vector<int> claimed;
};
FIELDS(LeftSeason, season, experience, claimed)

// Beside the progress in the player's record, so that both change in one step.
struct PassRecord {
  SavedObject<std::vector<int>> bought{"racePassesBought", Saving::Now};          // seasons
  SavedObject<std::vector<LeftSeason>> left{"racePassSeasonsLeft", Saving::Now};  // the latest last
  Saved<bool> subscribed{"racePassSubscribed", Saving::Now};             // as the store that knows of it last reported
  Saved<int> seasonOfClock{"racePassSeasonOfClock", Saving::Later, -1};  // when it was first behind his; −1: it is not
};
PassRecord& Record() {
  static PassRecord record;
  return record;
}

bool lastKnownSubscriptionCounts = false;  // while the rewards of a season that he played as a subscriber are paid

int TierCost() { return Remote().RacePassTierPurchaseDiamondCost; }

OutcomeEvent<>::Outcome Known(bool happened) {
  if (!happened) return {};
  return std::tuple<>();
}

}  // namespace

// Never to change, as daysOfSeason: the numbers of seasons are counted from here.
const DateTime RacePassDataManager::RACE_PASS_FIRST_SEASON{2025, 3, 16};

OutcomeEvent<> RacePassDataManager::OnRacePassSeasonReset([] { return Known(_seasonResetThisSession); });
OutcomeEvent<> RacePassDataManager::OnInitialized([] { return Known(Available() && Instance()->racePassData); });

// The start

void RacePassDataManager::OnStart() {
  StrictSingleton::OnStart();
  Tandrel::EventManager::Instance()->AddListener(this);
  Initialize();
  Run([this]() -> Routine {
    co_await Purchaser::WaitForLoad();
    RollOverWhenDue();
    co_await Until([] { return Purchaser::IsInitialized(); });
    NoteSubscription();
  });
  if (Purchaser::instance) Purchaser::instance->onItemPurchased.Add(this, &RacePassDataManager::NoteSubscription);
}

void RacePassDataManager::OnEventHappend(Tandrel::EventType eType) {
  if (eType != Tandrel::EventType::GarageLoaded) return;
  Initialize();
  RollOverWhenDue();
}

bool RacePassDataManager::Initialize() {
  if (racePassData || !HasPlayer() || !PlayerInfo::IsTutorialShown() || !LoadData()) return false;
  OnInitialized.Raise();
  return true;
}

// What he was promised is what he gets: the track is that of the season in which he has reached something, also when
// the next one has begun.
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
  racePassData = data.OfSeason(SeasonOfProgress());
  return true;
}

const RacePassSeasonRewards& RacePassDataSO::OfSeason(int season) const {
  return Seasons.at(size_t(std::max(season, 1) - 1) % Seasons.size());
}

// The premium pass

bool RacePassDataManager::IsRacePassPremium() const {
  return ThisRun().isVip || ThisRun().isVipPremium || lastKnownSubscriptionCounts || HasBoughtPass();
}

bool RacePassDataManager::HasBoughtPass() const {
  if (!HasPlayer()) return false;
  const int season = SeasonOfProgress();
  return std::ranges::count(Record().bought.Get(), season) > 0 ||
         (QvPrefs::GetBool(premiumKey) && GetLastLoadedRacePassSeason() == season);
}

// A pass that is bought before the player's progress has moved to the new season counts for the new season.
void RacePassDataManager::SetIsRacePassPremium(bool bought) {
  if (!HasPlayer()) return LogError("[RacePassDataManager] The pass of nobody cannot be changed.");
  const int season = std::max(SeasonOfProgress(), GetCurrentRacePassSeasonNum());
  Record().bought.Change([&](std::vector<int>& seasons) {
    std::erase(seasons, season);
    if (bought) seasons.push_back(season);
  });
  if (!bought) QvPrefs::SetBool(premiumKey, false);
}

// What a subscriber buys is kept for the time after his subscription, but changes nothing yet.
void RacePassDataManager::ActivateRacePassPremium() {
  RollOverWhenDue();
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

// Only the store knows who is a subscriber, and it may answer late. One that never knew of the subscription can't tell
// that it has ended.
void RacePassDataManager::NoteSubscription() {
  const bool subscribed = ThisRun().isVipPremium;
  if (!Purchaser::IsInitialized() || !HasPlayer()) return;
  const bool before = QvPrefs::GetBool(subscribedHereKey, false, onDevice);
  if (subscribed != before) QvPrefs::SetBool(subscribedHereKey, subscribed, onDevice);
  if (Record().subscribed == subscribed || (!subscribed && !before)) return;
  Record().subscribed = subscribed;
  OnRacePassPremiumToggled.Raise(IsRacePassPremium());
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

const CarDataInfo* RacePassDataManager::SeasonCar() {
  const auto none = [](const std::string& why) {
    LogError("{}", why);
    return nullptr;
  };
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
  return info;
}

std::shared_ptr<Texture> RacePassDataManager::GetSeasonCarRewardSprite() {
  if (!AssetManager::Available()) {
    LogError("GetSeasonCarRewardSprite: AssetManager is not available!");
    return nullptr;
  }
  const CarDataInfo* car = SeasonCar();
  return car ? AssetManager::Instance()->LoadCarPreviewSprite(*car) : nullptr;
}

// The tracks take turns, so the same car comes again after some weeks.
void RacePassDataManager::PromiseSeasonCar(LocalizedText* words, const std::string& tag) {
  const CarDataInfo* car = words && HasPlayer() ? SeasonCar() : nullptr;
  if (car) words->ShowTag(PlayerInfo::Instance()->OwnsCar(car->Id) ? "txtSeasonCarAgain" : tag, words->Words());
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
  // Never a season before that of the player's progress: then the clock is wrong.
  return Say("Season {0}", pass ? std::max(pass->SeasonOfProgress(), pass->GetCurrentRacePassSeasonNum()) + 1 : 1);
}
std::string RacePassDataManager::TimeLeftText() {
  const RacePassDataManager* pass = IfAvailable();
  return StandardModule::ExtensionMethods::DaysHoursMinutes(pass ? pass->GetTimeUntilSeasonReset() : TimeSpan());
}

// Older saves do not hold the season of the progress, only the date when the pass was last loaded.
int RacePassDataManager::SeasonOfProgress() const {
  const Saved<int>& season = PlayerInfo::Instance()->userData->racePassSeason;
  return season.IsSet() ? season.Get() : GetLastLoadedRacePassSeason();
}

bool RacePassDataManager::HasPlayer() { return PlayerInfo::Available() && PlayerInfo::Instance()->userData; }

bool RacePassDataManager::RollOverWhenDue() {
  if (!racePassData || !HasPlayer()) return false;
  const Finally note([this] { NoteSubscription(); });  // last: the old season is paid to who was a subscriber then
  const int season = GetCurrentRacePassSeasonNum(), last = SeasonOfProgress();
  if (season >= last && Record().seasonOfClock >= 0) Record().seasonOfClock = -1;
  if (season == last) return false;
  if (season < last) {  // the clock is wrong now, or was
    const bool returned = ReturnTo(season);
    if (!returned && !ClockHasMovedOn(season)) return false;
  }
  if (SeasonOfProgress() == season) return true;  // he has returned to it
  RacePassSeasonReset(SeasonOfProgress());
  return true;
}

// The stored season has not begun yet, so the clock has been wrong, or is wrong now. Goes back to the latest season
// that the player has really left; when there is none, nothing changes until the clock is right.
bool RacePassDataManager::ReturnTo(int season) {
  const std::optional<int> latest = SeasonsLeft::Latest(Record().left.Get(), season);
  if (!latest) return false;
  const bool had = IsRacePassPremium();
  // The pass that he bought last was for the season of the wrong clock: it is one for that of the right clock as well.
  const std::vector<int> bought = Record().bought;
  if (!bought.empty() && bought.back() == SeasonOfProgress()) Record().bought.Add(season);
  LeaveSeason();
  EnterSeason(*latest);
  SaveFileManager::SaveNow();
  if (had != IsRacePassPremium()) OnRacePassPremiumToggled.Raise(!had);
  return true;
}

// A player's first season may have begun while the clock was ahead. He stays there until the season that the right
// clock then showed is over: this notes it the first time, and tells afterwards whether a later one runs.
bool RacePassDataManager::ClockHasMovedOn(int season) {
  Saved<int>& first = Record().seasonOfClock;
  if (first < 0 && season >= 0) first = season;
  return first >= 0 && first < season;
}

void RacePassDataManager::LeaveSeason() {
  const PlayerData& player = *PlayerInfo::Instance()->userData;
  const LeftSeason now{SeasonOfProgress(), player.RacePassExperience(), player.claimedRacePassItems};
  if (now.season < 0) return;
  Record().left.Change([&](std::vector<LeftSeason>& left) { SeasonsLeft::Keep(left, now); });
}

void RacePassDataManager::EnterSeason(int season) {
  PlayerInfo& player = *PlayerInfo::Instance();
  player.EraseRacePassProgress();
  player.userData->racePassSeason = season;
  if (AssetManager::Available()) LoadData();
  QvPrefs::SetDate(lastLoadedKey, GameClock::UtcNow());
  const std::vector<LeftSeason> left = Record().left;
  const LeftSeason* known = SeasonsLeft::Find(left, season);
  if (!known) return;
  player.userData->claimedRacePassItems = known->claimed;
  player.userData->racePassExperience = known->experience;
  Record().left.Change([&](std::vector<LeftSeason>& all) {
    std::erase_if(all, [&](const LeftSeason& other) { return other.season == season; });
  });
}

// What was reached and not claimed is paid. That has to come first, while track, progress and pass are still those of
// the old season.
void RacePassDataManager::RacePassSeasonReset(int lastTimeLoadedSeason) {
  if (!HasPlayer()) return LogError("RacePassSeasonReset: PlayerInfo is not available!");
  PlayerInfo& player = *PlayerInfo::Instance();
  if (lastTimeLoadedSeason >= 0) {
    std::vector<PlayerInfo::RacePassItemObtained> obtained;
    lastKnownSubscriptionCounts = Record().subscribed;
    if (racePassData)
      for (const RacePassReward& reward : std::vector(racePassData->RacePassRewards))
        if (reward.IsClaimable()) player.ClaimRacePassItem(reward.Id, &obtained);
    lastKnownSubscriptionCounts = false;
    // What another device's store has reported counts for one season: that device may never come back.
    if (!QvPrefs::GetBool(subscribedHereKey, false, onDevice)) Record().subscribed = false;
    OnSeasonPaidOut.Raise(obtained);
  }
  OnRacePassSeasonReset.Raise();
  _seasonResetThisSession = true;
  const bool had = IsRacePassPremium();
  const int season = GetCurrentRacePassSeasonNum();
  if (QvPrefs::GetBool(premiumKey)) {
    Record().bought.Add(GetLastLoadedRacePassSeason());
    QvPrefs::SetBool(premiumKey, false);
  }
  if (SeasonOfProgress() == season)  // a tester restarts it
    SetIsRacePassPremium(false);
  else
    LeaveSeason();
  const int points = player.RacePassExperience();
  EnterSeason(season);
  SaveFileManager::SaveNow();
  if (const bool has = IsRacePassPremium(); had || has) OnRacePassPremiumToggled.Raise(has);
  player.OnRacePassExperienceValueChanged.Raise(player.RacePassExperience() - points, player.RacePassExperience());
}
