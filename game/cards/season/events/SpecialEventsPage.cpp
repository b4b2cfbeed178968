#include "game/cards/season/events/SpecialEventsPage.h"

#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/MenuPages.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/events/SpecialEventsDataHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/events/EventEntry.h"
#include "game/cards/season/events/PointEventController.h"
#include "game/cards/season/events/SpecialEventDisplay.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/Say.h"

REGISTER(SpecialEventsPageController)
REGISTER(EventsButtonPrefab)
REGISTER(EventNotificationListener)

namespace {

int IndexInParent(const SceneObject& child) {
  const auto& siblings = child.Parent()->Children();
  return int(std::ranges::find(siblings, &child) - siblings.begin());
}

bool IsShownNow(const SpecialEventInfo& info) {
  if (info.hideWhenFinished && info.EventOver()) return false;
  return info.IsActive() || info.previewTime <= GameClock::UtcNowTicks();
}

// Whether the player's entry for this type of event has ended: that event is over, replaced by `info`, or no longer
// listed. A yearly one may already be listed as next year's.
bool HasEntryEnded(const SpecialEventInfo& info) {
  const std::string entered = UserData::Instance->SpecialEventUniqueID(info.eventTypeID);
  if (entered == info.uniqueID) return info.EventOver();
  const bool isListed = std::ranges::any_of(SpecialEventsDataHandler::Instance()->SpecialEventData(),
                                            [&](const auto& other) { return other.second.info.uniqueID == entered; });
  return IsShownNow(info) || !isListed;
}

}  // namespace

void SpecialEventsPageController::OnEnable() {
  PointEventController::LoadInfo();  // the home page is about to show it, and a new one may have begun
  Subscribe(UserData::OnEventTicketChange, &SpecialEventsPageController::DisplayTicketCount);
  if (StandardUIController* menus = StandardUIController::IfAvailable())
    Subscribe(menus->OnPageChanged, &SpecialEventsPageController::RefreshEvents);
}

void SpecialEventsPageController::OnStart() {
  if (!UserData::Instance || !eventDisplayPrefab || !specialEventsContainer) return;
  UserData::Instance->CheckCurrentArena(/*alwaysRaise*/ false);
  if (scrollSnap) scrollSnap->OnSetupComplete.Add(this, &SpecialEventsPageController::ScrollToPlayedEvent);
  Build();
  DisplayTicketCount();
}

void SpecialEventsPageController::OnResize() {
  if (!eventDisplays.empty() && scrollSnap) CentreCards();
}

// Centres the event cards if they don't fill the width of the page.
void SpecialEventsPageController::CentreCards() {
  constexpr float sidePadding = 48;  // canvas units, instead of the padding in ui/cards/menu_events.json
  StackLayout* row = specialEventsContainer->Get<StackLayout>();
  if (!row) return;
  row->padding.x = row->padding.z = sidePadding;
  StackLayout::ArrangeAll();
  const float spareWidth =
      Rect::Of(scrollSnap->object)->Extent().x - Rect::Of(specialEventsContainer.Get())->Extent().x;
  row->padding.x = row->padding.z = sidePadding + std::max(spareWidth, 0.f) / 2;
  // If all cards fit, swipes and the mouse wheel turn the menu's pages. Three cards fit exactly.
  scrollSnap->Get<ScrollView>()->interactable = spareWidth < -1;
}

void SpecialEventsPageController::ScrollToPlayedEvent() {
  scrollSnap->OnSetupComplete.Remove(this, &SpecialEventsPageController::ScrollToPlayedEvent);
  const int played = GameController::Instance ? GameController::Instance->SpecialEventID : 0;
  if (played > 0) ScrollToEvent(EventID(played));
}

// Events may begin or end while the menu is open.
void SpecialEventsPageController::RefreshEvents() {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  const bool onPage = menus && menus->CurrentPage() == StandardMenuPage::Events;
  if (!onPage || shownEvents.empty() || shownEvents == CurrentEvents()) return;
  for (const Ref<SpecialEventDisplay>& card : std::exchange(eventDisplays, {}))
    if (card) Destroy(card->object);
  if (pointEvent) Destroy(pointEvent.Get());
  for (const auto& header : {persistentBanner, limitedTimeBanner, upcomingBanner}) ShowPart(header, false);
  Build();
}

void SpecialEventsPageController::Build() {
  shownEvents = CurrentEvents();
  PopulateSpecialEvents();
  PopulatePointEvents();
  if (!scrollSnap) return;
  CentreCards();
  scrollSnap->Setup();
}

// The page is rebuilt when this list changes, so it must include everything that decides how PopulateSpecialEvents()
// shows an event.
std::vector<std::string> SpecialEventsPageController::CurrentEvents() const {
  const PointEventInfo* points = PointEventController::InfoHandler().Info();
  std::vector<std::string> events{points && points->IsRunning(GameClock::UtcNowTicks()) ? "points" : ""};
  for (const auto& [picture, event] : SpecialEventsDataHandler::Instance()->SpecialEventData()) {
    const bool announced = event.info.previewTime <= GameClock::UtcNowTicks();
    if (event.info.IsActive() || announced)
      events.push_back(event.info.uniqueID + (event.info.IsActive() ? " now" : "") +
                       (event.info.EventOver() ? " over" : ""));
  }
  return events;
}

