#include "game/cardgame/store/events/PointEventController.h"

#include "game/save/QvPrefs.h"

REGISTER(PointEventController)

namespace {

std::optional<PointEventInfoHandler>& SharedPointEvent() {
  static std::optional<PointEventInfoHandler> handler;
  return handler;
}

}  // namespace

PointEventInfoHandler& PointEventController::InfoHandler() {
  if (!SharedPointEvent()) LoadInfo();
  return *SharedPointEvent();
}

void PointEventController::LoadInfo() { SharedPointEvent().emplace(); }

int PointEventController::LastPoints() {
  const PointEventInfo* info = InfoHandler().Info();
  return info ? QvPrefs::GetInt("last" + info->eventName + "points") : 0;
}

void PointEventController::SetLastPoints(int points) {
  if (const PointEventInfo* info = InfoHandler().Info()) QvPrefs::SetInt("last" + info->eventName + "points", points);
}
