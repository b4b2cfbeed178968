#pragma once
#include <string>

// The regions of the online service, by code, such as "eu". The service reports them with a suffix: "eu/*".
struct CloudRegion {
  static std::string GetNameForRegionCode(const std::string& code);  // as shown to players; "Automatic" if unknown
  static bool Exists(const std::string& code);
  static std::string GetPunRegionName(const std::string& region);  // without the suffix
};
