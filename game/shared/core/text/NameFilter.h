#pragma once
#include <string>

// Checks the names that players choose.
struct NameFilter {
  static bool IsAcceptable(const std::string& name);  // contains none of the unwanted words
};
