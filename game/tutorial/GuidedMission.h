#pragma once
#include "engine/interface/Text.h"
#include "game/tutorial/TutorialMission.h"

// What the guides of all first missions have in common: a line of text, a light on one control, slow motion, and the
// wait for the first gas. A mission's own stages are numbered from None, SelectMissionType and AcceptMission on.
class GuidedMission : public TutorialMission {
 public:
  enum class Control { Gas, Brake, Left, Right };

  Ref<Text> guideText;
  Ref<SceneObject> guidePanel;  // what the line stands on; shown and hidden with it
  bool isInGameTutorialStarted = false;
  Ref<VKX_CarControllerV3> currentCar;

  void SetCallBacks(TutorialCallbacks* listener) override;
  void OnMissionStarted() override {}
  void OnTutorialMilestone(int) override {}
  void OnMissionFailed() override { Reset(); }
  void OnMissionComplete() override { Reset(); }
  void SetActiveOnScreenText(bool) override {}
  void Reset() override;
  void OnDisable() override;
  MEMBERS(GuidedMission, TutorialMission, guideText, guidePanel)

 protected:
  static constexpr const char *pressGas = "Press the <b>Gas Pedal</b> to <b>Accelerate</b>",
                              *selectMission = "Select a Mission",
                              *readObjective =
                                  "Read the Mission Objective, <br> Tap <color=#ecb701><b>Accept</b></color> "
                                  "when ready",
                              *getToTheGoal = "Get to the <color=#ecb701><b>Goal!</b></color>",
                              *winTheRace = "Win the Race! Be the first to reach the Finish line!",
                              *buyFirstCar = "Buy your first Car!",
                              *selectCar =
                                  "Select your car and <br> Tap <color=#ecb701><b>Accept</b></color> when ready";

  void UpdateText(const std::string& text, bool isActive);
  void ClearText() { UpdateText("", false); }
  void ShowHeldText(bool shown);         // what it says already
  bool Begin(VKX_CarControllerV3* car);  // false when it has begun already
  bool TakeFirstGas();                   // true in the one frame in which the player first gives gas
  void Highlight(Control control, bool on);
  void SlowDown(bool slow);
  bool IsSlow() const { return slowed; }
  static void GoToMap();
  static void PlayFirstMission();
  static bool HasCar();

  // How the stages of a race are told to those who study the game.
  template <class Stages>
  void ReportStage(Stages now, Stages& last, const char* count, int level) const {
    if (now != std::exchange(last, now)) SendStage(std::string(NameOf(now)), count, level);
  }
  static void SendWaypoint(int milestone);

 private:
  static void SendStage(const std::string& stage, const char* count, int level);
  Ref<TutorialCallbacks> tutorialCallbackListner;
  bool slowed = false;
};
