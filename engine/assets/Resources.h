#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace engine {

// What is built into the game, by path without ending ("Data/CarData"): texts below content/resources, other kinds
// where their loaders look for them. None, or an empty path, when absent. See Bundle.cpp, which knows the kinds.
class Resources {
 public:
  static std::optional<std::string> Text(std::string_view path);
  static std::string Path(std::string_view path,
                          std::string_view kind);  // for Texture::Load and its like
  // Where such a loader finds it in the content: "meshes/cars/wheel.mesh" for "cars/wheel" of the kind "mesh".
  static std::string FileOf(std::string_view path, std::string_view kind);
};

}  // namespace engine
