#pragma once
#include "game/cards/record/events/EventID.h"
#include "game/cards/record/player/RewardInfos.h"
#include "game/cards/windows/GenericPopup.h"

struct SpecialEventMessage {
  std::string message, icon;  // the icon is a picture of the theme
};
FIELDS(SpecialEventMessage, message, icon)

struct SpecialEventRosterIds {
  std::vector<int> ids;
};
FIELDS(SpecialEventRosterIds, ids)

// A special event: who may enter, what it costs, and which cards it is played with.
struct SpecialEventInfo {
  std::string eventName;
  int eventGraphicIndex = 0;  // its key in SpecialEventsDataHandler, and its picture; below 1: no picture
  std::vector<SpecialEventMessage> eventDescription;
  GenericPopup::TitleColours titleColour = GenericPopup::Blue;
  std::string eventType;  // name of an EventID, which overrides `eventTypeID`
  EventID eventTypeID = EventID::NoEvent;
  std::string uniqueID;  // identifies this run of the event
  int maxEntry = -1;     // below 0: no limit; 0 counts as 1
  int eventCostGems = 0;
  bool allowRetryEvent = false;
  int retryEventCostGems = 0;
  int maxRetries = -1;  // for each entry; below 0: no limit
  bool allowUseTickets = false;
  int eventCostTickets = 0;  // if tickets are allowed, 0 makes the entry free, whatever eventCostGems is
  bool firstEntryFree = false;
  bool collectRewardsEachMatch = false;  // otherwise the player gets only the reward for their last win, at the end
  int totalMatches = 0;
  // The event ends when either is reached. A change doesn't affect players who have already entered.
  int maxWins = 0, maxLoses = 0;
  int arenaUnlock = 0;  // the first arena that offers the event, counted from 0
  bool timeRestricted = false;
  int64_t startTime = 0, endTime = 0;  // ticks
  int64_t previewTime = 0;             // ticks; announced from this time on
  bool hideWhenFinished = false;
  bool everyYear = false;                           // on the same days as in the first year
  bool useEventRoster = false;                      // gives the player a line-up even if there are no `eventRosters`
  bool rosterIncludesInventory = false;             // the player's own cards fill the free slots, not `validEventIds`
  std::vector<int> validEventIds;                   // cards for the slots that a line-up leaves free
  std::vector<SpecialEventRosterIds> eventRosters;  // line-ups; the player gets one of them at random
  int commonLevel = 0, rareLevel = 0, epicLevel = 0, legendaryLevel = 0;
  float critOverride = 0;  // matches don't use this or the next value so far
  int startingResources = 0;
  // Not part of the content: set by MoveToThisYear().
  std::string firstID;  // the `uniqueID` of the first year, which the texts belong to; empty in that year

  void MoveToThisYear();          // moves all times to the current run or the next one
  std::string EventName() const;  // in the player's language, like the description
  std::vector<GenericPopupMessage> EventDescription() const;
  bool EntriesRemaining() const;
  bool IsFree() const;
  bool IsActive() const;
  bool EventOver() const;
  bool RetriesRemaining() const;
  int NumRetriesRemaining() const;  // also 0 if there is no limit
  // The level at which a card plays in this event.
  int GetLevel(const std::string& rarity, int id) const;
};
FIELDS(SpecialEventInfo, eventName, eventGraphicIndex, eventDescription, titleColour, eventType, eventTypeID, uniqueID,
       maxEntry, eventCostGems, allowRetryEvent, retryEventCostGems, maxRetries, allowUseTickets, eventCostTickets,
       firstEntryFree, collectRewardsEachMatch, totalMatches, maxWins, maxLoses, arenaUnlock, timeRestricted, startTime,
       endTime, previewTime, hideWhenFinished, everyYear, useEventRoster, rosterIncludesInventory, validEventIds,
       eventRosters, commonLevel, rareLevel, epicLevel, legendaryLevel, critOverride, startingResources)
