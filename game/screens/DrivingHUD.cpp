#include "game/screens/DrivingHUD.h"

#include "game/online/liverace/LiveEventsScreen.h"
#include "game/screens/PauseMenu.h"

REGISTER(DrivingHUD)
void DrivingHUD::OnMissionStart() { NotBuilt("DrivingHUD::OnMissionStart"); }
void DrivingHUD::OnMissionEnd() { NotBuilt("DrivingHUD::OnMissionEnd"); }
void DrivingHUD::OnPassengerPickup() { NotBuilt("DrivingHUD::OnPassengerPickup"); }
void DrivingHUD::OnPassengerDelivered() { NotBuilt("DrivingHUD::OnPassengerDelivered"); }
void DrivingHUD::OnObjectiveComplete(int) { NotBuilt("DrivingHUD::OnObjectiveComplete"); }
void DrivingHUD::ShowGasBrakeControls(bool) { NotBuilt("DrivingHUD::ShowGasBrakeControls"); }
void DrivingHUD::ShowGasControls(bool) { NotBuilt("DrivingHUD::ShowGasControls"); }
void DrivingHUD::ShowBrakeControls(bool) { NotBuilt("DrivingHUD::ShowBrakeControls"); }
void DrivingHUD::ShowSteeringControls(bool) { NotBuilt("DrivingHUD::ShowSteeringControls"); }
void DrivingHUD::PressBrakeUIButton(bool, float) { NotBuilt("DrivingHUD::PressBrakeUIButton"); }
bool DrivingHUD::IsBrakeUIPress() const {
  NotBuilt("DrivingHUD::IsBrakeUIPress");
  return {};
}
float DrivingHUD::GetMobileGasInput() const {
  NotBuilt("DrivingHUD::GetMobileGasInput");
  return {};
}
float DrivingHUD::GetMobileBrakeInput() const {
  NotBuilt("DrivingHUD::GetMobileBrakeInput");
  return {};
}
void DrivingHUD::ShowRewindButton() { NotBuilt("DrivingHUD::ShowRewindButton"); }
void DrivingHUD::PauseGame() { NotBuilt("DrivingHUD::PauseGame"); }
void DrivingHUD::ClickRewindButton() { NotBuilt("DrivingHUD::ClickRewindButton"); }
void DrivingHUD::ForceResetUserCars() { NotBuilt("DrivingHUD::ForceResetUserCars"); }
void DrivingHUD::LiveEventsMenu() { NotBuilt("DrivingHUD::LiveEventsMenu"); }
