#pragma once
#include "game/core/Singleton.h"

namespace Qv::Utils::Performance {

// Switches parts of the interface on and off without piling them into one frame.
class OptimizedUIManager : public Component {
 public:
  static OptimizedUIManager* Instance();
  void OptimizedSetActive(SceneObject* object, bool active, float delay = 0);
  void SafeSetActive(SceneObject* object, bool active);
  MEMBERS(OptimizedUIManager, Component)
};

}  // namespace Qv::Utils::Performance

using Qv::Utils::Performance::OptimizedUIManager;
