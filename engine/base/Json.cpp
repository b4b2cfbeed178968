#include "engine/base/Json.h"

#include <fmt/format.h>

namespace engine {

namespace {

// Copying or writing a document takes a step on the stack for each level.
bool NestedTooDeep(std::string_view text) {
  constexpr int most = 500;
  int depth = 0;
  bool inText = false;
  for (size_t i = 0; i < text.size(); ++i) {
    const char c = text[i];
    if (c == '"') inText = !inText;
    if (inText && c == '\\') ++i;
    if (inText) continue;
    depth += int(c == '{' || c == '[') - int(c == '}' || c == ']');
    if (depth > most) return true;
  }
  return false;
}

}  // namespace

Json ParseJson(std::string_view text, std::string_view name) {
  if (NestedTooDeep(text)) throw std::runtime_error(fmt::format("{} is nested too deep", name));
  try {
    return Json::parse(text.begin(), text.end(), nullptr, true, true);
  } catch (const Json::parse_error& error) {
    const auto before = text.substr(0, error.byte);
    throw std::runtime_error(
        fmt::format("{}, line {}: {}", name, 1 + std::count(before.begin(), before.end(), '\n'), error.what()));
  }
}

std::string JsonText(const Json& json) { return json.dump(-1, ' ', false, Json::error_handler_t::replace); }

}  // namespace engine
