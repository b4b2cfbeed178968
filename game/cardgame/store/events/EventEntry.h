#pragma once
#include "game/cardgame/record/player/UserDataInfo.h"

struct EventRewardInfo;
struct SpecialEventInfo;

// The cards that a player takes into an event.
struct EventLineUp {
  std::vector<CardAndLevel> cards;
  std::vector<bool> featured;  // for each card whether the event itself has put it there
};

// Rules of entering special events, for menus and for what goes on after a match, when there is no menu.
struct EventEntry {
  enum class Outcome { Entered, Refused, NoCards, CannotPay };

  // By one of the event's own line-ups, drawn when `preset` names none of them; else from its cards or the player's.
  // Empty when the event leaves the choice to somebody else.
  static EventLineUp BuildLineUp(const SpecialEventInfo& info, int preset = -1);
  static bool GiveLineUp(const SpecialEventInfo& info, int preset = -1);  // the same, into the player's record

  static bool PaysWithTickets(const SpecialEventInfo& info);
  // Takes the price only for what can be played. Price and entry go into the record within one frame.
  static Outcome Enter(const SpecialEventInfo& info);
  // What the last win still owes, of an event that has ended or begins anew. False: it waits for a connection.
  static bool PayLastWin(const SpecialEventInfo& info, const std::vector<EventRewardInfo>& rewards);
  static bool BuyRetry(const SpecialEventInfo& info);  // false: he can't pay it, or there is none left
};
