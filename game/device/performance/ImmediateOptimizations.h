#pragma once
#include "game/Game.h"

namespace Qv::Utils {

// Sets the pace before the first scene. While the machine is short of memory, it gives back what the game has freed,
// but never while somebody races.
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
