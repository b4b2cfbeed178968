#include "game/cards/friends/PingGraph.h"

#include "game/cards/online/QvPhotonManager.h"
#include "services/rooms/RoomClient.h"

REGISTER(PingGraph)

int PingGraph::GetBarsForPing(int ping, int forFullBars, int forNoBars, int availableBars) {
  const int pingPerBar = availableBars > 0 ? (forNoBars - forFullBars) / availableBars : 0;
  const int lostBars = pingPerBar > 0 ? (ping - forFullBars) / pingPerBar : 0;
  return std::clamp(availableBars - lostBars, 0, std::max(availableBars, 0));
}
int PingGraph::GetBarsForPing(int ping) const {
  return GetBarsForPing(ping, pingForFullBars, pingForNoBars, int(pingObjects.size()));
}

void PingGraph::UpdatePing(int ping) { UpdatePingBars(GetBarsForPing(ping) - 1); }

void PingGraph::UpdatePingBars(int pingBarToActivate) {
  for (size_t i = 0; i < pingObjects.size(); ++i) ShowPart(pingObjects[i], int(i) == pingBarToActivate);
}

void PingGraph::OnStart() { Run(KeepUpdating()); }

Routine PingGraph::StartupAnimation() {
  constexpr float secondsPerBar = 0.05f;
  for (size_t i = 0; i < pingObjects.size(); ++i) {
    UpdatePingBars(int(i));
    co_await RealSeconds(secondsPerBar);
  }
}

Routine PingGraph::KeepUpdating() {
  co_await StartupAnimation();
  while (true) {
    QvPhotonManager* manager = QvPhotonManager::Instance.Get();
    const services::rooms::RoomClient* rooms = manager ? &manager->Rooms() : nullptr;
    UpdatePing(rooms && rooms->Ready() ? rooms->Ping() : pingForNoBars);
    co_await RealSeconds(float(RunInterval));
  }
}
