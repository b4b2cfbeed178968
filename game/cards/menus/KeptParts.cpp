#include "game/cards/menus/KeptParts.h"

REGISTER(KeptParts)

void KeptParts::OnCreate() {
  const std::vector<SceneObject*>& persistentObjects = Scene::Persistent()->Roots();
  for (const Ref<SceneObject>& part : parts) {
    const auto same = [&](const SceneObject* root) { return root->Alive() && root->name == part->name; };
    if (std::none_of(persistentObjects.begin(), persistentObjects.end(), same))
      CopyObject(part.Get())->KeepAcrossScenes();
  }
}
