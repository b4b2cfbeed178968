#include "game/gameplay/FirstDrive.h"

#include "engine/draw/MeshRenderer.h"
#include "game/gameplay/TrackData.h"
#include "game/vehicles/kit/VKX_SceneManager.h"

REGISTER(FirstDrive)

void FirstDrive::OnStart() { Run(Begin()); }

Routine FirstDrive::Begin() {
  co_await Scene::Load("game_newroadnetwork", true);
  const TrackData* course = TrackData::Numbered(track);
  if (!course) co_return LogError("[FirstDrive] there is no track {}", track);
  if (!course->dressing.empty())
    (new SceneObject("Dressing"))->Add<MeshRenderer>()->SetMesh(Mesh::Load(course->dressing));
  CarManager* cars = CarManager::Instance();
  cars->PrepareSpawnPoints();
  const vec3 aboveRoad(0, 0.05f, 0);
  for (size_t i = 0; i < rivals.size(); ++i)
    cars->ReplaceCar(rivals[i], course->GridPlace(int(i)) + aboveRoad, course->GridRotation(), true, nullptr, true,
                     false);
  cars->ReplaceCar(carId, course->GridPlace(int(rivals.size())) + aboveRoad, course->GridRotation(), true, nullptr,
                   false, false);
}
