#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace engine {

// What is built into the game, by path without ending ("Data/CarData") and kind. It lies below content/resources; none,
// or an empty path, when absent.
class Resources {
 public:
  static std::optional<std::string> Text(std::string_view path);
  static std::string Path(std::string_view path,
                          std::string_view kind);  // content path: "picture", "sound", "template"
};

}  // namespace engine
