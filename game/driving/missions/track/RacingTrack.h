#pragma once
#include "engine/base/OrderedMap.h"
#include "game/Game.h"

class AIAudioPriorityManager;
class DynamicTrackObjects;
class Gate;
class SetUsernameDisplay;
class SlipstreamController;
class StartingGate;
class VKX_AICarController;
class VKX_AIWaypointsContainer;
class VKX_CarControllerV3;
class WayPointTracker;
struct AIDifficultyConfig;
struct MissionData;

// One course of the city: its grid, waypoints, gates and laps, the computer drivers of the running race, and who has
// come in. Inactive until a mission needs it.
//   TrackLaps.cpp: laps and places   TrackRivals.cpp: what the computer drivers are given
class RacingTrack : public Component {
 public:
  // What content sets
  int level = 0;  // the number by which missions choose it
  int requiredLaps = 1;
  std::string dressing;  // template of what stands along the course; loaded when the track is switched on
  std::string light;     // environment in which it is raced, unless the mission names one
  Ref<StartingGate> startingGate;
  Ref<Transform> startingPoint, goalPoint;
  Ref<Transform> startingPoint2;  // nothing reads it so far
  Ref<VKX_AIWaypointsContainer> wayPointsContainer;
  std::vector<Ref<SceneObject>> npcStartPoints;
  std::vector<Ref<Transform>> onlineStartPoints;  // nothing reads them so far
  std::vector<Ref<DynamicTrackObjects>> dynamicTrackObjects;
  std::vector<Ref<Gate>> floorGates;
  Ref<SceneObject> IntroCam, slipstreamVFXPrefab;

  // Drag races go straight to the goal, each car in its lane.
  static bool IsDragLevel(int level);
  bool IsDragTrack() const { return IsDragLevel(level); }

  // The race
  std::vector<Ref<VKX_AICarController>> carAIControllers;  // in the order of their grid
  int playerCurrentLap = 0;                                // laps that the player has completed
  Event<int, int> onLapCompleted;                          // lap, of how many
  void PrepareNPCPositions();
  std::pair<vec3, quat> GetPlayerGridPosition() const;
  std::pair<vec3, quat> GetGridPosition(int gridIndex) const;
  void StartCountDown(int number);
  void OnGameStarts();
  void StopCar();
  void Reset();
  VKX_AICarController* Boss() const;  // none in other races

  // Laps and places
  bool OnAICrossedFinishLine(VKX_AICarController* ai);       // true: that was its last lap
  bool OnPlayerCrossedFinishLine(WayPointTracker* tracker);  // true: that was the last lap
  void SetPlayerLaps(int completed);                         // when the player is put back behind the line
  void MarkAIFinished(VKX_AICarController* ai);
  bool HasAICompletedRace(VKX_AICarController* ai) const;
  bool HasAICompletedRace() const { return FinishedCount() > 0; }
  int FinishedCount() const;  // computer drivers only
  int GetAICurrentLap(VKX_AICarController* ai) const;
  int GetTotalRacers() const { return int(carAIControllers.size()) + 1; }
  double firstFinish = 0;                                  // game time at which somebody came in
  int RecordFinish(const std::string& carName);            // returns the place
  int GetFinalPosition(const std::string& carName) const;  // −1: not in yet
  void ResetLaps();
  void ResetFinishOrder();

  // Jumps
  int FurthestActivatedGate() const;   // −1: none
  int ClosestUnactivatedGate() const;  // the first gate that was touched, at which the car landed; −1: none
  void ResetGates();

  // One driver's settings: those of the race, changed by what the mission says of him.
  static std::optional<AIDifficultyConfig> GetPerNpcConfig(const MissionData* missionData, int npcIndex,
                                                           const std::optional<AIDifficultyConfig>& baseConfig);

  static void SpawnUsernameDisplayOnCar(SceneObject* car, const std::string& username);

  void OnEnable() override;
  void OnUpdate() override;
  void OnDisable() override;
  MEMBERS(RacingTrack, Component, level, requiredLaps, dressing, light, startingGate, startingPoint, goalPoint,
          startingPoint2, wayPointsContainer, npcStartPoints, onlineStartPoints, dynamicTrackObjects, floorGates,
          IntroCam, slipstreamVFXPrefab)

 private:
  void InitializeAIEnhancements();
  static std::optional<AIDifficultyConfig> GetMissionDifficultyConfig(const MissionData* mission);
  void InitializeTelemetry();
  void InitializeSlipstream(VKX_CarControllerV3* playerCar);
  void InitializeAudioPriority();
  void LayGridSlots();
  void TagBosses();

  struct Slot {
    vec3 position{0}, angles{0};
  };
  std::vector<Slot> npcDefaultPlaces;  // of the computer cars, by driver
  OrderedMap<Ref<VKX_AICarController>, int> aiLapProgress;
  std::vector<Ref<VKX_AICarController>> aiFinishedRace;
  std::vector<std::string> finishOrder;  // names of cars
  Ref<SlipstreamController> playerSlipstream;
  Ref<AIAudioPriorityManager> audioManager;
  Ref<SceneObject> dressed;
  Ref<SetUsernameDisplay> bossSign;
  int bossAway = 0;  // metres that it tells
  std::string lightNow, lightBefore;  // the second comes back when the track is switched off
};
