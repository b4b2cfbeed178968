#pragma once
#include "game/shared/core/Singleton.h"

// Things of one kind to find in the open city.
struct ObjectiveInfo {
  std::vector<Ref<SceneObject>> objectivePrefab;  // one that was found is inactive
};
FIELDS(ObjectiveInfo, objectivePrefab)

// Driving about freely, and what can be found on the way.
class FreeRoamMode : public Singleton<FreeRoamMode> {
 public:
  enum class CollectibleType { Star, Diamond, CarPart, Barrel };

  std::vector<ObjectiveInfo> objectiveObjects;      // 0: the stars
  std::vector<ObjectiveInfo> realObjectiveObjects;  // 0: car parts, 1: barrels
  int starsCollected = 0, gemsCollected = 0;        // of this run
  static inline Event<CollectibleType> OnFreeRoamCollectibleCollected;

  void Setup(bool goesOn = false);  // with the run that a live race has interrupted
  void StarCollected();
  void GemCollected();
  void PayFinds();  // stars and gems of this run, once
  void PartCollected();
  void BarrelCollected();
  static bool isObjectiveSetComplete(const std::vector<Ref<SceneObject>>& objects);
  bool FreeRoamObjectivesComplete();
  void DoWhenLoaded(Action<> action);  // once the player's car drives in the room of a live game

  void OnQuit() override { PayFinds(); }
  MEMBERS(FreeRoamMode, Component, objectiveObjects, realObjectiveObjects)
};
