#pragma once
#include "game/analytics/PlayerStat.h"

// Reports of the card game say where its player stands:
//   CardReport::Send("Search", {.counter = "currency_grant", .type = "trophy_road"});
struct CardReport {
  using Values = StandardModule::EventValues;

  // Adds all below, and the arena as the price unless there is one.
  static void Send(const std::string& name, Values values);
  // Adds trophies, gems, coins, and the free places for chests or -1.
  static Values Standing(Values values);
};
