#pragma once
#include "engine/physics/Collider.h"

// Something to drive on, to run into or, as a trigger, through. `at` is its middle, seen from `parent` if there is one.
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
