#pragma once
#include "engine/interface/Text.h"
#include "game/cards/menus/Notifiable.h"
#include "game/cards/record/events/EventID.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

class SpecialEventDisplay;
struct SpecialEventInfo;

// The page with all current events: permanent, temporary and upcoming ones.
class SpecialEventsPageController : public Component {
 public:
  Ref<SpecialEventDisplay> eventDisplayPrefab;
  Ref<SceneObject> specialEventsContainer;  // the list of event cards, headers and the point event's button
  Ref<Text> eventTicketsCount;
  Ref<KxScrollSnapBehaviour> scrollSnap;
  Ref<SceneObject> persistentBanner, limitedTimeBanner, upcomingBanner;  // headers in the same list

  const std::vector<Ref<SpecialEventDisplay>>& EventDisplays() const { return eventDisplays; }
  void ScrollToPlayedEvent();
  void ScrollToEvent(EventID kind);

  void OnEnable() override;
  void OnStart() override;
  void OnResize() override;
  void OnLateUpdate() override;
  MEMBERS(SpecialEventsPageController, Component, eventDisplayPrefab, specialEventsContainer, eventTicketsCount,
          scrollSnap, persistentBanner, limitedTimeBanner, upcomingBanner)

 private:
  void RefreshEvents();
  void Build();
  std::vector<std::string> CurrentEvents() const;
  void PopulateSpecialEvents();
  const Ref<SceneObject>& HeaderOf(const SpecialEventInfo& info) const;  // the header above the event's card
  void PopulatePointEvents();
  void DisplayTicketCount();
  void CentreCards();
  std::vector<Ref<SpecialEventDisplay>> eventDisplays;  // in order of creation
  Ref<SceneObject> pointEvent;
  std::vector<std::string> shownEvents;  // from CurrentEvents(), when the page was built
};

// Part of the point event's button on the home page. Points that were gained since the last visit fly into it.
class EventsButtonPrefab : public Component {
 public:
  Ref<SceneObject> collectParticleContainer;
  void OnReturnToMenu();
  void OnStart() override { OnReturnToMenu(); }
  MEMBERS(EventsButtonPrefab, Component, collectParticleContainer)
};

class StandardMenuPageToggle;

// Shows a badge on the events tab: for new tickets until the page is opened, and for claimable rewards of the point
// event.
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
  static inline int seenTickets = 0;  // the number of tickets when the player last saw the page
  bool rewardClaimable = false, pageAvailable = true;
};
