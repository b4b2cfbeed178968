#pragma once
#include <string>

namespace engine {

// The system's clipboard, shared with other programs. Without a window the program has a private one.
struct Clipboard {
  static void Copy(const std::string& text);
  static std::string Text();
};

}  // namespace engine
