#pragma once
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

// What an engine of the catalogue sounds like: templates of sound objects, a rich one for the player's own car.
struct EngineInfo {
  std::string engineName, playerEngine, otherEngine;
};
FIELDS(EngineInfo, engineName, playerEngine, otherEngine)

class EngineDB {
 public:
  std::vector<EngineInfo> engines;
  std::string enginePrefab;  // the child of a car that holds the sound

  static const EngineDB* Instance();
  const EngineInfo* GetEngineByName(std::string_view name) const;  // none when unknown
  static void AddEngineToCar(bool isPlayer, const VKX_CarControllerV3& car);
};
FIELDS(EngineDB, engines, enginePrefab)
