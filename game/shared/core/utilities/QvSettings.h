#pragma once
#include "game/Game.h"

// What content may set for the framework itself: so far nothing, so the instance is always empty.
class QvSettings {
 public:
  static constexpr const char* assetName = "QvSettings";
  static const std::shared_ptr<QvSettings>& Instance() {
    if (!instance) instance = std::make_shared<QvSettings>();
    return instance;
  }
  static void SetInstance(std::shared_ptr<QvSettings> settings) { instance = std::move(settings); }

 private:
  static inline std::shared_ptr<QvSettings> instance;
};
