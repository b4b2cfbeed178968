#pragma once
#include "engine/base/OrderedMap.h"
#include "game/driving/player/cars/CarData.h"

// A price or a gift: a kind and an amount. For a car the amount is its id, for a bonus part and a skin a tier.
struct ResourceItem {
  ResourceType rType = ResourceType::Coin;
  int value = 0;
};
FIELDS(ResourceItem, rType, value)

using Rewards = OrderedMap<ResourceType, int>;  // granted in this order
