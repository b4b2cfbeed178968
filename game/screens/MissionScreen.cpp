/*
 * Registers MissionScreen, whose methods each report their qualified name through NotBuilt. They
 * leave the spots, the current mission and the info panel as they are, and the names must be kept
 * in step by hand.
 */
#include "game/screens/MissionScreen.h"

#include "game/screens/MissionInfoPanel.h"
#include "game/screens/MissionSpot.h"

REGISTER(MissionScreen)
void MissionScreen::UpdateScreenStatus(TutorialEventCallbakcs*) { NotBuilt("MissionScreen::UpdateScreenStatus"); }
void MissionScreen::UpdateZone(bool) { NotBuilt("MissionScreen::UpdateZone"); }
void MissionScreen::OnNextZoneClick() { NotBuilt("MissionScreen::OnNextZoneClick"); }
void MissionScreen::OnPreviousZoneClick() { NotBuilt("MissionScreen::OnPreviousZoneClick"); }
void MissionScreen::OnTouched(bool, MissionSpot*) { NotBuilt("MissionScreen::OnTouched"); }
void MissionScreen::HighlightMissionMarker(MissionMarkerType) { NotBuilt("MissionScreen::HighlightMissionMarker"); }
void MissionScreen::SelectMission(MissionMarkerType) { NotBuilt("MissionScreen::SelectMission"); }
void MissionScreen::EnableDebugButtons() { NotBuilt("MissionScreen::EnableDebugButtons"); }
SharedMission MissionScreen::GetCurrentCycledEventMission() const {
  NotBuilt("MissionScreen::GetCurrentCycledEventMission");
  // An empty SharedMission stands for no mission, so a caller has to test it before reading
  // through it.
  return {};
}
