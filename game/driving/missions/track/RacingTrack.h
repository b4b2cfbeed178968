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

// One course in the city: its grid, waypoints, gates and laps, the rivals in the current race, and the finishing order.
// Inactive until a mission needs it.
//   TrackLaps.cpp: laps and places   TrackRivals.cpp: setting up the rivals
class RacingTrack : public Component {
 public:
  // Set by content
  int level = 0;  // missions refer to the track by this number
  int requiredLaps = 1;
  std::string dressing;  // template with the props along the course; loaded when the track is activated
  std::string light;     // lighting environment, unless the mission names another one
  Ref<StartingGate> startingGate;
  Ref<Transform> startingPoint, goalPoint;
  Ref<Transform> startingPoint2;  // nothing reads it so far
  Ref<VKX_AIWaypointsContainer> wayPointsContainer;
  std::vector<Ref<SceneObject>> npcStartPoints;
  std::vector<Ref<Transform>> onlineStartPoints;  // nothing reads them so far
  std::vector<Ref<DynamicTrackObjects>> dynamicTrackObjects;
  // In missions about jumping, the gate that the car touches decides how well the player has done.
  std::vector<Ref<Gate>> floorGates;
  Ref<SceneObject> IntroCam, slipstreamVFXPrefab;

  // In drag races each car drives straight to the finish, in its own lane.
  static bool IsDragLevel(int level);
  bool IsDragTrack() const { return IsDragLevel(level); }

  // The race
  std::vector<Ref<VKX_AICarController>> carAIControllers;  // in grid order
  int playerCurrentLap = 0;                                // laps that the player has completed
  Event<int, int> onLapCompleted;                          // completed lap, number of laps
  void PrepareNPCPositions();
  std::pair<vec3, quat> GetPlayerGridPosition() const;
  std::pair<vec3, quat> GetGridPosition(int gridIndex) const;
  void StartCountDown(int number);
  void OnGameStarts();
  void StopCar();  // stops all rivals
  void Reset();
  VKX_AICarController* Boss() const;  // null if the race has none

  // Laps and places
  bool OnAICrossedFinishLine(VKX_AICarController* ai);       // true if that was its last lap
  bool OnPlayerCrossedFinishLine(WayPointTracker* tracker);  // true if that was the last lap
  void SetPlayerLaps(int completed);                         // after a rewind across the finish line
  void MarkAIFinished(VKX_AICarController* ai);
  bool HasAICompletedRace(VKX_AICarController* ai) const;
  bool HasAICompletedRace() const { return FinishedCount() > 0; }
  int FinishedCount() const;  // rivals only
  int GetAICurrentLap(VKX_AICarController* ai) const;
  int GetTotalRacers() const { return int(carAIControllers.size()) + 1; }
  double firstFinish = 0;                                  // game time at which the first car finished
  int RecordFinish(const std::string& carName);            // returns the place
  int GetFinalPosition(const std::string& carName) const;  // −1 if it hasn't finished
  int PlaceOnRoad(const WayPointTracker& player) const;    // the place of a player who hasn't finished
  // How far a car has come that hasn't finished: how many waypoints it is past, then the distance to the next one as a
  // negative number. The car with the greater result is ahead. `counted`: waypoints counted for it, in all laps.
  std::pair<int, float> Progress(vec3 car, int counted) const;
  void ResetLaps();
  void ResetFinishOrder();

  // Jumps
  int FurthestActivatedGate() const;  // −1: none
  // Despite its name, returns the closest gate that was activated, where the car landed; −1: none.
  int ClosestUnactivatedGate() const;
  void ResetGates();

  // The difficulty of one rival: that of the race, with the mission's changes for this rival.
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
  std::vector<Slot> npcGridSlots;  // grid positions of the rivals, in the order of carAIControllers
  OrderedMap<Ref<VKX_AICarController>, int> aiLapProgress;
  std::vector<Ref<VKX_AICarController>> aiFinishedRace;
  std::vector<std::string> finishOrder;  // names of the cars
  Ref<SlipstreamController> playerSlipstream;
  Ref<AIAudioPriorityManager> audioManager;
  Ref<SceneObject> loadedDressing;
  Ref<SetUsernameDisplay> bossSign;
  int bossDistance = 0;     // distance shown on `bossSign`, in metres
  std::string lightNow;     // environment that this track has set
  std::string lightBefore;  // environment to restore when the track is deactivated
};
