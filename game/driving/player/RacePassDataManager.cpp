#include "game/driving/player/RacePassDataManager.h"

#include "game/driving/player/PlayerData.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/OtherSeasons.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/LocalizedText.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(RacePassDataManager)

namespace {

constexpr int seasonDays = 14;  // must never change, because save data contains season numbers
constexpr const char* lastLoadedKey = "_lastLoadedRacePassTime";
constexpr const char* premiumKey = "IsRacePassPremium";  // of older versions: the pass of the season loaded last

// Whether the store on this device last reported a subscription. Not synced, unlike PassSaveData, since the stores on
// other devices may not know about the subscription.
constexpr const char* subscribedHereKey = "racePassSubscribedHere";
constexpr bool onDevice = true;

// The player's progress in a season other than the current one.
struct LeftSeason {
  int season = 0, experience = 0;
  std::vector<int> claimed;
};
FIELDS(LeftSeason, season, experience, claimed)

// In the same file as the player's progress, so that both are saved together.
struct PassSaveData {
  SavedObject<std::vector<int>> bought{"racePassesBought", Saving::Now};                 // season numbers
  SavedObject<std::vector<LeftSeason>> pastSeasons{"racePassSeasonsLeft", Saving::Now};  // most recent last
  // The last report of a store that knows about the subscription.
  Saved<bool> subscribed{"racePassSubscribed", Saving::Now};
  // The clock's season when it was first behind the player's; −1 if it isn't behind.
  Saved<int> seasonOfClock{"racePassSeasonOfClock", Saving::Later, -1};
};
PassSaveData& Record() {
  static PassSaveData record;
  return record;
}

bool paidOutAsSubscriber = false;  // set while paying out a season in which the player was subscribed

int TierCost() { return Remote().RacePassTierPurchaseDiamondCost; }

OutcomeEvent<>::Outcome OutcomeIf(bool happened) {
  if (!happened) return {};
  return std::tuple<>();
}

}  // namespace

// Season numbers are counted from here, so this must never change either.
const DateTime RacePassDataManager::RACE_PASS_FIRST_SEASON{2025, 3, 16};

OutcomeEvent<> RacePassDataManager::OnRacePassSeasonReset([] { return OutcomeIf(_seasonResetThisSession); });
OutcomeEvent<> RacePassDataManager::OnInitialized([] { return OutcomeIf(Available() && Instance()->racePassData); });

// Startup

void RacePassDataManager::OnStart() {
  StrictSingleton::OnStart();
  Tandrel::EventManager::Instance()->AddListener(this);
  Initialize();
  Run([this]() -> Routine {
    co_await Purchaser::WaitForLoad();
    StartNewSeasonIfDue();
    co_await Until([] { return Purchaser::IsInitialized(); });
    UpdateSubscription();
  });
  if (Purchaser::instance) Purchaser::instance->onItemPurchased.Add(this, &RacePassDataManager::UpdateSubscription);
}

void RacePassDataManager::OnEventHappend(Tandrel::EventType eType) {
  if (eType != Tandrel::EventType::GarageLoaded) return;
  Initialize();
  StartNewSeasonIfDue();
}

bool RacePassDataManager::Initialize() {
  if (racePassData || !HasSaveData() || !PlayerInfo::IsTutorialShown() || !LoadData()) return false;
  OnInitialized.Raise();
  return true;
}

// Loads the rewards of the player's season, even if the next one has begun, so that they get what they were promised.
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
  racePassData = data.OfSeason(PlayerSeason());
  return true;
}

const RacePassSeasonRewards& RacePassDataSO::OfSeason(int season) const {
  return Seasons.at(size_t(std::max(season, 1) - 1) % Seasons.size());
}

// The premium pass

bool RacePassDataManager::IsRacePassPremium() const {
  return ThisRun().isVip || ThisRun().isVipPremium || paidOutAsSubscriber || HasBoughtPass();
}

bool RacePassDataManager::HasBoughtPass() const {
  if (!HasSaveData()) return false;
  const int season = PlayerSeason();
  return Contains(Record().bought, season) || (QvPrefs::GetBool(premiumKey) && GetLastLoadedRacePassSeason() == season);
}

