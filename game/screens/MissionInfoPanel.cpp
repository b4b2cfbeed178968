/*
 * Registers MissionInfoPanel and gives its methods bodies that pass their own qualified name to
 * NotBuilt. None reads its arguments, touches the mission field or calls another method. The names
 * are plain strings, so renaming a method means changing its string by hand.
 */
#include "game/screens/MissionInfoPanel.h"

REGISTER(MissionInfoPanel)
void MissionInfoPanel::SetMissionData(const SharedMission&, int) { NotBuilt("MissionInfoPanel::SetMissionData"); }
void MissionInfoPanel::ResetPanelInfo(bool) { NotBuilt("MissionInfoPanel::ResetPanelInfo"); }
void MissionInfoPanel::StartMission(bool) { NotBuilt("MissionInfoPanel::StartMission"); }
void MissionInfoPanel::AltStartMission() { NotBuilt("MissionInfoPanel::AltStartMission"); }
void MissionInfoPanel::DoStartMission(MissionPlayableReason, const std::string&) {
  NotBuilt("MissionInfoPanel::DoStartMission");
}
void MissionInfoPanel::StartCustomMultiplayerGame(const std::string&) {
  NotBuilt("MissionInfoPanel::StartCustomMultiplayerGame");
}
void MissionInfoPanel::onCustomMatchFound(const std::string&) { NotBuilt("MissionInfoPanel::onCustomMatchFound"); }
void MissionInfoPanel::EnableDebugButtons() { NotBuilt("MissionInfoPanel::EnableDebugButtons"); }
