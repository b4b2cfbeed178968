#pragma once
#include <algorithm>

// The three levels of graphics quality. A new level also needs a row in View.cpp and a toggle in ui/settings.json.
struct MobileQualityPolicy {
  static constexpr int highest = 2;
  // Converts a saved setting to a level, or to −1 if there is none. Older versions had a fourth level.
  static int NormalizePreference(int value) { return value < 0 || value > 3 ? -1 : ClampTier(value); }
  static int ClampTier(int value) { return std::clamp(value, 0, highest); }
  static int Resolve(int preference, int hardwareTier) {
    const int level = NormalizePreference(preference);
    return level >= 0 ? level : ClampTier(hardwareTier);
  }
};
