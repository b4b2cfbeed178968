#include "game/cards/season/events/EventRosterInventory.h"

#include "game/cards/collection/InventoryDisplay.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/record/player/UserData.h"

REGISTER(EventRosterInventory)
REGISTER(EventRosterSection)

namespace {

constexpr const char* group = "Tower";
Ref<EventRosterInventory> openEventRoster;

}  // namespace

const Roster* EventRosterSection::Roster() const {
  const EventRosterInventory* window = EventRosterInventory::Instance();
  return window ? &window->EventRoster() : RosterSection::Roster();
}

EventRosterInventory* EventRosterInventory::Instance() { return openEventRoster.Get(); }

void EventRosterInventory::OnCreate() {
  QvWindow::OnCreate();
  if (openEventRoster && openEventRoster != this) return Destroy(object);
  openEventRoster = this;
}

void EventRosterInventory::OnStart() {
  if (InventoryDisplay::Instance && contentContainer)
    InventoryDisplay::Instance->PopulateContentContainer(contentContainer.Get(), /*inEventRoster*/ true,
                                                         eventInfo.rosterIncludesInventory, eventInfo.validEventIds);
}

void EventRosterInventory::Initialize(int eventTypeId, const SpecialEventInfo& info) {
  eventID = EventID(eventTypeId);
  eventInfo = info;
  UpdateEventRoster();
}

void EventRosterInventory::UpdateEventRoster() {
  CardList cards;
  if (UserData::Instance)
    for (const CardAndLevel& card :
         UserData::Instance->GetSpecialEventPlayerRoster(eventID).value_or(std::vector<CardAndLevel>()))
      cards.push_back(card.Item1);
  eventRoster.clear();
  eventRoster[group] = std::move(cards);
}

void EventRosterInventory::CardSwapped(const PlayerInfoStatic& playerInfo, int rosterSlot) {
  UpdateEventRoster();
  if (rosterSection)
    rosterSection->UpdateSelected(&playerInfo, rosterSlot, /*keepInstanceFortutorial*/ false, /*inEventRoster*/ true);
  for (PlayerPrefab* tile : FindAll<PlayerPrefab>()) tile->SetGraphics();
}

bool EventRosterInventory::IsPlayerInEventRoster(int id, int slot) const {
  const CardList* cards = Lookup(eventRoster, group);
  if (!cards) return false;
  if (slot >= 0) return slot < int(cards->size()) && (*cards)[slot]->id == id;
  return std::ranges::any_of(*cards, [&](const PlayerInfoStatic* card) { return card->id == id; });
}

bool EventRosterInventory::IsPlayerEventLocked(int id) const {
  return std::ranges::any_of(eventInfo.eventRosters,
                             [&](const SpecialEventRosterIds& preset) { return Contains(preset.ids, id); });
}