// If a new season has begun, but the player hasn't been moved to it yet, the pass is for the new season.
void RacePassDataManager::SetIsRacePassPremium(bool bought) {
  if (!HasSaveData()) return LogError("[RacePassDataManager] The pass of nobody cannot be changed.");
  const int season = std::max(PlayerSeason(), GetCurrentRacePassSeasonNum());
  Record().bought.Change([&](std::vector<int>& seasons) {
    std::erase(seasons, season);
    if (bought) seasons.push_back(season);
  });
  if (!bought) QvPrefs::SetBool(premiumKey, false);
}

// A subscriber can buy the pass, too. It has no effect until the subscription ends.
void RacePassDataManager::ActivateRacePassPremium() {
  StartNewSeasonIfDue();
  const bool wasPremium = IsRacePassPremium();
  SetIsRacePassPremium(true);
  SaveFileManager::SaveNow();
  if (!wasPremium) OnRacePassPremiumToggled.Raise(true);
}

void RacePassDataManager::DeactivateRacePassPremium() {
  if (!IsRacePassPremium()) return;
  SetIsRacePassPremium(false);
  SaveFileManager::SaveNow();
  OnRacePassPremiumToggled.Raise(false);
}

// Only the store knows whether the player is subscribed, and it may answer late.
void RacePassDataManager::UpdateSubscription() {
  const bool subscribed = ThisRun().isVipPremium;
  if (!Purchaser::IsInitialized() || !HasSaveData()) return;
  const bool wasSubscribedHere = QvPrefs::GetBool(subscribedHereKey, false, onDevice);
  if (subscribed != wasSubscribedHere) QvPrefs::SetBool(subscribedHereKey, subscribed, onDevice);
  if (!subscribed && !wasSubscribedHere) return;  // a store that never knew the subscription can't say that it ended
  if (Record().subscribed == subscribed) return;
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
  if (const std::vector<RacePassReward>* allRewards = GetAllRacePassRewards())
    for (const RacePassReward& reward : *allRewards)
      if (reward.Id == racePassId) return &reward;
  return nullptr;
}

std::vector<RacePassReward> RacePassDataManager::RewardsOfTrack(RacePassItemTier tier) {
  std::vector<RacePassReward> rewards;
  if (const std::vector<RacePassReward>* allRewards = GetAllRacePassRewards())
    for (const RacePassReward& reward : *allRewards)
      if (reward.RacePassItemTier == tier) rewards.push_back(reward);
  return rewards;
}

int RacePassDataManager::GetRewardLevelInTier(int racePassId) const {
  if (!racePassData) return -1;
  const std::vector<RacePassReward>& allRewards = racePassData->RacePassRewards;
  const auto wanted = std::find_if(allRewards.begin(), allRewards.end(),
                                   [&](const RacePassReward& reward) { return reward.Id == racePassId; });
  if (wanted == allRewards.end()) return -1;
  return int(std::count_if(allRewards.begin(), allRewards.end(), [&](const RacePassReward& reward) {
    return reward.RacePassItemTier == wanted->RacePassItemTier && reward.UnlocksAt < wanted->UnlocksAt;
  }));
}

bool RacePassDataManager::HasClaimableReward() {
  const std::vector<RacePassReward>* allRewards = GetAllRacePassRewards();
  return allRewards && std::any_of(allRewards->begin(), allRewards->end(), std::mem_fn(&RacePassReward::IsClaimable));
}

int RacePassDataManager::GetMaxTierOfRacePass() const {
  int last = 0;
  if (racePassData)
    for (const RacePassReward& reward : racePassData->RacePassRewards) last = std::max(last, reward.UnlocksAt);
  return last;
}

