#pragma once
#include <string>
#include <string_view>

#include "engine/base/Members.h"

namespace services {

// The settings of this installation, such as server addresses, keys and passwords. content/settings/settings.json
// contains values for development. The environment variable ROVANTA_SETTINGS can name another file that overrides them,
// so that real passwords stay out of the repository. A path joins the names of nested members by dots: "save.password".
class Settings {
 public:
  static engine::Json Find(std::string_view path);  // null when absent
  static std::string Text(std::string_view path, std::string_view fallback = {});
  static std::string RequiredText(std::string_view path);  // throws, naming the setting, when it is missing or empty

  template <class T>
  static T Get(std::string_view path, T fallback = {}) {
    if (const engine::Json found = Find(path); !found.is_null()) engine::FromJson(found, path, fallback);
    return fallback;
  }
  static void Set(std::string_view path, engine::Json value);  // not saved; for tests
};

}  // namespace services
