#pragma once
#include "game/cards/record/player/RewardInfos.h"
#include "game/shared/startup/bundles/DataAssets.h"

struct PointEventRewardCatalog {
  std::vector<PointEventRewardInfo> rewards;
};
FIELDS(PointEventRewardCatalog, rewards)

// A point event: for some days, players collect points in matches, and points unlock rewards.
struct PointEventInfo {
  std::string eventName, eventDescription;  // claims are saved by name, so never rename an event
  int64_t eventStartTimeTicks = 0, eventEndTimeTicks = 0;
  int eventGraphicIndex = 0;
  int eventId = 0;           // selects its rewards; as text, the key of the player's points
  bool everyYear = false;    // on the same days; the content has those of the first year
  std::string originalName;  // the first year's `eventName`, which players always see; empty in the first year

  bool IsRunning(int64_t ticks) const { return eventStartTimeTicks < ticks && ticks < eventEndTimeTicks; }
  void MoveToThisYear();  // to its current run or, if there is none, the next one
  void Move(int years);
  const std::string& OriginalName() const { return originalName.empty() ? eventName : originalName; }
  std::string EventName() const;  // splits "LemonWeek" into two words
  std::string EventDescription() const;
};
FIELDS(PointEventInfo, eventName, eventDescription, eventStartTimeTicks, eventEndTimeTicks, eventGraphicIndex, eventId,
       everyYear)

struct PointEventInfos {
  std::vector<PointEventInfo> infos;
  const PointEventInfo& GetActiveEvent() const;  // the first one if none is running; throws if `infos` is empty
};
FIELDS(PointEventInfos, infos)

// The current point event, its rewards, and the player's progress. Keeps that event even after it is over.
class PointEventInfoHandler {
 public:
  PointEventInfoHandler();

  bool IsEventActive() const { return info.has_value(); }  // also after its end
  const PointEventInfo* Info() const { return info ? &*info : nullptr; }
  const std::vector<PointEventRewardInfo>& Rewards() const { return rewards; }
  int Points() const;
  const PointEventRewardInfo* NextReward() const;     // null if all are reached
  const PointEventRewardInfo& HighestReward() const;  // a reward for 0 points if none is reached
  int HighestRewardIndex() const;                     // −1 if none is reached
  bool HasCompletedEvent() const { return !NextReward(); }

  bool IsRewardAvailable() const;
  const PointEventRewardInfo* GetReward(int uniqueId) const;  // the last one with this id
  bool RequestReward(int uniqueId);
  void ClaimReached();       // all reached rewards
  static void ClaimEnded();  // the same for events that are over

  Sprite IconSprite() const;
  Sprite BannerSprite() const;
  Sprite TMPSpriteAsset() const;
  SceneObject* GetButtonPrefab() const;
  SceneObject* GetCollectParticlePrefab() const;

  // A summary of the rewards: in English, or as a text tag with its values.
  std::string RewardString() const;
  std::string RewardLocTag() const;
  std::vector<std::string> RewardFormatValues() const;

 private:
  explicit PointEventInfoHandler(const PointEventInfo& event);
  bool IsClaimable(const PointEventRewardInfo& reward) const;
  int Legendaries() const;  // in all rewards
  int Emotes() const;
  std::optional<PointEventInfo> info;
  std::vector<PointEventRewardInfo> rewards;  // ordered by points, as in the content
};
