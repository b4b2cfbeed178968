#pragma once
#include "game/driving/tutorial/GuidedMission.h"

// The tutorial's races after the first one, which is in TutorialMissionThree.h.

// A rematch against the rival of TutorialMissionThree, now that the player has a better engine.
enum class RevengeStages { None, SelectMissionType, AcceptMission, TakeGasInput, TrackGasInput };
class TutorialMissionFour : public Staged<RevengeStages> {
 public:
  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  void OnUpdate() override;
  MEMBERS(TutorialMissionFour, GuidedMission)

 protected:
  Briefing Lines() const override;
};

// A mission in which the guide teaches nothing new, and only tells the player to get to the goal.
enum class DriveStages { None, SelectMissionType, AcceptMission, TakeGasInput, Driving };
class TutorialMissionGeneric : public Staged<DriveStages> {
 public:
  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  void OnUpdate() override;
  MEMBERS(TutorialMissionGeneric, GuidedMission)

 protected:
  Briefing Lines() const override;
};

// The race against the boss. A player who wins it has completed the tutorial, and the city opens.
class TutorialMissionBoss : public TutorialMissionGeneric {
 public:
  void OnMissionMapOpened() override;
  void OnGarageOpened() override;
  void OnMissionComplete() override;
  MEMBERS(TutorialMissionBoss, TutorialMissionGeneric)

 protected:
  Briefing Lines() const override { return {.selected = {readObjective, false}}; }

 private:
  bool praised = false;  // the guide has praised the player for the previous race
};

// A drag race, which no content uses so far. The stage stays at TakeGasInput until the finish: Racing is never reached.
enum class DragStages { None, SelectMissionType, AcceptMission, TakeGasInput, Racing };
class TutorialMissionTwoDrag : public Staged<DragStages> {
 public:
  bool hasHandledGasInput = false;
  bool isCarHitPickupPoint = false, missionComplete = false;  // nothing reads these so far

  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  void OnMissionComplete() override;
  void SetActiveOnScreenText(bool active) override { ShowCurrentText(active); }
  void Reset() override;
  void OnUpdate() override;
  MEMBERS(TutorialMissionTwoDrag, GuidedMission)

 protected:
  Briefing Lines() const override { return ToFirstStory(); }
};
