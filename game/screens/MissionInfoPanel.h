#pragma once
#include "game/save/player/PlayerInfo.h"

// The chosen mission: what it asks, costs and pays, and the button that starts it.
class MissionInfoPanel : public Component {
 public:
  SharedMission mission;

  void SetMissionData(const SharedMission& mission, int stage);
  void ResetPanelInfo(bool isLockedZone);
  void StartMission(bool startRaceSearch);
  void AltStartMission();
  void DoStartMission(MissionPlayableReason playableInfo, const std::string& roomId);
  void StartCustomMultiplayerGame(const std::string& matchId);
  void onCustomMatchFound(const std::string& matchId);
  void EnableDebugButtons();
  MEMBERS(MissionInfoPanel, Component, StartMission, AltStartMission)
};
