#pragma once
#include "game/driving/garage/scene/GarageCarViewState.h"

// Puts cars into the garage: the player's, the one he looks at in the shop, and those on display. What stands where
// it should is left alone.
class GarageCarPreviews : public StrictSingleton<GarageCarPreviews>, public Tandrel::IEventNotifiable {
 public:
  Ref<Transform> mainCarPreviewTransform, unownedCarPreviewTransform;
  std::vector<Ref<Transform>> displayCarPreviewTransforms;
  int LastDisplayedMainCarId = -1;

  // −1 keeps the main car. Returns the car in the main place, or else the one in focus.
  SceneObject* PopulateCars(int newMainCarId);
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
  void ReplaceMissingCar();  // another one is chosen while the model of the chosen one is not here
  bool ChooseMissingCar();   // once it is
  void BringMissingCar();
  void OnCarAcquired();
  void ForceDetail();  // the car in focus in full detail

  Preview _mainCarPreviewInstance, _unownedCarPreviewInstance;
  std::vector<Preview> _displayCarPreviewInstances;
  Ref<SceneObject> _lastForcedLODCar;
};

// Marks the spot from which pictures of cars are meant to be seen. The pictures themselves are made with the content.
class CarThumbnailGenerator : public Component {
 public:
  MEMBERS(CarThumbnailGenerator, Component)
};
