#include "game/cards/menus/KeptParts.h"

REGISTER(KeptParts)

void KeptParts::OnCreate() {
  for (const Ref<SceneObject>& part : parts) {
    const auto same = [&](const SceneObject* root) { return root->Alive() && root->name == part->name; };
    if (std::ranges::none_of(Scene::Persistent()->Roots(), same)) CopyObject(part.Get())->KeepAcrossScenes();
  }
}
