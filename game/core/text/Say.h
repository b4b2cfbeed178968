#pragma once
#include "engine/base/Format.h"
#include "game/core/text/LocalizationManager.h"

// A sentence in the player's language. The English one is its tag in the tables:
//   Say("Zone {0} Complete!", zone + 1)
template <class... Values>
std::string Say(const std::string& english, const Values&... values) {
  return Format(LocalizationManager::Translate(english, english), values...);
}
