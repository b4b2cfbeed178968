#include "game/driving/screens/forms/AdjustPPU.h"

#include "engine/draw/MeshRenderer.h"
#include "engine/physics/Collider.h"
#include "game/shared/device/DeviceInfo.h"

namespace standardmodules::Scripts {

REGISTER(AdjustPPU)
REGISTER(AddChildMeshColliders)

float AdjustPPU::GetTargetPixelsPerUnit() const { return DeviceInfo::IsDeviceTablet() ? tablet : phone; }

void AdjustPPU::Apply() {
  if (Image* image = Get<Image>(); image && image->slice > 0) image->perUnit = GetTargetPixelsPerUnit();
}

void AddChildMeshColliders::AddMeshColliders() {
  int added = 0;
  for (const MeshRenderer* renderer : object->AllInChildren<MeshRenderer>(Inactive::Include)) {
    SceneObject& part = *renderer->object;
    if (part.Get<MeshCollider>() || renderer->levels.empty() || renderer->levels[0].mesh->path.empty()) continue;
    const bool active = part.ActiveSelf();
    part.SetActive(false);  // a collider only builds its shape when it is activated
    part.Add<MeshCollider>()->mesh = renderer->levels[0].mesh->path;
    part.SetActive(active);
    ++added;
  }
  Log("Added {} MeshColliders", added);
}

void AddChildMeshColliders::RemoveMeshColliders() {
  const auto colliders = object->AllInChildren<MeshCollider>(Inactive::Include);
  for (MeshCollider* collider : colliders) Destroy(collider);
  Log("Removed {} MeshColliders", colliders.size());
}

}  // namespace standardmodules::Scripts
