#pragma once
#include "engine/base/OrderedMap.h"
#include "game/driving/player/cars/CarData.h"

// A price or a reward. `value` is the amount, but for a car it is the car's id, and for a mod or a skin a tier.
struct ResourceItem {
  ResourceType rType = ResourceType::Coin;
  int value = 0;
};
FIELDS(ResourceItem, rType, value)

using Rewards = OrderedMap<ResourceType, int>;  // granted in this order
