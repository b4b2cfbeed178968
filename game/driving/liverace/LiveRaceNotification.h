#pragma once
#include <deque>

#include "game/Game.h"

class LiveEventListItem;
class VKX_CarControllerV3;
class VKX_PhotonNetwork;

// Notifies the player of races that others offer, one at a time, in free roaming.
class LiveRaceNotification : public Component {
 public:
  Ref<LiveEventListItem> liveEventListItem;

  void Dismiss();
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(LiveRaceNotification, Component, liveEventListItem, Dismiss)

 private:
  static bool CanJoinRace();
  void OnNewRaceAvailable(VKX_CarControllerV3* offering);
  void JoinRace(VKX_PhotonNetwork* opponent);
  std::deque<Ref<VKX_CarControllerV3>> availableRacesQueue;
  Ref<VKX_PhotonNetwork> shownHost;          // the car whose offer is shown
  std::map<std::string, double> quietUntil;  // real time until which a player's offers aren't shown, by user id
};
