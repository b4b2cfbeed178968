#include "engine/interface/Theme.h"

#include <set>

#include "engine/assets/Content.h"
#include "engine/base/Log.h"

namespace engine {

namespace {

Theme& LoadedTheme() {
  static Theme theme = [] {
    Theme read;
    Guard("[Theme]", [&] { FromText(Content::ReadOrThrow("theme/theme.json"), "theme.json", read); });
    return read;
  }();
  return theme;
}

// Logs each missing name only once, since it is looked up in every frame.
void LogMissing(const char* kind, const std::string& name) {
  static std::set<std::pair<std::string, std::string>> logged;
  if (logged.emplace(kind, name).second) LogWarning("[Theme] there is no {} called \"{}\"", kind, name);
}

template <class Look>
const Look& LookNamed(const OrderedMap<std::string, Look>& looks, const std::string& name) {
  static const Look defaultLook;
  if (const Look* found = Lookup(looks, name)) return *found;
  LogMissing("look", name);
  return defaultLook;
}

}  // namespace

const Theme& Theme::Get() { return LoadedTheme(); }

void Theme::AddFont(const std::string& name, const std::string& file) {
  Theme& theme = LoadedTheme();
  Font font;
  for (const auto& [replaced, face] : theme.faces) font.faces[replaced] = name;
  theme.faces[name] = {file};
  theme.fonts[name] = std::move(font);
}

const TextStyle& TextStyle::Named(const std::string& name) { return LookNamed(Theme::Get().styles, name); }
const ButtonLook& ButtonLook::Named(const std::string& name) { return LookNamed(Theme::Get().buttons, name); }

std::optional<Colour> Theme::FindColour(const std::string& name) {
  const Colour* found = Lookup(Get().colours, name);
  if (!found && !name.empty())  // texts also write names with a capital letter: <style=Green>
    found = Lookup(Get().colours, char(std::tolower(name[0])) + name.substr(1));
  if (found) return *found;
  Colour colour;
  const std::vector<std::string> errors = FromJson(Json(name), colour);
  return errors.empty() ? std::optional(colour) : std::nullopt;
}

Colour Theme::ColourNamed(const std::string& name) {
  if (const std::optional<Colour> colour = FindColour(name)) return *colour;
  throw std::runtime_error("no colour " + name);
}

std::string Theme::CodeOf(Colour colour) {
  const auto byte = [](float component) { return int(std::lround(Clamp01(component) * 255)); };
  return fmt::format("#{:02X}{:02X}{:02X}", byte(colour.r), byte(colour.g), byte(colour.b));
}

Sign Theme::SignNamed(const std::string& name) {
  std::string key = name.substr(0, name.find_last_not_of(' ') + 1);
  constexpr std::string_view byNumber = " index=";  // <sprite=SHEET index=NUMBER>
  if (const size_t at = key.find(byNumber); at != std::string::npos) key.replace(at, byNumber.size(), " ");
  Sign sign = LookupOr(Get().signs, key, Sign{key, {}, 0});
  sign.code = Icon(sign.icon);
  return sign;
}

uint32_t Theme::Icon(const std::string& name) {
  if (const std::string* code = Lookup(Get().icons, name)) return uint32_t(std::stoul(*code, nullptr, 16));
  if (!name.empty()) LogMissing("icon", name);
  return 0;
}

void Tint::ReadJson(const Json& json, ReadContext& context) {
  if (json.is_string())
    value = Theme::ColourNamed(json.get<std::string>());
  else
    ReadValue(json, value, context);
}

}  // namespace engine
