#pragma once
#include "engine/assets/Content.h"

// All that lie below a folder of content, by the paths that Template takes: "ui/shop", "scenes/first". A folder that
// has moved would leave a test without anything to check, so an empty one is a failure.
inline std::vector<std::string> TemplatesIn(const std::string& folder) {
  constexpr std::string_view begins = "templates/", ends = ".json";
  std::vector<std::string> paths = engine::Content::List(folder, ends);
  if (paths.empty()) throw std::runtime_error("no templates in " + folder);
  for (std::string& path : paths) {
    path.erase(path.size() - ends.size());
    if (path.starts_with(begins)) path.erase(0, begins.size());
  }
  return paths;
}
