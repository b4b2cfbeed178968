#pragma once
#include "engine/base/Event.h"

// An advertisement that pays the player something. When none can be shown the player is told so.
struct ShopAd {
  // `place` and `offer` are for reports. Without `failed` a warning is logged.
  static void Show(engine::Action<> watched, const std::string& place, const std::string& offer = {},
                   engine::Action<> failed = {});
};
