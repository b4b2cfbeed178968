#pragma once
#include "game/Game.h"

// Settings of the framework that content may change. There are none yet, so the instance is empty. Not used so far.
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
