#include "game/cardgame/store/events/EventRosterInventory.h"

REGISTER(EventRosterInventory)

EventRosterInventory* EventRosterInventory::Instance() { return nullptr; }
void EventRosterInventory::Initialize(int, const SpecialEventInfo&) { NotBuilt("EventRosterInventory::Initialize"); }
void EventRosterInventory::UpdateEventRoster() {}
void EventRosterInventory::CardSwapped(const PlayerInfoStatic&, int) {}
bool EventRosterInventory::IsPlayerInEventRoster(int, int) const { return false; }
bool EventRosterInventory::IsPlayerEventLocked(int) const { return false; }
