#pragma once
#include "game/cardgame/store/events/SpecialEventInfo.h"
#include "game/ui/windows/QvWindow.h"

struct PlayerInfoStatic;

// The window in which a player changes the cards that he takes into an event. There is one at most.
class EventRosterInventory : public QvWindow {
 public:
  static EventRosterInventory* Instance();  // none while it is closed
  void Initialize(int id, const SpecialEventInfo& info);
  void UpdateEventRoster();
  void CardSwapped(const PlayerInfoStatic& playerInfo, int rosterSlot);
  bool IsPlayerInEventRoster(int id, int slot = -1) const;
  bool IsPlayerEventLocked(int id) const;  // the event itself has put it there

  const OrderedMap<std::string, std::vector<const PlayerInfoStatic*>>& EventRoster() const { return eventRoster; }
  EventID CurrentEvent() const { return eventID; }
  const SpecialEventInfo& EventInfo() const { return eventInfo; }
  MEMBERS(EventRosterInventory, QvWindow)

 private:
  OrderedMap<std::string, std::vector<const PlayerInfoStatic*>> eventRoster;  // by kind of card
  EventID eventID = EventID::NoEvent;
  SpecialEventInfo eventInfo;
};
