#pragma once
#include "game/driving/player/cars/CarData.h"
#include "game/driving/vehicles/kit/VKX_Camera.h"
#include "game/shared/core/Singleton.h"

namespace engine {
class Collider;
}

// How far a car has come on its course
struct CourseProgress {
  int waypoint = 0;               // index of the next one
  int passed = 0;                 // how many the car has passed in all laps
  bool passedLast = false;        // the last waypoint of this lap has been passed
  Ref<Collider> touchedWaypoint;  // the last one that the car drove through, on courses whose waypoints are triggers
};

// Where a car can spawn: a StartPoint in the city, or a position set by code.
class ISpawnPoint {
 public:
  virtual ~ISpawnPoint() = default;
  virtual vec3 Position() const = 0;
  virtual quat Rotation() const = 0;
};

struct ManualSpawnPoint final : ISpawnPoint {
  vec3 position{0};
  quat rotation{1, 0, 0, 0};
  ManualSpawnPoint(vec3 position, quat rotation) : position(position), rotation(rotation) {}
  explicit ManualSpawnPoint(const ISpawnPoint& point) : ManualSpawnPoint(point.Position(), point.Rotation()) {}
  vec3 Position() const override { return position; }
  quat Rotation() const override { return rotation; }
};

class StartPoint : public Component, public ISpawnPoint {
 public:
  vec3 Position() const override { return transform->WorldPosition(); }
  quat Rotation() const override { return transform->WorldRotation(); }
  bool CanUse() const { return carsInside == 0; }
  void OnTriggerEnter(Collider& other) override;
  void OnTriggerExit(Collider& other) override;
  MEMBERS(StartPoint, Component)

 private:
  int carsInside = 0;
};

// What kind of car to spawn. By default it is the player's, on the road and ready to drive.
struct CarOptions {
  SceneObject* garageStand = nullptr;  // only for a car in the garage, which can't be driven
  bool isRival = false;
  bool isControllable = true;
};

// Spawns cars: the player's, those of the rivals, and the one in the garage. Records the positions of the player's car,
// so that it can be rewound after a crash.
class CarManager : public Singleton<CarManager> {
 public:
  Ref<VKX_CarControllerV3> currentCar;
  Ref<VKX_Camera> carCam;
  std::vector<Ref<VKX_CarControllerV3>> npcCars;
  std::vector<Ref<StartPoint>> startPoints;
  Ref<StartPoint> tutorialTwoSpawnPoint, tutorialNineSpawnPoint;
  int rewindSecondsToTrack = 5;  // number of recorded positions
  int rewindTrackingTime = 1;    // seconds between two recordings
  bool trackRewind = true;
  static constexpr int rewindDuration = 3;       // seconds until the car is back; the countdown takes as long
  static constexpr int FREEROAM_SPAWN_ROWS = 4;  // positions at a start point, one behind the other
  static constexpr vec3 FALLBACK_SPAWN_POSITION{-130, 5, -85};

  static SceneObject* Model(const CarDataInfo& info);  // null if it hasn't been downloaded

  void PrepareSpawnPoints();
  static StartPoint* FindInactiveSpawnPointByTag(std::string_view tag);      // also finds active ones
  VKX_CarControllerV3* SpawnCar(int carId, const CarOptions& options = {});  // chooses the place itself
  VKX_CarControllerV3* SpawnMultiplayerCar(const CarDataInfo& info, vec3 position, quat rotation);
  // Spawns a car on the floor or road at this position. Unless it is a rival, it replaces the current one.
  VKX_CarControllerV3* ReplaceCar(int carId, vec3 position, quat rotation, const CarOptions& options = {});
  // Also paints the car and, unless it is a rival, makes it the current one.
  void UpdateCarStats(VKX_CarControllerV3* car, int carId, bool isNPC);
  void ApplySkinMaterial(VKX_CarControllerV3* car, const CarDataInfo& info);  // the paint from the catalogue
  static void ApplyChosenSkin(const VKX_CarControllerV3& car, int carId);     // the skin that the player has selected
  void ChangeCarStat(VKX_CarControllerV3* car, const CarStat& stat, bool useNos, bool useUnlimitedNos);
  std::optional<ManualSpawnPoint> DetermineValidStartPoint() const;  // at a random start point
  StartPoint* GetRandomUsableStartPoint() const;
  StartPoint* GetUsableStartPoint() const;                                           // the first free one
  std::optional<ManualSpawnPoint> TryDetermineFreeRoamMPStartpointFromGrid() const;  // only in a multiplayer city
  static vec3 FindValidGridPosition(vec3 origin, quat heading, int attempts);
  vec3 GetSafeFallbackPosition() const;

  void StopCar(bool stopImmediately);
  void ResetCar();  // moves the car to the origin of the world; only for a car that nobody drives any more
  void ClearNPCs();
  void ChangeCamera(CameraMode mode, bool overrideCamera);
  void ToggleCamera();
  void ResetCamera();

  void TrackCarPosition();           // deletes the recordings and starts new ones
  void CancelCarPositionTracking();  // also deletes the recordings
  void RecordCarPosition();
  int GetRewindIndex() const;
  void SetCarToRewindPoint();

  MEMBERS(CarManager, Component, rewindSecondsToTrack, rewindTrackingTime, trackRewind)

 private:
  std::optional<ManualSpawnPoint> ChooseSpawnPoint() const;
  void PlaceOnFloor(VKX_CarControllerV3* car);
  Routine Rewind();
  struct Recording {
    vec3 position{0};  // zero = nothing recorded yet
    vec3 velocity{0};
    quat rotation{1, 0, 0, 0};
    CourseProgress progress;
    int laps = 0;         // completed
    bool landed = false;  // after a jump
  };
  std::vector<Recording> recordings;
  int rewindIndex = 0;  // the recording to overwrite next
  RoutineHandle tracking;
};
