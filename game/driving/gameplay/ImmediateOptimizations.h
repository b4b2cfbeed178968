#pragma once
#include "game/Game.h"

namespace Qv::Utils {

// Sets the frame rate before the first scene. If the device is short of memory, it also returns freed memory to the
// system, but never while the player is driving.
class ImmediateOptimizations : public Component {
 public:
  static constexpr int order = -1000;  // before ordinary components
  static void Init();

  void OnCreate() override;
  MEMBERS(ImmediateOptimizations, Component)

 private:
  Routine GiveBackMemory();
  static inline Ref<ImmediateOptimizations> instance;
};

}  // namespace Qv::Utils
