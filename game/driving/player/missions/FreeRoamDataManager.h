#pragma once
#include "game/shared/core/Singleton.h"

// A set of objects to find in free roaming.
struct FreeRoamData {
  int Id = 0;
  std::string ObjectiveName, ObjectiveDescription;  // Not used so far.
  int ObjectiveCount = 0;
};
FIELDS(FreeRoamData, Id, ObjectiveName, ObjectiveDescription, ObjectiveCount)

// Loads the sets of objects from content.
class FreeRoamDataManager : public Singleton<FreeRoamDataManager> {
 public:
  std::vector<FreeRoamData> freeRoamData;
  void LoadData();
  const FreeRoamData* GetFreeRoamData(int freeRoamId) const;  // null if unknown
  void OnCreate() override {
    Singleton::OnCreate();
    LoadData();
  }
  MEMBERS(FreeRoamDataManager, Component)
};
