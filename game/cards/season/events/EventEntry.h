#pragma once
#include "game/cards/record/player/UserDataInfo.h"

struct EventRewardInfo;
struct SpecialEventInfo;

// The cards that a player takes into an event.
struct EventLineUp {
  std::vector<CardAndLevel> cards;
  std::vector<bool> featured;  // for each card: whether it comes from the event's preset
};

// The rules for entering special events.
struct EventEntry {
  enum class Outcome { Entered, Refused, NoCards, CannotPay };  // Refused: not running, or already entered

  // Builds the player's line-up from one of the event's presets: the one with index `preset`, or a random one for -1.
  // Free slots are filled from the event's cards or the player's line-up. Returns an empty line-up if the event doesn't
  // provide one.
  static EventLineUp BuildLineUp(const SpecialEventInfo& info, int preset = -1);
  static bool SaveLineUp(const SpecialEventInfo& info, int preset = -1);  // builds and saves one

  static bool PaysWithTickets(const SpecialEventInfo& info);
  // Charges the player only if there are cards to play with. The payment and the entry are saved together.
  static Outcome Enter(const SpecialEventInfo& info);
  // Gives the unclaimed reward for the last win, once the event is over or replaced. Returns false if that has to be
  // tried again later.
  static bool GrantLastReward(const SpecialEventInfo& info, const std::vector<EventRewardInfo>& rewards);
  static bool BuyRetry(const SpecialEventInfo& info);  // returns whether the player has paid for a retry
};
