#pragma once
#include "game/shared/analytics/PlayerStat.h"

// Sends the analytics reports of the card game, each with the player's trophies, currencies and arena:
//   CardReport::Send("Search", {.counter = "currency_grant", .type = "trophy_road"});
// In a "currency_grant", `game_mode` lists how much the player got of each: coins, gems, trophies, tickets (for an
// upgrade: experience) and season pass points, as in "50_0_0_1_0". What they paid is negative.
struct CardReport {
  using Values = StandardModule::EventValues;

  // Adds the values of WithPlayerStatus(), and the arena as `price`. If no arena is given and `price` is not set, the
  // player's arena is used.
  static void Send(const std::string& name, Values values, std::optional<int> arena = {});
  // Adds trophies, gems, coins, and the number of free chest slots (-1 if unknown).
  static Values WithPlayerStatus(Values values);
};
