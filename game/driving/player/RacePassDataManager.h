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

enum class RacePassItemTier { Free, RacePass };  // the track for everybody, and that of the premium pass

// What a level of the season's pass gives on one of its two tracks.
struct RacePassReward {
  int Id = 0;         // the same for a level's reward in every season
  int UnlocksAt = 0;  // completed levels
  ::RacePassItemTier RacePassItemTier = ::RacePassItemTier::Free;
  std::vector<ResourceItem> Rewards;  // all are given, but the track shows the first alone

  bool IsClaimed() const;
  bool IsClaimable() const;
};
FIELDS(RacePassReward, Id, UnlocksAt, RacePassItemTier, Rewards)

struct RacePassSeasonRewards {
  std::vector<RacePassReward> RacePassRewards;  // of both tracks, the season's car last
};
FIELDS(RacePassSeasonRewards, RacePassRewards)

struct RacePassDataSO {
  int version = 0;
  // They take turns by the season's number. One more here would change the track of the season that runs, and what has
  // been claimed would count for other rewards: add it only together with the season from which it counts.
  std::vector<RacePassSeasonRewards> Seasons;
  const RacePassSeasonRewards& OfSeason(int season) const;  // counted from 0; the first two share a track
};
FIELDS(RacePassDataSO, version, Seasons)

// The race pass: a track of rewards that restarts every 14 days. When a season is over, its manager hands out what the
// player had earned and not claimed, and takes him back to level 1.
class RacePassDataManager : public StrictSingleton<RacePassDataManager>, public Tandrel::IEventNotifiable {
 public:
  static const DateTime RACE_PASS_FIRST_SEASON;
  std::optional<RacePassSeasonRewards> racePassData;  // of the season that runs; none until it is loaded

  Event<bool> OnRacePassPremiumToggled;  // the player has gained or lost the premium pass
  static OutcomeEvent<> OnRacePassSeasonReset, OnInitialized;
  // What the player had earned but not taken in the season that ended.
  static inline Event<const std::vector<PlayerInfo::RacePassItemObtained>&> OnSeasonPaidOut;

  // The premium pass: bought for this season, or part of a VIP subscription
  bool IsRacePassPremium() const;
  static bool PlayerHasPass() { return Available() && Instance()->IsRacePassPremium(); }
  bool HasBoughtPass() const;  // for the player's season; a subscriber may have none
  void SetIsRacePassPremium(bool bought);
  void ActivateRacePassPremium();
  void DeactivateRacePassPremium();

  // Rewards of the season. None while no season is loaded.
  const RacePassReward* GetRacePassData(int racePassId);
  std::vector<RacePassReward>* GetAllRacePassRewards();
  std::vector<RacePassReward> GetFreeRacePassRewards() { return OfTier(RacePassItemTier::Free); }
  std::vector<RacePassReward> GetVIPRacePassRewards() { return OfTier(RacePassItemTier::RacePass); }
  int GetRewardLevelInTier(int racePassId) const;  // its position on its track; −1 without a season
  int GetMaxTierOfRacePass() const;
  bool HasClaimableReward();
  std::shared_ptr<Texture> GetSeasonCarRewardSprite();  // the picture of the car that ends the premium track
  // Shows the text of that tag, which promises this car; to who has it already, what a second one is good for.
  void PromiseSeasonCar(LocalizedText* words, const std::string& tag);

  // Buying a level with diamonds
  bool CanPurchaseRacePassTier() const;
  void PurchaseRacePassTier();

  // Seasons, counted from 0
  int RacePassSeasonFromDateTime(DateTime time) const;
  int GetCurrentRacePassSeasonNum() const;
  int GetLastLoadedRacePassSeason() const;
  TimeSpan GetTimeUntilSeasonReset() const;
  static std::string SeasonName();                     // "Season 12"; the first one while no pass is known
  static std::string TimeLeftText();                   // until the season ends, "03d 05h 12m"
  bool RollOverWhenDue();                              // tells whether a new season has begun for the player
  void RacePassSeasonReset(int lastTimeLoadedSeason);  // negative: the player has had none

  void OnStart() override;
  void OnEventHappend(Tandrel::EventType eType) override;
  MEMBERS(RacePassDataManager, Component)

 private:
  bool Initialize();
  bool LoadData();
  static bool HasPlayer();
  int SeasonOfProgress() const;
  bool ReturnTo(int season);
  bool ClockHasMovedOn(int season);
  void LeaveSeason();
  void EnterSeason(int season);
  void NoteSubscription();
  std::vector<RacePassReward> OfTier(RacePassItemTier tier);
  const CarDataInfo* SeasonCar();

  static inline bool _seasonResetThisSession = false;
};
