#pragma once
#include "game/cards/collection/lineup/RosterSection.h"
#include "game/cards/record/events/SpecialEventInfo.h"
#include "game/cards/windows/QvWindow.h"

// The cards that a player takes into an event, at the head of its window.
class EventRosterSection : public RosterSection {
 public:
  const ::Roster* Roster() const override;
  void OnStart() override { MakePlaces(true); }
  MEMBERS(EventRosterSection, RosterSection)
};

// The window in which a player changes the cards that he takes into an event. There is one at most. Not used so
// far: our events bring line-ups of their own.
class EventRosterInventory : public QvWindow {
 public:
  Ref<SceneObject> contentContainer, swapContainer;
  Ref<EventRosterSection> rosterSection;

  static EventRosterInventory* Instance();  // none while it is closed
  void Initialize(int id, const SpecialEventInfo& info);
  void UpdateEventRoster();
  void CardSwapped(const PlayerInfoStatic& playerInfo, int rosterSlot);
  bool IsPlayerInEventRoster(int id, int slot = -1) const;
  bool IsPlayerEventLocked(int id) const;  // the event itself has put it there

  const Roster& EventRoster() const { return eventRoster; }  // all kinds are one group, "Tower"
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
