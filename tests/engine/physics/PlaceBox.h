#pragma once
#include "engine/physics/Collider.h"

// Adds a box to drive on or crash into, or to drive through if it is a trigger. `at` is its centre, relative to
// `parent` if there is one.
inline engine::BoxCollider* PlaceBox(const std::string& name, engine::vec3 at, engine::vec3 size, bool trigger = false,
                                     engine::SceneObject* parent = nullptr) {
  auto* object = new engine::SceneObject(name, parent);
  object->SetActive(false);
  object->transform->SetPosition(at);
  auto* box = object->Add<engine::BoxCollider>();
  box->size = size;
  box->isTrigger = trigger;
  object->SetActive(true);
  return box;
}
