#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace engine {

// Finds the files that are built into the game, by path without ending ("Data/CarData"): texts in content/resources,
// other kinds where their loaders look for them. Returns nothing, or an empty path, if there is no such file. The kinds
// are listed in Bundle.cpp.
class Resources {
 public:
  static std::optional<std::string> Text(std::string_view path);
  // The path for Texture::Load and similar functions: `path` itself, or empty if there is no such file.
  static std::string Path(std::string_view path, std::string_view kind);
  // The content path that these functions read: "meshes/cars/wheel.mesh" for "cars/wheel" of the kind "mesh".
  static std::string FileOf(std::string_view path, std::string_view kind);
};

}  // namespace engine