const CarDataInfo* RacePassDataManager::SeasonCar() {
  const auto fail = [](const std::string& why) {
    LogError("{}", why);
    return nullptr;
  };
  if (!CarDataManager::Available()) return fail("GetSeasonCarRewardSprite: CarDataManager is not available!");

  const RacePassReward* last = nullptr;
  if (const std::vector<RacePassReward>* allRewards = GetAllRacePassRewards())
    for (const RacePassReward& reward : *allRewards)
      if (reward.RacePassItemTier == RacePassItemTier::RacePass) last = &reward;
  if (!last) return fail("Can't get image of race pass premium car reward!");

  const auto car = std::find_if(last->Rewards.begin(), last->Rewards.end(),
                                [](const ResourceItem& item) { return item.rType == ResourceType::Car; });
  if (car == last->Rewards.end()) return fail("Last Premium Reward is not a car!");
  const CarDataInfo* info = CarDataManager::Instance()->GetCarData(car->value);
  if (!info) return fail(fmt::format("Cannot retrieve car data info! no such car with id: {} exists!", car->value));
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

// Seasons repeat their rewards, so the same car is offered again after some weeks.
void RacePassDataManager::ShowSeasonCarText(LocalizedText* words, const std::string& tag) {
  const CarDataInfo* car = words && HasSaveData() ? SeasonCar() : nullptr;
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
  return int((time - RACE_PASS_FIRST_SEASON).ticks / (seasonDays * TimeSpan::perDay));
}

int RacePassDataManager::GetCurrentRacePassSeasonNum() const { return RacePassSeasonFromDateTime(GameClock::UtcNow()); }

int RacePassDataManager::GetLastLoadedRacePassSeason() const {
  return RacePassSeasonFromDateTime(QvPrefs::GetDate(lastLoadedKey, DateTime()));
}

TimeSpan RacePassDataManager::GetTimeUntilSeasonReset() const {
  constexpr int64_t length = seasonDays * TimeSpan::perDay;
  return {length - (GameClock::UtcNow() - RACE_PASS_FIRST_SEASON).ticks % length};
}

std::string RacePassDataManager::SeasonName() {
  const RacePassDataManager* pass = IfAvailable();
  // If the clock shows an earlier season than the player's, the clock is wrong.
  return Say("Season {0}", pass ? std::max(pass->PlayerSeason(), pass->GetCurrentRacePassSeasonNum()) + 1 : 1);
}
std::string RacePassDataManager::TimeLeftText() {
  const RacePassDataManager* pass = IfAvailable();
  return StandardModule::ExtensionMethods::DaysHoursMinutes(pass ? pass->GetTimeUntilSeasonReset() : TimeSpan());
}

// Older save data doesn't contain the player's season, only the date when the pass was last loaded.
int RacePassDataManager::PlayerSeason() const {
  const Saved<int>& season = PlayerInfo::Instance()->userData->racePassSeason;
  return season.IsSet() ? season.Get() : GetLastLoadedRacePassSeason();
}

bool RacePassDataManager::HasSaveData() { return PlayerInfo::Available() && PlayerInfo::Instance()->userData; }

bool RacePassDataManager::StartNewSeasonIfDue() {
  if (!racePassData || !HasSaveData()) return false;
  const auto noProgress = SavedKey::WithoutProgress();
  // Done last, since the old season's rewards depend on the old subscription state.
  const Finally update([this] { UpdateSubscription(); });
  const int season = GetCurrentRacePassSeasonNum();
  const bool hasReturned = season < PlayerSeason() && ReturnToSeason(season);
  if (!hasReturned && !IsSeasonOver(season)) return false;
  if (PlayerSeason() != season) RacePassSeasonReset(PlayerSeason());
  return true;
}

// Whether the player's season is over when the clock shows `season`. If an earlier clock was ahead, the player's season
// hasn't begun yet. It then ends with the season that the correct clock showed first, which is saved.
bool RacePassDataManager::IsSeasonOver(int season) {
  Saved<int>& seasonOfClock = Record().seasonOfClock;
  const int own = PlayerSeason();
  if (season >= own && seasonOfClock >= 0) seasonOfClock = -1;
  if (season < own && season >= 0 && seasonOfClock < 0) seasonOfClock = season;
  const int endsAfter = seasonOfClock >= 0 ? seasonOfClock.Get() : own;
  return season > endsAfter;
}

// The player's season hasn't begun yet, so the clock is wrong now, or was wrong before. Returns to the latest season up
// to `season` in which the player made progress. If there is none, returns false and changes nothing.
bool RacePassDataManager::ReturnToSeason(int season) {
  const std::optional<int> latest = OtherSeasons::Latest(Record().pastSeasons.Get(), season);
  if (!latest) return false;
  const bool hadPass = IsRacePassPremium();
  // The last pass was bought for the season of the wrong clock, so it also counts for the correct season. Such a copy
  // follows a later season in the list, and isn't copied again.
  const std::vector<int> bought = Record().bought;
  const bool isCopy = bought.size() > 1 && bought[bought.size() - 2] > bought.back();
  if (!bought.empty() && bought.back() == PlayerSeason() && !isCopy) Record().bought.Add(season);
  EnterSeason(*latest);
  SaveFileManager::SaveNow();
  if (const bool hasPass = IsRacePassPremium(); hasPass != hadPass) OnRacePassPremiumToggled.Raise(hasPass);
  return true;
}

void RacePassDataManager::SaveSeasonProgress() {
  const PlayerData& player = *PlayerInfo::Instance()->userData;
  const LeftSeason now{PlayerSeason(), player.RacePassExperience(), player.claimedRacePassItems};
  if (now.season < 0) return;
  Record().pastSeasons.Change([&](std::vector<LeftSeason>& pastSeasons) { OtherSeasons::Keep(pastSeasons, now); });
}

void RacePassDataManager::EnterSeason(int season) {
  PlayerInfo& player = *PlayerInfo::Instance();
  std::optional<LeftSeason> known;
  // First, to make room in the list for the season that the player leaves.
  Record().pastSeasons.Change([&](std::vector<LeftSeason>& others) {
    if (const LeftSeason* found = OtherSeasons::Find(others, season)) known = *found;
    std::erase_if(others, [&](const LeftSeason& other) { return other.season == season; });
  });
  if (PlayerSeason() != season) SaveSeasonProgress();
  if (known) {
    player.userData->claimedRacePassItems = known->claimed;
    player.userData->racePassExperience = known->experience;
  } else {
    player.EraseRacePassProgress();
  }
  player.userData->racePassSeason = season;
  if (AssetManager::Available()) LoadData();
  QvPrefs::SetDate(lastLoadedKey, GameClock::UtcNow());
}

// First pays out unclaimed rewards, while progress and pass are still those of the old season.
void RacePassDataManager::RacePassSeasonReset(int lastTimeLoadedSeason) {
  if (!HasSaveData()) return LogError("RacePassSeasonReset: PlayerInfo is not available!");
  PlayerInfo& player = *PlayerInfo::Instance();
  if (lastTimeLoadedSeason >= 0) {
    std::vector<PlayerInfo::RacePassItemObtained> obtained;
    paidOutAsSubscriber = Record().subscribed;
    if (racePassData)
      for (const RacePassReward& reward : std::vector(racePassData->RacePassRewards))
        if (reward.IsClaimable()) player.ClaimRacePassItem(reward.Id, &obtained);
    paidOutAsSubscriber = false;
    // A subscription reported by another device only counts for one season, since that device may never be used again.
    if (!QvPrefs::GetBool(subscribedHereKey, false, onDevice)) Record().subscribed = false;
    OnSeasonPaidOut.Raise(obtained);
  }
  OnRacePassSeasonReset.Raise();
  _seasonResetThisSession = true;
  const bool hadPass = IsRacePassPremium();
  const int season = GetCurrentRacePassSeasonNum();
  if (QvPrefs::GetBool(premiumKey)) {  // saved by an older version
    Record().bought.Add(GetLastLoadedRacePassSeason());
    QvPrefs::SetBool(premiumKey, false);
  }
  if (PlayerSeason() == season) SetIsRacePassPremium(false);  // a tester restarts the season
  const int points = player.RacePassExperience();
  EnterSeason(season);
  SaveFileManager::SaveNow();
  if (const bool hasPass = IsRacePassPremium(); hadPass || hasPass) OnRacePassPremiumToggled.Raise(hasPass);
  player.OnRacePassExperienceValueChanged.Raise(player.RacePassExperience() - points, player.RacePassExperience());
}
