#pragma once
#include "game/cards/record/events/QuestTime.h"

// A rule that gives players who may stop playing, or who have come back, special treatment for some days.
struct ChurnData {
  int id = 0;
  bool enabled = false;
  bool experimentChurn = false;  // only for players in one variant of an experiment
  int experimentValue = 0;
  std::string startCase;
  bool timeRestricted = false;  // only from `startTime` to `endTime` (UTC ticks, inclusive)
  int64_t startTime = 0, endTime = 0;
  int minTrophies = 0, maxTrophies = 0;  // inclusive
  int churnDays = 0, cooldownDays = 0;
  bool dailyDealChurn = false;  // better daily deals; only for FireChurn and FireChurnPayer
  bool newCardChurn = false;    // only for reports: the next two fields decide about new cards
  // Cards of these rarities from these chests are ones that the player doesn't own yet.
  std::vector<std::string> cardOrigins, cardRarities;
  std::vector<std::string> endCases;  // names of ChurnEndCase; any of these ends the rule early
  std::vector<int> endCaseCount;      // how often each of them must occur; 1 if there is no number
};
FIELDS(ChurnData, id, enabled, experimentChurn, experimentValue, startCase, timeRestricted, startTime, endTime,
       minTrophies, maxTrophies, churnDays, cooldownDays, dailyDealChurn, newCardChurn, cardOrigins, cardRarities,
       endCases, endCaseCount)

struct ActiveChurn {
  ChurnData data;
  QuestTime time;                                      // until the rule ends
  std::optional<std::vector<int>> activeEndCaseCount;  // how often each end case must still occur
};
FIELDS(ActiveChurn, data, time, activeEndCaseCount)

struct ChurnCooldown {
  int id = 0;
  QuestTime time;  // until that rule may start again
};
FIELDS(ChurnCooldown, id, time)

// What the save data contains about these rules.
struct ChurnTracker {
  std::vector<ActiveChurn> activeChurns;
  std::vector<ChurnCooldown> churnCooldowns;
};
FIELDS(ChurnTracker, activeChurns, churnCooldowns)
