#pragma once
#include "engine/base/Event.h"

// Shows an ad that earns the player something. If none is available, the player gets a message.
struct ShopAd {
  // `placement` and `offer` are for reports. If there is no `onFailed`, a failure is only logged.
  static void Show(engine::Action<> onWatched, const std::string& placement, const std::string& offer = {},
                   engine::Action<> onFailed = {});
};
