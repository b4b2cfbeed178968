#pragma once
#include "game/cards/record/events/QuestTime.h"

// Special treatment for players who may stop playing or have come back, and when it begins and ends.
struct ChurnData {
  int id = 0;
  bool enabled = false;
  bool experimentChurn = false;  // only for one variant of the experiment:
  int experimentValue = 0;
  std::string startCase;
  bool timeRestricted = false;  // to the time between these, UTC ticks, both included:
  int64_t startTime = 0, endTime = 0;
  int minTrophies = 0, maxTrophies = 0;  // both included
  int churnDays = 0, cooldownDays = 0;
  bool dailyDealChurn = false;  // better daily deals, which only FireChurn and FireChurnPayer have
  bool newCardChurn = false;    // only reported: what gives new cards is the next two
  std::vector<std::string> cardOrigins, cardRarities;  // draws of these give cards that the player does not own
  std::vector<std::string> endCases;                   // end it early,
  std::vector<int> endCaseCount;                       // each after this many reports; 1 where there is no number
};
FIELDS(ChurnData, id, enabled, experimentChurn, experimentValue, startCase, timeRestricted, startTime, endTime,
       minTrophies, maxTrophies, churnDays, cooldownDays, dailyDealChurn, newCardChurn, cardOrigins, cardRarities,
       endCases, endCaseCount)

struct ActiveChurn {
  ChurnData data;
  QuestTime time;                                      // left
  std::optional<std::vector<int>> activeEndCaseCount;  // reports that are still needed
};
FIELDS(ActiveChurn, data, time, activeEndCaseCount)

struct ChurnCooldown {
  int id = 0;
  QuestTime time;  // until that rule may start again
};
FIELDS(ChurnCooldown, id, time)

// What the player's record keeps about these rules.
struct ChurnTracker {
  std::vector<ActiveChurn> activeChurns;
  std::vector<ChurnCooldown> churnCooldowns;
};
FIELDS(ChurnTracker, activeChurns, churnCooldowns)
