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
#include "game/shared/core/text/LocalizationManager.h"

REGISTER(SpecialEventsPageController)
REGISTER(EventsButtonPrefab)
REGISTER(EventNotificationListener)

namespace {

int PlaceInList(const SceneObject& child) {
  const auto& siblings = child.Parent()->Children();
  return int(std::ranges::find(siblings, &child) - siblings.begin());
}

}  // namespace

void SpecialEventsPageController::OnEnable() {
  PointEventController::LoadInfo();  // the home page asks first, perhaps after midnight
  Hear(UserData::OnEventTicketChange, &SpecialEventsPageController::DisplayTicketCount);
  if (StandardUIController* menus = StandardUIController::IfAvailable())
    Hear(menus->OnPageChanged, &SpecialEventsPageController::ShowToday);
}

void SpecialEventsPageController::OnStart() {
  if (!UserData::Instance || !eventDisplayPrefab || !specialEventsContainer) return;
  UserData::Instance->CheckCurrentArena(false);
  if (scrollSnap) scrollSnap->OnSetupComplete.Add(this, &SpecialEventsPageController::ShowPlayed);
  Build();
  DisplayTicketCount();
}

void SpecialEventsPageController::OnResize() {
  if (!eventDisplays.empty() && scrollSnap) CentreCards();
}

// Cards that do not fill the width of the page are centred.
void SpecialEventsPageController::CentreCards() {
  constexpr float rim = 48;  // canvas units; replaces what ui/cards/menu_events.json gives the row
  StackLayout* row = specialEventsContainer->Get<StackLayout>();
  if (!row) return;
  row->padding.x = row->padding.z = rim;
  StackLayout::ArrangeAll();
  const float free = Rect::Of(scrollSnap->object)->Extent().x - Rect::Of(specialEventsContainer.Get())->Extent().x;
  row->padding.x = row->padding.z = rim + std::max(free, 0.f) / 2;
  scrollSnap->Get<ScrollView>()->interactable = free < 0;  // else swipes and wheel turn the menu's pages
}

// After a match of an event the page scrolls to its card.
void SpecialEventsPageController::ShowPlayed() {
  scrollSnap->OnSetupComplete.Remove(this, &SpecialEventsPageController::ShowPlayed);
  const int played = GameController::Instance ? GameController::Instance->SpecialEventID : 0;
  if (played > 0) ScrollToEvent(EventID(played));
}

// An event may end, and another one begin, while the menu stays open.
void SpecialEventsPageController::ShowToday() {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus || menus->CurrentPage() != StandardMenuPage::Events || built.empty() || built == EventsOfToday()) return;
  for (const Ref<SpecialEventDisplay>& card : std::exchange(eventDisplays, {}))
    if (card) Destroy(card->object);
  if (pointEvent) Destroy(pointEvent.Get());
  for (const auto& header : {persistentBanner, limitedTimeBanner, upcomingBanner}) ShowPart(header, false);
  Build();
}

void SpecialEventsPageController::Build() {
  built = EventsOfToday();
  PopulateSpecialEvents();
  PopulatePointEvents();
  if (!scrollSnap) return;
  CentreCards();
  scrollSnap->Setup();
}

// The page is built anew when this list changes. So it has to tell apart whatever PopulateSpecialEvents shows in
// another way.
std::vector<std::string> SpecialEventsPageController::EventsOfToday() const {
  std::vector<std::string> events{PointEventController::InfoHandler().IsEventActive() ? "points" : ""};
  for (const auto& [picture, event] : SpecialEventsDataHandler::Instance()->SpecialEventData()) {
    const bool comes = event.info.previewTime <= GameClock::UtcNowTicks();
    if (event.info.IsActive() || comes)
      events.push_back(event.info.uniqueID + (event.info.IsActive() ? " now" : "") +
                       (event.info.EventOver() ? " over" : ""));
  }
  return events;
}

