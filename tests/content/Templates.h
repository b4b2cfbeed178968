#pragma once
#include "engine/assets/Content.h"

// All templates below a content folder, by the paths that Template takes: "ui/shop", "scenes/first". Throws if there
// are none: otherwise a test would check nothing once a folder has moved.
inline std::vector<std::string> TemplatesIn(const std::string& folder) {
  constexpr std::string_view prefix = "templates/", extension = ".json";
  std::vector<std::string> paths = engine::Content::List(folder, extension);
  if (paths.empty()) throw std::runtime_error("no templates in " + folder);
  for (std::string& path : paths) {
    path.erase(path.size() - extension.size());
    if (path.starts_with(prefix)) path.erase(0, prefix.size());
  }
  return paths;
}
