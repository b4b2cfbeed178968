#pragma once
#include <string>

// The regions in which the service has rooms, by code. It reports them with an ending, as "eu/*".
struct CloudRegion {
  static std::string GetNameForRegionCode(const std::string& code);  // as players read it; "Automatic" when unknown
  static bool Exists(const std::string& code);
  static std::string GetPunRegionName(const std::string& region);  // without the ending
};
