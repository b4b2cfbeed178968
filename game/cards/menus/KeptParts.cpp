#include "game/cards/menus/KeptParts.h"

REGISTER(KeptParts)

void KeptParts::OnCreate() {
  const std::vector<SceneObject*>& kept = Scene::Persistent()->Roots();
  for (const Ref<SceneObject>& part : parts) {
    const auto same = [&](const SceneObject* one) { return one->Alive() && one->name == part->name; };
    if (std::none_of(kept.begin(), kept.end(), same)) CopyObject(part.Get())->KeepAcrossScenes();
  }
}
