#pragma once
#include "game/driving/garage/scene/GarageCarViewState.h"

// Spawns the cars in the garage: the main car, which is the one that the player drives, the unowned car viewed in the
// shop, and the player's cars on display. Cars that are already in the right place are kept.
class GarageCarPreviews : public StrictSingleton<GarageCarPreviews>, public Tandrel::IEventNotifiable {
 public:
  Ref<Transform> mainCarPreviewTransform, unownedCarPreviewTransform;
  std::vector<Ref<Transform>> displayCarPreviewTransforms;
  int LastDisplayedMainCarId = -1;

  // Shows a car: as the main car if the player owns it, otherwise in the place for unowned cars. Also updates the cars
  // on display; −1 does only that. Returns the new car, or for −1 the focused one; null if the new one can't be shown.
  SceneObject* PopulateCars(int newMainCarId);
  // The focused car is the one that the current view shows.
  SceneObject* GetCurrentFocusedCar() const { return Focused().object.Get(); }
  int GetCurrentFocusedCarId() const { return Focused().carId; }
  SceneObject* GetMostRecentlySpawnedMainCar() const;
  SceneObject* GetSpawnedDisplayCar(int slot) const;
  SceneObject* SpawnCar(int carId, const Transform& anchor);
  void Reset();
  void OnEventHappend(Tandrel::EventType eventType) override;

  GarageCarPreviews() { autoFlagDDOL = false; }
  void OnCreate() override;
  void OnStart() override;
  MEMBERS(GarageCarPreviews, Component, mainCarPreviewTransform, unownedCarPreviewTransform,
          displayCarPreviewTransforms)

 private:
  struct Preview {
    int carId = -1;
    Ref<SceneObject> object;
    void Clear();
  };
  const Preview& Focused() const;
  SceneObject* PlaceMainCar(int carId, bool owned);
  SceneObject* SpawnOwnedCar(int carId);
  void ReplaceMissingCar();  // selects another car while the model of the selected one is missing
  bool RestoreMissingCar();  // selects the missing car again once its model is available; returns whether it did
  void OnBundleLoaded();
  void OnCarAcquired();
  void ForceDetail();  // shows the focused car in full detail

  Preview _mainCarPreviewInstance, _unownedCarPreviewInstance;
  std::vector<Preview> _displayCarPreviewInstances;
  Ref<SceneObject> _lastForcedLODCar;
};

// Marks the position from which the thumbnails of cars are taken. No scene uses it so far, since tools/cars draws them
// without it.
class CarThumbnailGenerator : public Component {
 public:
  MEMBERS(CarThumbnailGenerator, Component)
};
