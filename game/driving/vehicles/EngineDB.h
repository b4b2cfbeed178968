#pragma once
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

// The sound of an engine in the catalogue: templates of sound objects, with a richer one for the player's own car.
struct EngineInfo {
  std::string engineName, playerEngine, otherEngine;
};
FIELDS(EngineInfo, engineName, playerEngine, otherEngine)

class EngineDB {
 public:
  std::vector<EngineInfo> engines;
  std::string enginePrefab;  // template of the child object that holds the sound

  static const EngineDB* Instance();
  const EngineInfo* GetEngineByName(std::string_view name) const;  // null if unknown
  static void AddEngineToCar(bool isPlayer, const VKX_CarControllerV3& car);
};
FIELDS(EngineDB, engines, enginePrefab)
