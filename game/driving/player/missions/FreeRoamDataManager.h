#pragma once
#include "game/shared/core/Singleton.h"

// Things to find in the open city, as a set.
struct FreeRoamData {
  int Id = 0;
  std::string ObjectiveName, ObjectiveDescription;
  int ObjectiveCount = 0;
};
FIELDS(FreeRoamData, Id, ObjectiveName, ObjectiveDescription, ObjectiveCount)

class FreeRoamDataManager : public Singleton<FreeRoamDataManager> {
 public:
  std::vector<FreeRoamData> freeRoamData;
  void LoadData();
  const FreeRoamData* GetFreeRoamData(int freeRoamId) const;  // none when unknown
  void OnCreate() override {
    Singleton::OnCreate();
    LoadData();
  }
  MEMBERS(FreeRoamDataManager, Component)
};
