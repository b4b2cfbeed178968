#include "game/driving/vehicles/EngineDB.h"

#include "engine/assets/Resources.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/shared/startup/bundles/AssetManager.h"

const EngineDB* EngineDB::Instance() {
  static std::unique_ptr<EngineDB> instance;
  if (instance) return instance.get();
  const TextAsset text = AssetManager::Available() ? AssetManager::Instance()->LoadEngineDb()
                                                   : Resources::Text("Databases/EngineDatabase");
  if (text)
    Guard("[EngineDB] Loading", [&] {
      auto read = std::make_unique<EngineDB>();
      for (const std::string& error : FromJson(ParseJson(*text, "EngineDatabase"), *read))
        LogError("[EngineDB] {}", error);
      instance = std::move(read);
    });
  return instance.get();
}

const EngineInfo* EngineDB::GetEngineByName(std::string_view name) const {
  for (const EngineInfo& engine : engines)
    if (engine.engineName == name) return &engine;
  return nullptr;
}

void EngineDB::AddEngineToCar(bool isPlayer, const VKX_CarControllerV3& car) {
  const EngineDB* database = Instance();
  const CarDataInfo* info = CarDataManager::Instance()->GetCarData(car.carId);
  const EngineInfo* engine = database && info ? database->GetEngineByName(info->EngineName) : nullptr;
  if (!engine) return;
  const std::string& sound = isPlayer ? engine->playerEngine : engine->otherEngine;
  const SceneObject* holder = sound.empty() ? nullptr : Template::Load(database->enginePrefab);
  if (!holder || car.object->Child(holder->name)) return;  // the car already has an engine
  if (const SceneObject* soundObject = Template::Load(sound)) Copy(soundObject, Copy(holder, car.object));
}
