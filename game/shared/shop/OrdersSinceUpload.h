#pragma once
#include "game/Game.h"

// Remembers what was bought on this device, so that it can be granted again. Another device may upload a save that
// doesn't contain these purchases, immediately or months later, and thereby replace the one that does. The list is in
// this device's "meta", where the cloud's copy doesn't replace it.
struct OrdersSinceUpload {
  static constexpr size_t maxRemembered = 100;
  struct Order {
    std::string transaction, product;
    int season = 0;  // season of a race pass
  };
  static void Remember(const Order& order);  // works even if this run hasn't reached the cloud
  static std::vector<Order> OfThisPlayer();
};
