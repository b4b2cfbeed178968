#pragma once
#include "game/driving/player/missions/MissionData.h"
#include "game/driving/tutorial/GuidedMission.h"

enum class LostRaceStages {
  None,
  SelectMissionType,
  AcceptMission,
  TakeGasInput,
  TrackGasInput,
  MissionFailed,
  Upgraded
};

// The first race against a rival. A player who loses it has to get a better engine, which completes the level just like
// a victory.
class TutorialMissionThree : public Staged<LostRaceStages> {
 public:
  SharedMission currentMissionData;  // what the race pays; null if it hasn't started in this run of the game

  // Whether the player has lost this race, even in an earlier run of the game. Leaving it early doesn't count.
  static bool WasLost();

  void StartTutorial() override;
  void OnMissionStarted() override;
  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  void OnMissionComplete() override;
  void OnMissionFailed() override;
  void Reset() override;
  void OnUpdate() override;
  MEMBERS(TutorialMissionThree, GuidedMission)

 protected:
  Briefing Lines() const override;

 private:
  void PayRaceReward();
};
