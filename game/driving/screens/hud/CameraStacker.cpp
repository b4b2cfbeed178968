#include "game/driving/screens/hud/CameraStacker.h"

#include "engine/scene/Scene.h"

REGISTER(CameraStacker)

void CameraStacker::OnCreate() {
  baseCamera = Get<Camera>();
  Scene::loaded.Add(this, [this](Scene*) { RebuildStack(); });
}

void CameraStacker::RebuildStack() {
  if (!baseCamera) return;
  int topDepth = baseCamera->depth;
  for (Camera* camera : FindAll<Camera>(Inactive::Include))
    if (camera != baseCamera && !camera->picture) camera->depth = ++topDepth;
}
