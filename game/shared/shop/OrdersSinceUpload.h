#pragma once
#include "game/Game.h"

// What was bought on this device. Another device may save in the cloud without knowing of it, at once or months later,
// and its save replaces the one that held the goods. The list stays on this device, beside the times of its files.
struct OrdersSinceUpload {
  static constexpr size_t mostRemembered = 100;
  struct Order {
    std::string transaction, product;
    int season = 0;  // of the race pass
  };
  static void Remember(const Order& order);  // also in a run that has not reached the cloud
  static std::vector<Order> OfThisPlayer();
};
