#pragma once
#include "game/shared/analytics/PlayerStat.h"

// Sends the reports of the card game. Each includes the player's trophies, currencies and arena:
//   CardReport::Send("Search", {.counter = "currency_grant", .type = "trophy_road"});
// The `game_mode` of such a grant says what the player got, or paid with a minus: coins, gems, trophies, tickets (for
// an upgrade: experience) and hearts, as in "50_0_0_1_0".
struct CardReport {
  using Values = StandardModule::EventValues;

  // Adds the values of Standing, and as the price the given arena. Without one it is the player's, unless a price is
  // set.
  static void Send(const std::string& name, Values values, std::optional<int> arena = {});
  // Adds trophies, gems, coins, and the free places for chests or -1.
  static Values Standing(Values values);
};
