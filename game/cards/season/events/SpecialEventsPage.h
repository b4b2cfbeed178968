#pragma once
#include "engine/interface/Text.h"
#include "game/cards/menus/Notifiable.h"
#include "game/cards/record/events/EventID.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

class SpecialEventDisplay;

// The page with all events of today: those that are always open, those that last some days, and what comes next.
class SpecialEventsPageController : public Component {
 public:
  Ref<SpecialEventDisplay> eventDisplayPrefab;
  Ref<SceneObject> specialEventsContainer;  // of the cards, the headers and the point event's button
  Ref<Text> eventTicketsCount;
  Ref<KxScrollSnapBehaviour> scrollSnap;
  Ref<SceneObject> persistentBanner, limitedTimeBanner, upcomingBanner;  // headers in the same list

  const std::vector<Ref<SpecialEventDisplay>>& EventDisplays() const { return eventDisplays; }
  void ShowPlayed();
  void ScrollToEvent(EventID kind);

  void OnEnable() override;
  void OnStart() override;
  void OnResize() override;
  void OnLateUpdate() override;
  MEMBERS(SpecialEventsPageController, Component, eventDisplayPrefab, specialEventsContainer, eventTicketsCount,
          scrollSnap, persistentBanner, limitedTimeBanner, upcomingBanner)

 private:
  void ShowToday();
  void Build();
  std::vector<std::string> EventsOfToday() const;
  void PopulateSpecialEvents();
  void PopulatePointEvents();
  void DisplayTicketCount();
  void CentreCards();
  std::vector<Ref<SpecialEventDisplay>> eventDisplays;  // in the order in which they were made
  Ref<SceneObject> pointEvent;
  std::vector<std::string> built;  // the events that the page shows
};

// The menu's button for the events. Points that were gained since the last visit fly into it.
class EventsButtonPrefab : public Component {
 public:
  Ref<SceneObject> collectParticleContainer;
  void OnReturnToMenu();
  void OnStart() override { OnReturnToMenu(); }
  MEMBERS(EventsButtonPrefab, Component, collectParticleContainer)
};

class StandardMenuPageToggle;

// Shows a dot on the tab of the events: after new tickets until the page is opened, and while a point reward waits.
class EventNotificationListener : public NotifiableBase {
 public:
  Ref<StandardMenuPageToggle> PageToggle;

  void Notify(bool rewardWaits) override;
  void NotifyIfLive(bool isLive) override;
  void OnEnable() override;
  void OnStart() override;
  MEMBERS(EventNotificationListener, NotifiableBase, PageToggle)

 private:
  void Refresh();
  static inline int seenTickets = 0;  // that he held when he saw the page
  bool reward = false, live = true;
};
