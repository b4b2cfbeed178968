#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/driving/player/PlayerInfo.h"

class EntryPanel;
class RewardsPanel;
namespace UI {
class FreeRoamPopup;
}

// Shows the selected mission: what it requires, costs and pays, and the button that starts it.
class MissionInfoPanel : public Component {
 public:
  Ref<Text> markerType, titleText, progress, description, placeText, recommendationText, upgradeRequiredText,
      carTierText;
  Ref<Image> missionBanner, tierRecommendationCheck, upgradeRecommendationCheck;
  Ref<RewardsPanel> rewards;
  Ref<EntryPanel> entry;
  Ref<SceneObject> carTier, SectionCarTier, SectionRequired, prevMissionStage, nextMissionStage, unlockCurrentZoneBtn;
  Ref<Button> acceptButton, altAcceptButton;
  Ref<UI::FreeRoamPopup> freeRoamPopup;
  SharedMission mission;

  void SetMissionData(const SharedMission& mission, int stage);
  void ResetPanelInfo(bool isLockedZone);
  void StartMission(bool startRaceSearch);
  void AltStartMission();  // for free roaming, also searches for a live race
  void DoStartMission(MissionPlayableReason playableInfo, const std::string& roomId);  // without any checks
  void StartCustomMultiplayerGame(const std::string& matchId);
  void onCustomMatchFound(const std::string& matchId);  // does the same
  void EnableDebugButtons();
  static std::string GetFormattedDescription(const MissionData& mission);

  void OnUpdate() override;
  void OnDisable() override { ResetPanelInfo(/*isLockedZone*/ false); }
  MEMBERS(MissionInfoPanel, Component, markerType, titleText, progress, description, placeText, recommendationText,
          upgradeRequiredText, carTierText, missionBanner, tierRecommendationCheck, upgradeRecommendationCheck, rewards,
          entry, carTier, SectionCarTier, SectionRequired, prevMissionStage, nextMissionStage, unlockCurrentZoneBtn,
          acceptButton, altAcceptButton, freeRoamPopup, StartMission, AltStartMission)

 private:
  void ShowDetails(bool shown);  // banner, price and requirements
  void ShowPlace(const std::string& place);
  void ShowRequirements();
  void UpdateAcceptButtons();
  void StartTutorialMission();
  void AskHowToRoam(MissionPlayableReason reason, bool startRaceSearch);
  void Refuse(MissionPlayableReason reason);
  // Reports what kept the player from starting the mission.
  static void ReportPinch(const MissionData& mission, const std::string& endState);

  bool headingSaysRequired = false;  // instead of RECOMMENDED
};
