#pragma once
#include "game/cards/collection/lineup/RosterSection.h"
#include "game/cards/record/events/SpecialEventInfo.h"
#include "game/cards/windows/QvWindow.h"

// Shows the player's line-up for an event, at the top of the event's window.
class EventRosterSection : public RosterSection {
 public:
  const ::Roster* Roster() const override;
  void OnStart() override { CreateSlots(/*inEventRoster*/ true); }
  MEMBERS(EventRosterSection, RosterSection)
};

// Lets the player change their line-up for an event. At most one window is open. Not used so far: our events have
// line-ups of their own.
class EventRosterInventory : public QvWindow {
 public:
  Ref<SceneObject> contentContainer, swapContainer;
  Ref<EventRosterSection> rosterSection;

  static EventRosterInventory* Instance();  // null while it is closed
  void Initialize(int eventTypeId, const SpecialEventInfo& info);
  void UpdateEventRoster();
  void CardSwapped(const PlayerInfoStatic& playerInfo, int rosterSlot);
  bool IsPlayerInEventRoster(int id, int slot = -1) const;  // slot −1: any slot
  bool IsPlayerEventLocked(int id) const;                   // the event itself chose the card

  const Roster& EventRoster() const { return eventRoster; }  // all types of cards are one group, "Tower"
  EventID CurrentEvent() const { return eventID; }
  const SpecialEventInfo& EventInfo() const { return eventInfo; }

  void OnCreate() override;
  void OnStart() override;
  MEMBERS(EventRosterInventory, QvWindow, contentContainer, swapContainer, rosterSection)

 private:
  Roster eventRoster;
  EventID eventID = EventID::NoEvent;
  SpecialEventInfo eventInfo;
};
