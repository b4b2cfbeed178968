#pragma once
#include "game/shared/core/Singleton.h"

// Collectibles of one kind in the open city.
struct ObjectiveInfo {
  std::vector<Ref<SceneObject>> objectivePrefab;  // inactive once found
};
FIELDS(ObjectiveInfo, objectivePrefab)

// Free roaming, and the collectibles that can be found on the way.
class FreeRoamMode : public Singleton<FreeRoamMode> {
 public:
  enum class CollectibleType { Star, Diamond, CarPart, Barrel };

  std::vector<ObjectiveInfo> objectiveObjects;      // 0: the stars
  std::vector<ObjectiveInfo> realObjectiveObjects;  // 0: car parts, 1: barrels
  int starsCollected = 0, gemsCollected = 0;        // in this run; paid out as coins and diamonds
  static inline Event<CollectibleType> OnFreeRoamCollectibleCollected;

  void Setup(bool resumes = false);  // `resumes`: continues a run that was interrupted by a live race
  void StarCollected();
  void GemCollected();
  void PayCollectibles();  // pays out this run's stars and gems, only once
  void PartCollected();
  void BarrelCollected();
  static bool isObjectiveSetComplete(const std::vector<Ref<SceneObject>>& objects);
  bool FreeRoamObjectivesComplete();   // also saves which sets are complete; not called so far
  void DoWhenLoaded(Action<> action);  // runs it once the player is driving in an online room

  void OnQuit() override { PayCollectibles(); }
  MEMBERS(FreeRoamMode, Component, objectiveObjects, realObjectiveObjects)
};
