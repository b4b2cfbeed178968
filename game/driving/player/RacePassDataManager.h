#pragma once
#include "engine/base/DateTime.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/shared/core/EventManager.h"
#include "game/shared/core/OutcomeEvent.h"

namespace engine {
class Texture;
}

class LocalizedText;
struct CarDataInfo;

enum class RacePassItemTier {
  Free,     // on the track for everybody
  RacePass  // on the track for owners of the premium pass
};

// The reward for one level of the season pass, on one of its two tracks.
struct RacePassReward {
  int Id = 0;         // a level's reward has the same id in every season
  int UnlocksAt = 0;  // completed levels
  ::RacePassItemTier RacePassItemTier = ::RacePassItemTier::Free;
  std::vector<ResourceItem> Rewards;  // all are given, but the track only shows the first

  bool IsClaimed() const;
  bool IsClaimable() const;
};
FIELDS(RacePassReward, Id, UnlocksAt, RacePassItemTier, Rewards)

struct RacePassSeasonRewards {
  std::vector<RacePassReward> RacePassRewards;  // both tracks; the last premium reward is the season's car
};
FIELDS(RacePassSeasonRewards, RacePassRewards)

struct RacePassDataSO {
  int version = 0;
  // Seasons use these in turn. One more would give the current season other rewards, some of them marked as claimed
  // already, so it must only take effect in a later season.
  std::vector<RacePassSeasonRewards> Seasons;
  const RacePassSeasonRewards& OfSeason(int season) const;  // counted from 0; the first two have the same rewards
};
FIELDS(RacePassDataSO, version, Seasons)

// Manages the season pass, which the game's texts call the race pass. It has two tracks of rewards, and restarts every
// 14 days. After each season the player gets all earned but unclaimed rewards, and returns to level 1.
class RacePassDataManager : public StrictSingleton<RacePassDataManager>, public Tandrel::IEventNotifiable {
 public:
  static const DateTime RACE_PASS_FIRST_SEASON;
  std::optional<RacePassSeasonRewards> racePassData;  // of the player's season; empty until it is loaded

  Event<bool> OnRacePassPremiumToggled;  // whether the player has the premium pass; also raised without a change
  static OutcomeEvent<> OnRacePassSeasonReset, OnInitialized;
  // Passes the rewards that the player had earned but not claimed in the season that ended.
  static inline Event<const std::vector<PlayerInfo::RacePassItemObtained>&> OnSeasonPaidOut;

  // The premium pass: bought for this season, or included in a VIP subscription
  bool IsRacePassPremium() const;
  static bool PlayerHasPass() { return Available() && Instance()->IsRacePassPremium(); }
  bool HasBoughtPass() const;  // for the player's season; a subscriber has the premium pass without buying it
  void SetIsRacePassPremium(bool bought);  // without raising an event, unlike the next two
  void ActivateRacePassPremium();
  void DeactivateRacePassPremium();

  // Rewards of the season. Empty or null while no season is loaded.
  const RacePassReward* GetRacePassData(int racePassId);
  std::vector<RacePassReward>* GetAllRacePassRewards();
  std::vector<RacePassReward> GetFreeRacePassRewards() { return RewardsOfTrack(RacePassItemTier::Free); }
  std::vector<RacePassReward> GetVIPRacePassRewards() { return RewardsOfTrack(RacePassItemTier::RacePass); }
  int GetRewardLevelInTier(int racePassId) const;  // index on its track; −1 if there is no such reward
  int GetMaxTierOfRacePass() const;                // number of levels
  bool HasClaimableReward();
  std::shared_ptr<Texture> GetSeasonCarRewardSprite();  // the car at the end of the premium track
  // Shows the text `tag`, which promises the season's car. If the player owns it, says what a second one is good for.
  void ShowSeasonCarText(LocalizedText* words, const std::string& tag);

  // Buying a level with diamonds
  bool CanPurchaseRacePassTier() const;
  void PurchaseRacePassTier();

  // Seasons, counted from 0
  int RacePassSeasonFromDateTime(DateTime time) const;
  int GetCurrentRacePassSeasonNum() const;
  int GetLastLoadedRacePassSeason() const;
  TimeSpan GetTimeUntilSeasonReset() const;
  static std::string SeasonName();    // "Season 12", or "Season 1" if there is no RacePassDataManager
  static std::string TimeLeftText();  // until the season ends, "03d 05h 12m"
  bool StartNewSeasonIfDue();         // returns whether the player's season has changed
  // Pays out the player's season, unless `lastTimeLoadedSeason` is negative, and starts the current one.
  void RacePassSeasonReset(int lastTimeLoadedSeason);

  void OnStart() override;
  void OnEventHappend(Tandrel::EventType eType) override;
  MEMBERS(RacePassDataManager, Component)

 private:
  bool Initialize();
  bool LoadData();
  static bool HasSaveData();
  int PlayerSeason() const;
  bool IsSeasonOver(int season);
  bool ReturnToSeason(int season);
  void SaveSeasonProgress();
  void EnterSeason(int season);
  void UpdateSubscription();
  std::vector<RacePassReward> RewardsOfTrack(RacePassItemTier tier);
  const CarDataInfo* SeasonCar();

  static inline bool _seasonResetThisSession = false;
};
