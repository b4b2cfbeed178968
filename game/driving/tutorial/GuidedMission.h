#pragma once
#include "engine/interface/Text.h"
#include "game/driving/gameplay/TutorialMission.h"
#include "game/shared/core/TimeHold.h"
#include "game/shared/core/text/Say.h"

// What the guides of all first missions have in common: a line of text, a light on one control, slow motion, the wait
// for the first gas, and what is said on the way to the mission.
class GuidedMission : public TutorialMission {
 public:
  enum class Control { Gas, Brake, Left, Right };

  Ref<Text> guideText;
  Ref<SceneObject> guidePanel;  // the panel behind the text; shown and hidden with it
  Ref<SceneObject> guideLine;   // takes over the words after some seconds, so that the player sees the road
  bool isInGameTutorialStarted = false;
  Ref<VKX_CarControllerV3> currentCar;

  void SetCallBacks(TutorialCallbacks* listener) override;
  void StartTutorial() override;
  void OnMissionMapOpened() override;
  void OnMissionSelected() override;
  void OnGarageOpened() override;
  void OnMissionStarted() override {}
  void OnTutorialMilestone(int) override {}
  void OnMissionFailed() override { Reset(); }
  void OnMissionComplete() override { Reset(); }
  void SetActiveOnScreenText(bool) override {}
  void Reset() override;
  void OnDisable() override { slowMotion.Release(); }
  MEMBERS(GuidedMission, TutorialMission, guideText, guidePanel, guideLine)

 protected:
  static constexpr const char *pressGas = ToSay("Press the <b>Gas Pedal</b> to <b>Accelerate</b>"),
                              *selectMission = ToSay("Select a Mission"),
                              *readObjective = ToSay(
                                  "Read the Mission Objective, <br> Tap <color=#ecb701><b>Accept</b></color> "
                                  "when ready"),
                              *getToTheGoal = ToSay("Get to the <color=#ecb701><b>Goal!</b></color>"),
                              *winTheRace = ToSay("Win the Race! Be the first to reach the Finish line!"),
                              *buyFirstCar = ToSay("Buy your first Car!"),
                              *selectCar =
                                  ToSay("Select your car and <br> Tap <color=#ecb701><b>Accept</b></color> when ready");

  // Said before the drive. A line that is not shown is held for later; one without words changes nothing.
  struct Line {
    const char* words = nullptr;
    bool shown = true;
  };
  struct OnTheWay {
    Line begin, map, selected{readObjective}, garage, garageWithoutCar = garage;
  };
  virtual OnTheWay Lines() const { return {}; }
  static Line UntilFirstStar(const char* words);
  static OnTheWay ToFirstStory();  // with the first car that the player owns

  // The stages of all missions begin with these.
  enum { none, selectMissionType, acceptMission };
  virtual void SetStage(int stage) = 0;

  virtual void Tell(const std::string& words, bool shown) { UpdateText(words, shown); }
  void UpdateText(const std::string& text, bool isActive);
  void ClearText() { UpdateText("", false); }
  void ShowHeldText(bool shown);         // shows or hides the words that are set already
  bool Begin(VKX_CarControllerV3* car);  // false when it has begun already
  bool TakeFirstGas();                   // true in every frame with gas: ask only until it has been true once
  void Highlight(Control control, bool on);
  void SlowDown(bool slow);
  bool IsSlow() const { return slowMotion.Holding(); }
  static void GoToMap();
  static void PlayFirstMission();
  static void HideObjective();  // for missions in which the guide tells it himself
  static bool HasCar();

  // Reports for analytics.
  static void SendStage(const std::string& stage, int stages, int level);
  static void SendWaypoint(int milestone);

 private:
  void Tell(const Line& line);
  Routine FoldAway();
  std::string said;
  RoutineHandle folding;
  Ref<TutorialCallbacks> tutorialCallbackListner;
  TimeHold slowMotion;
};

// A mission with its own stages.
template <class Stages, class Guide = GuidedMission>
class Staged : public Guide {
  static_assert(int(Stages::None) == Guide::none && int(Stages::SelectMissionType) == Guide::selectMissionType &&
                int(Stages::AcceptMission) == Guide::acceptMission);

 public:
  using TutorialStages = Stages;
  Stages tutorialStages = Stages::None, currentTutorialStage = Stages::None;  // the second one: as last reported

 protected:
  void SetStage(int stage) override { tutorialStages = Stages(stage); }
  void ReportStage(int level) {
    if (tutorialStages == std::exchange(currentTutorialStage, tutorialStages)) return;
    int stages = 0;  // None included
    while (!NameOf(Stages(stages)).empty()) ++stages;
    Guide::SendStage(std::string(NameOf(tutorialStages)), stages, level);
  }
};
