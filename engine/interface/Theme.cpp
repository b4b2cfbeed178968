#include "engine/interface/Theme.h"

#include "engine/assets/Content.h"
#include "engine/base/Log.h"

namespace engine {

const Theme& Theme::Get() {
  static const Theme theme = [] {
    Theme read;
    Guard("[Theme]", [&] {
      for (const std::string& fault : FromJson(ParseJson(Content::Need("theme/theme.json")), read))
        LogError("[Theme] {}", fault);
    });
    return read;
  }();
  return theme;
}

Colour Theme::ColourNamed(const std::string& name) {
  const auto found = Get().colours.find(name);
  if (found != Get().colours.end()) return found->second;
  Colour colour;
  for (const std::string& fault : FromJson(Json(name), colour)) throw std::runtime_error(fault);
  return colour;
}

uint32_t Theme::Icon(const std::string& name) {
  const auto found = Get().icons.find(name);
  return found == Get().icons.end() ? 0 : uint32_t(std::stoul(found->second, nullptr, 16));
}

void Tint::ReadJson(const Json& json, ReadContext& context) {
  if (json.is_string())
    value = Theme::ColourNamed(json.get<std::string>());
  else
    ReadValue(json, value, context);
}

}  // namespace engine
