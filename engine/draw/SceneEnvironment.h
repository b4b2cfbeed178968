#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

// Gives the world the light of its scene as soon as the scene is there: content/environments/NAME.json.
class SceneEnvironment : public Component {
 public:
  std::string environment = "day";
  void OnEnable() override;
  MEMBERS(SceneEnvironment, Component, environment)
};

}  // namespace engine
