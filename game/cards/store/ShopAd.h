#pragma once
#include "engine/base/Event.h"

// An advertisement that pays something in the shop or for a quest. When none can be shown the player is told so.
struct ShopAd {
  static void Show(engine::Action<> watched, const std::string& place, const std::string& offer = {});  // for reports
};
