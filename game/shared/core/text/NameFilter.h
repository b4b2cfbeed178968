#pragma once
#include <string>

// What players may be called.
struct NameFilter {
  static bool IsAcceptable(const std::string& name);  // it contains none of the unwanted words
};