void SpecialEventsPageController::PopulateSpecialEvents() {
  for (const auto& [picture, event] : SpecialEventsDataHandler::Instance()->SpecialEventData()) {
    const SpecialEventInfo& info = event.info;
    const bool isRewardDue = HasEntryEnded(info) && !EventEntry::GrantLastReward(info, event.rewards);
    if (isRewardDue) {
      shownEvents.emplace_back();  // the list now differs from CurrentEvents(), so the next visit tries again
      continue;
    }
    if (!IsShownNow(info)) continue;
    UserData::Instance->CheckSpecialEventUniqueID(info.eventTypeID, info.uniqueID);
    SpecialEventDisplay* card = Copy(eventDisplayPrefab.Get(), specialEventsContainer.Get());
    eventDisplays.emplace_back(card);
    card->SetEventDisplay(info, event.rewards);
    if (const Ref<SceneObject>& header = HeaderOf(info)) {
      header->SetActive(true);
      card->object->SetSiblingIndex(IndexInParent(*header) + 1);
    }
  }
}

const Ref<SceneObject>& SpecialEventsPageController::HeaderOf(const SpecialEventInfo& info) const {
  if (!info.timeRestricted) return persistentBanner;
  return info.IsActive() ? limitedTimeBanner : upcomingBanner;
}

void SpecialEventsPageController::PopulatePointEvents() {
  PointEventInfoHandler::ClaimEnded();
  PointEventController::LoadInfo();
  const PointEventInfoHandler& event = PointEventController::InfoHandler();
  if (StandardUIController* menus = StandardUIController::IfAvailable())
    menus->SetNotification(NotifyOption::Events, event.IsRewardAvailable());
  SceneObject* button = event.IsEventActive() ? event.GetButtonPrefab() : nullptr;
  if (!button || !limitedTimeBanner) return;
  limitedTimeBanner->SetActive(true);
  pointEvent = CopyObject(button, specialEventsContainer.Get());
  pointEvent->SetSiblingIndex(IndexInParent(*limitedTimeBanner) + 1);
}

void SpecialEventsPageController::OnLateUpdate() {
  const SpecialEventDisplay* leader = nullptr;
  auto highest = SpecialEventDisplay::Highlight::None;
  for (const SpecialEventDisplay* card : specialEventsContainer->AllInChildren<SpecialEventDisplay>())
    if (card->GetHighlight() > highest) {
      highest = card->GetHighlight();
      leader = card;
    }
  for (const Ref<SpecialEventDisplay>& card : eventDisplays) card->SetHighlighted(card.Get() == leader);
}

void SpecialEventsPageController::DisplayTicketCount() {
  SetText(eventTicketsCount, fmt::format("{} {} <sprite=12>", SayTagged("EventTicketsCount", "Event Tickets:"),
                                         UserData::Instance ? UserData::Instance->EventTickets() : 0));
}

// The scroll snap counts headers as pages, too.
void SpecialEventsPageController::ScrollToEvent(EventID kind) {
  int page = 0;
  for (const SceneObject* child : specialEventsContainer->Children()) {
    if (!child->ActiveSelf()) continue;
    const SpecialEventDisplay* card = child->Get<SpecialEventDisplay>();
    if (card && card->EventId() == kind) {
      if (scrollSnap) scrollSnap->LerpToPage(page);
      return;
    }
    ++page;
  }
}

void EventsButtonPrefab::OnReturnToMenu() {
  const PointEventInfoHandler& event = PointEventController::InfoHandler();
  if (!event.IsEventActive() || event.Points() <= PointEventController::LastPoints()) return;
  PointEventController::SetLastPoints(event.Points());
  SceneObject* effect = event.HasCompletedEvent() ? nullptr : event.GetCollectParticlePrefab();
  if (effect && collectParticleContainer) CopyObject(effect, collectParticleContainer.Get());
}

void EventNotificationListener::OnEnable() {
  Subscribe(UserData::OnEventTicketChange, &EventNotificationListener::Refresh);
  if (StandardUIController* menus = StandardUIController::IfAvailable())
    Subscribe(menus->OnPageChanged, &EventNotificationListener::Refresh);
  if (PageToggle) Subscribe(PageToggle->OnStateUpdate, &EventNotificationListener::NotifyIfLive);
}

void EventNotificationListener::OnStart() { Refresh(); }

void EventNotificationListener::Notify(bool rewardWaits) {
  rewardClaimable = rewardWaits;
  Refresh();
}

void EventNotificationListener::NotifyIfLive(bool isLive) {
  pageAvailable = isLive;
  Refresh();
}

void EventNotificationListener::Refresh() {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  const int tickets = UserData::Instance ? UserData::Instance->EventTickets() : 0;
  const bool onPage = menus && menus->CurrentPage() == StandardMenuPage::Events;
  if (onPage || tickets < seenTickets) seenTickets = tickets;
  NotifiableBase::Notify(pageAvailable && (rewardClaimable || tickets > seenTickets));
}
