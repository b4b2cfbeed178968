#include "services/Settings.h"

#include "engine/assets/Content.h"
#include "engine/base/File.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/platform/SystemDialog.h"

using engine::Json;

namespace services {
namespace {

constexpr std::string_view file = "settings/settings.json";

// Tells the author of the file that it is ignored. The game continues with its own settings.
void ReportProblem(const std::string& problem) {
  engine::LogError("[Settings] {}", problem);
  engine::PostToMain(
      [problem] { engine::SystemDialog::Show("Settings", "Your own settings are left out: " + problem, {"OK", {}}); });
}

// Tables whose keys are chosen by the installation: names of services, events, functions, regions, types and stores.
constexpr std::string_view tables[] = {"answers",          "attribution.tokens", "functions.answers", "rooms.regions",
                                       "save.formerTypes", "store.pages",        "store.reviews"};

// Compares the user's settings with ours. A misspelt name would silently change nothing, and a value of the wrong type
// would be missing where it is needed.
void Compare(const Json& own, const Json& defaults, const std::string& prefix) {
  for (const auto& [name, value] : own.items()) {
    if (!defaults.contains(name)) {
      engine::LogWarning("[Settings] {} has no \"{}{}\": nothing may read yours", file, prefix, name);
      continue;
    }
    const Json& ours = defaults.at(name);
    if (const std::string_view kind = ours.type_name(); kind != "null" && kind != value.type_name())
      throw std::runtime_error(fmt::format("\"{}{}\" has to be of the kind {}", prefix, name, kind));
    if (value.is_object() && !engine::Contains(tables, prefix + name)) Compare(value, ours, prefix + name + ".");
  }
}

// Never destroyed, because other threads may still write files and need a key while the program ends.
Json& AllSettings() {
  static Json& settings = *new Json([] {
    Json all = engine::ParseJson(engine::Content::ReadOrThrow(file), file);
    if (const char* own = std::getenv("ROVANTA_SETTINGS"); own && *own) try {
        const auto text = engine::ReadFile(own);
        if (!text) throw std::runtime_error(std::string(own) + " is not there");
        const Json read = engine::ParseJson(*text, own);
        if (!read.is_object()) throw std::runtime_error(std::string(own) + " has to begin with {");
        Compare(read, all, "");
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

std::string Settings::Text(std::string_view path, std::string_view otherwise) {
  const Json found = Find(path);
  if (found.is_string()) return found.get<std::string>();
  if (!found.is_null()) engine::LogError("[Settings] \"{}\" has to be a text in quotes", path);
  return std::string(otherwise);
}

std::string Settings::RequiredText(std::string_view path) {
  if (std::string text = Text(path); !text.empty()) return text;
  throw std::runtime_error("the setting \"" + std::string(path) + "\" is missing in " + std::string(file));
}

void Settings::Set(std::string_view path, Json value) { AllSettings()[Pointer(path)] = std::move(value); }

}  // namespace services
