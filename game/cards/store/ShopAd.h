#pragma once
#include "engine/base/Event.h"

// Shows an ad that earns the player something. If none is available, the player gets a message.
struct ShopAd {
  // `place` and `offer` are for reports. Without `failed`, a warning is logged.
  static void Show(engine::Action<> watched, const std::string& place, const std::string& offer = {},
                   engine::Action<> failed = {});
};
