#pragma once
#include "engine/platform/Device.h"
#include "game/Game.h"

struct QvUniqueID {
  static std::string GetUID() { return Device::Id(); }
};
