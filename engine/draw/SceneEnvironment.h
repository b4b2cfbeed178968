#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

// Applies an environment, content/environments/NAME.json, as soon as its scene is loaded.
class SceneEnvironment : public Component {
 public:
  std::string environment = "day";
  void OnEnable() override;
  MEMBERS(SceneEnvironment, Component, environment)
};

}  // namespace engine
