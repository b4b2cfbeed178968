#pragma once
#include "game/driving/player/cars/CarData.h"
#include "game/driving/vehicles/kit/VKX_Camera.h"
#include "game/shared/core/Singleton.h"

namespace engine {
class Collider;
}

// How far a car is on its course: the next waypoint, and how many it has passed in all laps.
struct CourseProgress {
  int waypoint = 0, passed = 0;
  bool passedLast = false;  // of this lap
  Ref<Collider> marker;     // that it drove through last, where markers count
};

// Where a car may appear: a place in the city, or one made up by code.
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

// Puts cars into the world: the player's, those of the computer drivers and the one in the garage. Remembers where the
// player's car was, so that it can be taken back after a crash.
class CarManager : public Singleton<CarManager> {
 public:
  Ref<VKX_CarControllerV3> currentCar;
  Ref<VKX_Camera> carCam;
  std::vector<Ref<VKX_CarControllerV3>> npcCars;
  std::vector<Ref<StartPoint>> startPoints;
  Ref<StartPoint> tutorialTwoSpawnPoint, tutorialNineSpawnPoint;
  int rewindSecondsToTrack = 5;  // places that are remembered
  int rewindTrackingTime = 1;    // seconds from one to the next
  bool trackRewind = true;
  static constexpr int rewindLasts = 3;  // seconds in which the car goes back, and of the count until he may drive
  static constexpr int FREEROAM_SPAWN_ROWS = 4;  // places at a start point, for several cars
  static constexpr vec3 FALLBACK_SPAWN_POSITION{-130, 5, -85};

  static SceneObject* Model(const CarDataInfo& info);  // none when the device does not have it

  void PrepareSpawnPoints();
  static StartPoint* FindInactiveSpawnPointByTag(std::string_view tag);  // active ones too
  VKX_CarControllerV3* SpawnCar(int carId, bool isInGarage, SceneObject* parent, bool isNPC);
  VKX_CarControllerV3* MakeSharedCar(const CarDataInfo& info, vec3 position, quat rotation);
  VKX_CarControllerV3* ReplaceCar(int carId, vec3 position, quat rotation, bool isControllable, SceneObject* parent,
                                  bool isNPC, bool isGarageCar);
  void UpdateCarStats(VKX_CarControllerV3* car, int carId, bool isNPC);
  void ApplySkinMaterial(VKX_CarControllerV3* car, const CarDataInfo& info);
  static void ApplyChosenSkin(const VKX_CarControllerV3& car, int carId);  // the player's own choice
  void ChangeCarStat(VKX_CarControllerV3* car, const CarStat& stat, bool useNos, bool useUnlimitedNos);
  std::optional<ManualSpawnPoint> DetermineValidStartPoint() const;
  StartPoint* GetRandomUsableStartPoint() const;
  StartPoint* GetUsableStartPoint() const;  // the first that is free
  std::optional<ManualSpawnPoint> TryDetermineFreeRoamMPStartpointFromGrid() const;
  static vec3 FindValidGridPosition(vec3 origin, quat heading, int attempts);
  vec3 GetSafeFallbackPosition() const;

  void StopCar(bool stopImmediately);
  void ResetCar();  // to the middle of the world: only for a car that nobody drives any more
  void ClearNPCs();
  void ChangeCamera(CameraMode mode, bool overrideCamera);
  void ToggleCamera();
  void ResetCamera();

  void TrackCarPosition();
  void CancelCarPositionTracking();
  void RecordCarPosition();
  int GetRewindIndex() const;
  void SetCarToRewindPoint();

  MEMBERS(CarManager, Component, rewindSecondsToTrack, rewindTrackingTime, trackRewind)

 private:
  std::optional<ManualSpawnPoint> ChooseSpawnPoint() const;
  void PlaceOnFloor(VKX_CarControllerV3* car);
  Routine Rewind();
  struct Recording {
    vec3 position{0};  // the origin: nothing is recorded yet
    vec3 speed{0};
    quat rotation{1, 0, 0, 0};
    CourseProgress progress;
    int laps = 0;         // completed
    bool landed = false;  // after a leap
  };
  std::vector<Recording> recordings;
  int rewindIndex = 0;
  RoutineHandle tracking;
};
