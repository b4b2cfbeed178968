#include "services/Settings.h"

#include "engine/assets/Content.h"
#include "engine/base/File.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/platform/SystemDialog.h"

using engine::Json;

namespace services {
namespace {

constexpr std::string_view defaultsFile = "settings/settings.json";

// Reports why the file with overrides is ignored. The game continues with the default settings.
void ReportProblem(const std::string& problem) {
  engine::LogError("[Settings] {}", problem);
  engine::PostToMain(
      [problem] { engine::SystemDialog::Show("Settings", "Your own settings are left out: " + problem, {"OK", {}}); });
}

// Objects in the settings whose keys can be chosen freely, such as names of events or regions. CheckOverrides() doesn't
// compare these keys.
constexpr std::string_view tablesWithFreeKeys[] = {"answers",       "attribution.tokens", "functions.answers",
                                                   "rooms.regions", "save.formerTypes",   "store.pages",
                                                   "store.reviews"};

// Compares the overrides with the default settings. Logs unknown names, because a misspelt one has no effect. Throws if
// a value has the wrong type, because the game would use a fallback instead.
void CheckOverrides(const Json& overrides, const Json& defaults, const std::string& prefix) {
  for (const auto& [name, value] : overrides.items()) {
    if (!defaults.contains(name)) {
      engine::LogWarning("[Settings] {} has no \"{}{}\": nothing may read yours", defaultsFile, prefix, name);
      continue;
    }
    const Json& expected = defaults.at(name);
    if (const std::string_view kind = expected.type_name(); kind != "null" && kind != value.type_name())
      throw std::runtime_error(fmt::format("\"{}{}\" has to be of the kind {}", prefix, name, kind));
    if (value.is_object() && !engine::Contains(tablesWithFreeKeys, prefix + name))
      CheckOverrides(value, expected, prefix + name + ".");
  }
}

// Never destroyed, because other threads may still encrypt files with the password from the settings while the program
// ends.
Json& AllSettings() {
  static Json& settings = *new Json([] {
    Json all = engine::ParseJson(engine::Content::ReadOrThrow(defaultsFile), defaultsFile);
    const char* overrides = std::getenv("ROVANTA_SETTINGS");
    if (!overrides || !*overrides) return all;
    try {
      const auto text = engine::ReadFile(overrides);
      if (!text) throw std::runtime_error(std::string(overrides) + " is not there");
      const Json read = engine::ParseJson(*text, overrides);
      if (!read.is_object()) throw std::runtime_error(std::string(overrides) + " has to begin with {");
      CheckOverrides(read, all, "");
      all.merge_patch(read);
    } catch (const std::exception& error) {
      ReportProblem(error.what());
    }
    return all;
  }());
  return settings;
}

Json::json_pointer Pointer(std::string_view path) {
  std::string text = "/" + std::string(path);
  std::replace(text.begin(), text.end(), '.', '/');
  return Json::json_pointer(text);
}

}  // namespace

Json Settings::Find(std::string_view path) {
  const Json::json_pointer at = Pointer(path);
  return AllSettings().contains(at) ? AllSettings()[at] : Json();
}

std::string Settings::Text(std::string_view path, std::string_view fallback) {
  const Json found = Find(path);
  if (found.is_string()) return found.get<std::string>();
  if (!found.is_null()) engine::LogError("[Settings] \"{}\" has to be a text in quotes", path);
  return std::string(fallback);
}

std::string Settings::RequiredText(std::string_view path) {
  if (std::string text = Text(path); !text.empty()) return text;
  throw std::runtime_error("the setting \"" + std::string(path) + "\" is missing in " + std::string(defaultsFile));
}

void Settings::Set(std::string_view path, Json value) { AllSettings()[Pointer(path)] = std::move(value); }

}  // namespace services
