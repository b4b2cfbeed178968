#pragma once
#include "game/cards/record/player/UserDataInfo.h"

struct EventRewardInfo;
struct SpecialEventInfo;

// The cards that a player takes into an event.
struct EventLineUp {
  std::vector<CardAndLevel> cards;
  std::vector<bool> featured;  // for each card whether the event itself has put it there
};

// Rules of entering special events, for menus, and for the time after a match, when there is no menu.
struct EventEntry {
  enum class Outcome { Entered, Refused, NoCards, CannotPay };

  // One of the event's own line-ups, a random one when `preset` names none; without any, made of its cards or the
  // player's. Empty when the event does not choose the cards itself.
  static EventLineUp BuildLineUp(const SpecialEventInfo& info, int preset = -1);
  static bool GiveLineUp(const SpecialEventInfo& info, int preset = -1);  // the same, stored in the player's record

  static bool PaysWithTickets(const SpecialEventInfo& info);
  // Takes the price only when there are cards to play with. Price and entry are stored in one step.
  static Outcome Enter(const SpecialEventInfo& info);
  // Gives the reward still due for the last win of an event that is over or restarts. False: it needs a connection.
  static bool PayLastWin(const SpecialEventInfo& info, const std::vector<EventRewardInfo>& rewards);
  static bool BuyRetry(const SpecialEventInfo& info);  // false: he can't pay it, or there is none left
};
