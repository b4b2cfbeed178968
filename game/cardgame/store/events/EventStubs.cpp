#include "game/cardgame/store/events/EventRosterInventory.h"
#include "game/cardgame/store/events/PointEventController.h"
#include "game/cardgame/store/events/SpecialEventsDataHandler.h"

REGISTER(EventRosterInventory)
REGISTER(PointEventController)

int SpecialEventInfo::GetLevel(const std::string&, int) const { return commonLevel; }
SpecialEventsDataHandler::SpecialEventsDataHandler() { NotBuilt("SpecialEventsDataHandler"); }
SpecialEventsDataHandler* SpecialEventsDataHandler::Instance() {
  static SpecialEventsDataHandler handler;
  return &handler;
}
const SpecialEventInfo* SpecialEventsDataHandler::GetEventInfo(int) const { return nullptr; }
const std::vector<EventRewardInfo>* SpecialEventsDataHandler::GetRewards(int) const { return nullptr; }

EventRosterInventory* EventRosterInventory::Instance() { return nullptr; }
void EventRosterInventory::Initialize(int, const SpecialEventInfo&) { NotBuilt("EventRosterInventory::Initialize"); }
void EventRosterInventory::UpdateEventRoster() {}
void EventRosterInventory::CardSwapped(const PlayerInfoStatic&, int) {}
bool EventRosterInventory::IsPlayerInEventRoster(int, int) const { return false; }
bool EventRosterInventory::IsPlayerEventLocked(int) const { return false; }

PointEventInfoHandler::PointEventInfoHandler() { NotBuilt("PointEventInfoHandler"); }
const PointEventRewardInfo* PointEventInfoHandler::NextReward() const { return nullptr; }
bool PointEventInfoHandler::IsRewardAvailable() const { return false; }
SceneObject* PointEventInfoHandler::GetButtonPrefab() const { return nullptr; }
SceneObject* PointEventInfoHandler::GetCollectParticlePrefab() const { return nullptr; }
PointEventInfoHandler& PointEventController::InfoHandler() {
  static PointEventInfoHandler handler;
  return handler;
}
void PointEventController::LoadInfo() {}
int PointEventController::LastPoints() { return 0; }
void PointEventController::SetLastPoints(int) {}
