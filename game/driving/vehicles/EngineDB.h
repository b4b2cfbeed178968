#pragma once
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

// The sound of one engine: `playerEngine` and `otherEngine` are templates of sound objects, a richer one for the
// player's own car and a simpler one for all others.
struct EngineInfo {
  std::string engineName, playerEngine, otherEngine;
};
FIELDS(EngineInfo, engineName, playerEngine, otherEngine)

// The catalogue of engine sounds. A car gets the sound of the engine that is named in its data.
class EngineDB {
 public:
  std::vector<EngineInfo> engines;
  std::string enginePrefab;  // template of the object that holds the sound, as a child of the car

  static const EngineDB* Instance();                               // null if the catalogue can't be read
  const EngineInfo* GetEngineByName(std::string_view name) const;  // null if unknown
  static void AddEngineToCar(bool isPlayer, const VKX_CarControllerV3& car);
};
FIELDS(EngineDB, engines, enginePrefab)
