#pragma once
#include "game/cards/record/player/RewardInfos.h"
#include "game/shared/startup/bundles/DataAssets.h"

struct PointEventRewardCatalog {
  std::vector<PointEventRewardInfo> rewards;
};
FIELDS(PointEventRewardCatalog, rewards)

struct PointEventInfo {
  std::string eventName, eventDescription;  // claims are stored by the name: content never renames an event
  int64_t eventStartTimeTicks = 0, eventEndTimeTicks = 0;
  int eventGraphicIndex = 0;
  int eventId = 0;         // names its rewards; as text, the key of the player's points
  bool everyYear = false;  // on the same days as in the year that the data names; its `eventId` is year and month
  std::string firstName;   // the `eventName` of its first year, which players read; empty in that year

  bool IsRunning(int64_t ticks) const { return eventStartTimeTicks < ticks && ticks < eventEndTimeTicks; }
  void MoveToThisYear();  // to the run that is on now or comes next
  void Move(int years);
  const std::string& FirstName() const { return firstName.empty() ? eventName : firstName; }
  std::string EventName() const;  // "LemonWeek" as two words
  std::string EventDescription() const;
};
FIELDS(PointEventInfo, eventName, eventDescription, eventStartTimeTicks, eventEndTimeTicks, eventGraphicIndex, eventId,
       everyYear)

struct PointEventInfos {
  std::vector<PointEventInfo> infos;
  const PointEventInfo& GetActiveEvent() const;  // the first one when none is running; there must be one
};
FIELDS(PointEventInfos, infos)

// The point event of today, its rewards, and how far the player has come. It keeps its event when that is over.
class PointEventInfoHandler {
 public:
  PointEventInfoHandler();

  bool IsEventActive() const { return info.has_value(); }
  const PointEventInfo* Info() const { return info ? &*info : nullptr; }
  const std::vector<PointEventRewardInfo>& Rewards() const { return rewards; }
  int Points() const;
  const PointEventRewardInfo* NextReward() const;     // none when all are reached
  const PointEventRewardInfo& HighestReward() const;  // one for 0 points when none is reached
  int HighestRewardIndex() const;                     // -1 for none
  bool HasCompletedEvent() const { return !NextReward(); }

  bool IsRewardAvailable() const;
  const PointEventRewardInfo* GetReward(int uniqueId) const;  // of several with this id, the last
  bool RequestReward(int uniqueId);
  void TakeAll();          // what he has reached
  static void PayEnded();  // the same, of the events that are over

  Sprite IconSprite() const;
  Sprite BannerSprite() const;
  Sprite TMPSpriteAsset() const;
  SceneObject* GetButtonPrefab() const;
  SceneObject* GetCollectParticlePrefab() const;

  // What the event holds, for the player: a text, or its tag and values.
  std::string RewardString() const;
  std::string RewardLocTag() const;
  std::vector<std::string> RewardFormatValues() const;

 private:
  explicit PointEventInfoHandler(const PointEventInfo& event);
  bool Waits(const PointEventRewardInfo& reward) const;
  int Legendaries() const;
  int Emotes() const;
  std::optional<PointEventInfo> info;
  std::vector<PointEventRewardInfo> rewards;  // the content lists them in order of points
};
