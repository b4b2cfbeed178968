#include "game/driving/player/missions/FreeRoamDataManager.h"

#include "engine/assets/Resources.h"

REGISTER(FreeRoamDataManager)

void FreeRoamDataManager::LoadData() {
  freeRoamData.clear();
  const auto text = Resources::Text("FreeRoam");
  if (!text) return;
  const Json document = ParseJson(*text, "FreeRoam");
  if (document.contains("FreeRoamData")) FromJson(document["FreeRoamData"], "FreeRoam", freeRoamData);
}

const FreeRoamData* FreeRoamDataManager::GetFreeRoamData(int id) const {
  for (const FreeRoamData& set : freeRoamData)
    if (set.Id == id) return &set;
  return nullptr;
}
