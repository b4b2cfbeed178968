#pragma once
#include "engine/interface/Text.h"
#include "game/missions/MissionData.h"

// What a mission costs: gas, coins, diamonds, an attempt, or nothing.
class EntryPanel : public Component {
 public:
  void SetEntry(const SharedMission& mission);
  void UpdatePanel();
  MEMBERS(EntryPanel, Component)

 private:
  SharedMission missionData;
};
