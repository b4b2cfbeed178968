/*
 * Registers the single map marker and the set of markers used on results. Their methods pass their
 * names to NotBuilt and change no field; GetMissionInfo has an empty mission as its return value.
 */
#include "game/screens/MissionSpot.h"

REGISTER(MissionSpot)
void MissionSpot::OnTouch() { NotBuilt("MissionSpot::OnTouch"); }
void MissionSpot::OnSelect(bool) { NotBuilt("MissionSpot::OnSelect"); }
void MissionSpot::SetMissions(std::vector<SharedMission>, int) { NotBuilt("MissionSpot::SetMissions"); }
SharedMission MissionSpot::GetMissionInfo() const {
  NotBuilt("MissionSpot::GetMissionInfo");
  return {};
}
void MissionSpot::SetMissionInfo(const SharedMission&, bool) { NotBuilt("MissionSpot::SetMissionInfo"); }

REGISTER(MissionMarkerAll)
void MissionMarkerAll::SetMissionInfo(const SharedMission&, bool) { NotBuilt("MissionMarkerAll::SetMissionInfo"); }
