#pragma once
#include <string>
#include <string_view>

#include "engine/base/Members.h"

namespace services {

// Addresses, names, keys and passwords for this installation. content/settings/settings.json contains values for
// development. The file named by ROVANTA_SETTINGS overrides them, so that real ones stay out of the repository. Paths
// are member names joined by dots: "save.password".
class Settings {
 public:
  static engine::Json Find(std::string_view path);  // null when absent
  static std::string Text(std::string_view path, std::string_view otherwise = {});
  static std::string RequiredText(std::string_view path);  // throws, naming the setting, when it is missing or empty

  template <class T>
  static T Get(std::string_view path, T otherwise = {}) {
    if (const engine::Json found = Find(path); !found.is_null()) engine::FromJson(found, path, otherwise);
    return otherwise;
  }
  static void Set(std::string_view path, engine::Json value);  // only until the program ends; for tests
};

}  // namespace services
