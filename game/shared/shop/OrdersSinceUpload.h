#pragma once
#include "game/Game.h"

// What was bought on this device and may be missing in the player's save in the cloud: what has not reached it yet, and
// the latest orders. Another device may save there, and its save replaces the one that held the goods. The list stays
// on this device, beside the times of its files.
struct OrdersSinceUpload {
  struct Order {
    std::string transaction, product;
    int season = 0;  // of the race pass
  };
  static void Remember(const Order& order);  // nothing where saves stay on the device
  static std::vector<Order> OfThisPlayer();
  static void Uploaded(const std::string& file, const std::string& text);
};
