#include "game/screens/PopupMissionEnd.h"

REGISTER(PopupMissionEnd)
void PopupMissionEnd::SetData(const SharedMission&, GameEndReason, float, int, float, int, int, bool) {
  NotBuilt("PopupMissionEnd::SetData");
}
std::string PopupMissionEnd::GetGoalTitleText(MissionType) {
  NotBuilt("PopupMissionEnd::GetGoalTitleText");
  return {};
}
std::string PopupMissionEnd::GetGoalContentText() const {
  NotBuilt("PopupMissionEnd::GetGoalContentText");
  return {};
}
std::string PopupMissionEnd::GetResultTitleText() const {
  NotBuilt("PopupMissionEnd::GetResultTitleText");
  return {};
}
std::string PopupMissionEnd::GetResultContentText(GameEndReason, float, float, int, int, int) const {
  NotBuilt("PopupMissionEnd::GetResultContentText");
  return {};
}
std::string PopupMissionEnd::GetPositionString(int) {
  NotBuilt("PopupMissionEnd::GetPositionString");
  return {};
}
void PopupMissionEnd::OnReturnToFreeRoamClick() { NotBuilt("PopupMissionEnd::OnReturnToFreeRoamClick"); }
void PopupMissionEnd::OnRaceAgainButtonClick() { NotBuilt("PopupMissionEnd::OnRaceAgainButtonClick"); }
void PopupMissionEnd::OnRetyButtonClick() { NotBuilt("PopupMissionEnd::OnRetyButtonClick"); }

REGISTER(PopupMissionComplete)
void PopupMissionComplete::SetData(const SharedMission&, GameEndReason, float, int, float, int, int, bool) {
  NotBuilt("PopupMissionComplete::SetData");
}
void PopupMissionComplete::SetData(const SharedMission&, GameEndReason, float, int, float, int, int, bool, int) {
  NotBuilt("PopupMissionComplete::SetData");
}
void PopupMissionComplete::OnRewardedButtonClick() { NotBuilt("PopupMissionComplete::OnRewardedButtonClick"); }
void PopupMissionComplete::OnNextButtonClick() { NotBuilt("PopupMissionComplete::OnNextButtonClick"); }
void PopupMissionComplete::OnMissionCompleteAnimationDone() {
  NotBuilt("PopupMissionComplete::OnMissionCompleteAnimationDone");
}

REGISTER(PopupMissionFail)
void PopupMissionFail::SetData(const SharedMission&, GameEndReason, float, int, float, int, int, bool) {
  NotBuilt("PopupMissionFail::SetData");
}
void PopupMissionFail::SetData(const SharedMission&, GameEndReason, float, int, float, int, int, bool, int) {
  NotBuilt("PopupMissionFail::SetData");
}
void PopupMissionFail::SetTutorialData(const SharedMission&, GameEndReason, float, int, float, int, int) {
  NotBuilt("PopupMissionFail::SetTutorialData");
}
void PopupMissionFail::Reset() { NotBuilt("PopupMissionFail::Reset"); }
void PopupMissionFail::OnMainMenuBtnClicked() { NotBuilt("PopupMissionFail::OnMainMenuBtnClicked"); }
void PopupMissionFail::OnUpgradeButtonClick() { NotBuilt("PopupMissionFail::OnUpgradeButtonClick"); }
void PopupMissionFail::OnTutorialMainMenuBtnClicked() { NotBuilt("PopupMissionFail::OnTutorialMainMenuBtnClicked"); }