void SpecialEventsPageController::PopulateSpecialEvents() {
  const int64_t now = GameClock::UtcNowTicks();
  const auto& events = SpecialEventsDataHandler::Instance()->SpecialEventData();
  for (const auto& [picture, event] : events) {
    const SpecialEventInfo& info = event.info;
    const bool active = info.IsActive();
    const bool shown = !(info.hideWhenFinished && info.EventOver()) && (info.previewTime <= now || active);
    // An event that has ended, or is replaced by the next of its kind, gives its last reward first. Once it is over it
    // may stand in the list as that of the next year.
    const std::string entered = UserData::Instance->SpecialEventUniqueID(info.eventTypeID);
    const bool listed =
        std::ranges::any_of(events, [&](const auto& other) { return other.second.info.uniqueID == entered; });
    const bool ends = entered == info.uniqueID ? info.EventOver() : shown || !listed;
    if (ends && !EventEntry::PayLastWin(info, event.rewards)) continue;
    if (!shown) continue;
    UserData::Instance->CheckSpecialEventUniqueID(info.eventTypeID, info.uniqueID);
    SpecialEventDisplay* card = Copy(eventDisplayPrefab.Get(), specialEventsContainer.Get());
    eventDisplays.emplace_back(card);
    card->SetEventDisplay(info, event.rewards);

    const Ref<SceneObject>& timed = active ? limitedTimeBanner : upcomingBanner;
    const Ref<SceneObject>& header = info.timeRestricted ? timed : persistentBanner;
    if (!header) continue;
    header->SetActive(true);
    card->object->SetSiblingIndex(PlaceInList(*header) + 1);
  }
}

void SpecialEventsPageController::PopulatePointEvents() {
  PointEventInfoHandler::PayEnded();
  PointEventController::LoadInfo();
  const PointEventInfoHandler& today = PointEventController::InfoHandler();
  SceneObject* button = today.IsEventActive() ? today.GetButtonPrefab() : nullptr;
  if (!button || !limitedTimeBanner) return;
  limitedTimeBanner->SetActive(true);
  pointEvent = CopyObject(button, specialEventsContainer.Get());
  pointEvent->SetSiblingIndex(PlaceInList(*limitedTimeBanner) + 1);
}

void SpecialEventsPageController::OnLateUpdate() {
  const SpecialEventDisplay* leader = nullptr;
  auto most = SpecialEventDisplay::Call::None;
  for (const SpecialEventDisplay* card : specialEventsContainer->AllInChildren<SpecialEventDisplay>())
    if (card->Calls() > most) {
      most = card->Calls();
      leader = card;
    }
  for (const Ref<SpecialEventDisplay>& card : eventDisplays) card->SetLeading(card.Get() == leader);
}

void SpecialEventsPageController::DisplayTicketCount() {
  Write(eventTicketsCount,
        fmt::format("{} {} <sprite=12>", LocalizationManager::Translate("EventTicketsCount", "Event Tickets:"),
                    UserData::Instance ? UserData::Instance->EventTickets() : 0));
}

// Headers count as pages, too.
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
  Hear(UserData::OnEventTicketChange, &EventNotificationListener::Refresh);
  if (StandardUIController* menus = StandardUIController::IfAvailable())
    Hear(menus->OnPageChanged, &EventNotificationListener::Refresh);
  if (PageToggle) Hear(PageToggle->OnStateUpdate, &EventNotificationListener::NotifyIfLive);
}

void EventNotificationListener::OnStart() { Refresh(); }

void EventNotificationListener::Notify(bool rewardWaits) {
  reward = rewardWaits;
  Refresh();
}

void EventNotificationListener::NotifyIfLive(bool isLive) {
  live = isLive;
  Refresh();
}

void EventNotificationListener::Refresh() {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  const int tickets = UserData::Instance ? UserData::Instance->EventTickets() : 0;
  const bool onPage = menus && menus->CurrentPage() == StandardMenuPage::Events;
  if (onPage || tickets < seenTickets) seenTickets = tickets;
  NotifiableBase::Notify(live && (reward || tickets > seenTickets));
}
