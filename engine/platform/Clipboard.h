#pragma once
#include <string>

namespace engine {

// What the player copies here he can paste elsewhere, and the other way round. Programs without a window have one of
// their own.
struct Clipboard {
  static void Copy(const std::string& text);
  static std::string Text();
};

}  // namespace engine
