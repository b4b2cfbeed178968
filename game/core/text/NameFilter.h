#pragma once
#include <string>

// What players may be called.
struct NameFilter {
  static bool IsAcceptable(const std::string& name);  // it holds none of the words that nobody wants to read
};
