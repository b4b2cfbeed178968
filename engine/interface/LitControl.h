#pragma once
#include "engine/interface/Control.h"

namespace engine {

// What the player is being led to: keys and pad begin there, whatever else leads, and Return presses it.
struct LitControl {
  static inline Ref<Control> now;
};

}  // namespace engine
