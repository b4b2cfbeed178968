#pragma once
#include "game/vehicles/kit/VKX_CarControllerV3.h"

// Sends the state of the player's car to the others in the room, and moves their cars here.
class VKX_PhotonNetwork : public Component {
 public:
  bool isMine = false;
  int networkCarId = -1;
  LiveRaceStatus raceStatus = LiveRaceStatus::None;

  int ViewID() const;
  bool IsMatchedOpponent(const VKX_PhotonNetwork* other) const;
  MEMBERS(VKX_PhotonNetwork, Component)
};
