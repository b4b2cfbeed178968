#pragma once
#include "engine/interface/Text.h"
#include "game/driving/gameplay/TutorialMission.h"
#include "game/shared/core/TimeHold.h"
#include "game/shared/core/text/Say.h"

// Base of the guides for the first missions: shows text, highlights a control, slows down time, waits until the player
// accelerates, and tells the player how to get to the mission.
class GuidedMission : public TutorialMission {
 public:
  enum class Control { Gas, Brake, Left, Right };

  Ref<Text> guideText;
  Ref<SceneObject> guidePanel;  // the panel behind the text; shown and hidden with it
  Ref<SceneObject> guideLine;   // replaces the panel after some seconds, so that the player can see the road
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
  void OnResize() override;  // called by TutorialManager, because only its rectangle has the size of the screen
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

  // Text that is shown before the drive. If `shown` is false, it is set, but stays hidden for now. If `words` is null,
  // nothing changes.
  struct Line {
    const char* words = nullptr;
    bool shown = true;
  };
  // The lines for the beginning, the map, a selected mission, and the garage.
  struct Briefing {
    Line begin, map, selected{readObjective}, garage, garageWithoutCar = garage;
  };
  virtual Briefing Lines() const { return {}; }
  static Line UntilFirstStar(const char* words);  // shows nothing once the car has a star
  static Briefing ToFirstStory();                 // for the first story mission, which takes a car of the player's own

  // The stages of all missions begin with these.
  enum { none, selectMissionType, acceptMission };
  virtual void SetStage(int stage) = 0;

  // For the lines of the briefing. Guides that also show a title override it.
  virtual void SetGuideText(const std::string& words, bool shown) { UpdateText(words, shown); }
  void UpdateText(const std::string& text, bool isActive);
  void ClearText() { UpdateText("", false); }
  void ShowCurrentText(bool shown);      // shows or hides the words that are set already
  bool Begin(VKX_CarControllerV3* car);  // returns false if it has already begun
  bool StartOnGas();  // starts the mission as soon as the player accelerates; call it until it returns true
  void Highlight(Control control, bool on);
  void SlowDown(bool slow);
  bool IsSlow() const { return slowMotion.Holding(); }
  static void GoToMap();
  static void PlayFirstMission();
  static void HideObjective();  // for missions in which the guide explains it
  static bool HasCar();

  // Reports for analytics.
  static void SendStage(const std::string& stage, int stages, int level);
  static void SendWaypoint(int milestone);

 private:
  void SetGuideText(const Line& line);
  Routine ShrinkToLine();
  std::string shownText;
  RoutineHandle shrinking;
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
  // `currentTutorialStage` is the last one that was reported.
  Stages tutorialStages = Stages::None, currentTutorialStage = Stages::None;

 protected:
  void SetStage(int stage) override { tutorialStages = Stages(stage); }
  void ReportStage(int level) {
    if (tutorialStages == currentTutorialStage) return;
    currentTutorialStage = tutorialStages;
    int stages = 0;  // None included
    while (!NameOf(Stages(stages)).empty()) ++stages;
    Guide::SendStage(std::string(NameOf(tutorialStages)), stages, level);
  }
};
