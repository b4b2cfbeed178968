#include "engine/base/Json.h"

#include <fmt/format.h>

template class nlohmann::basic_json<engine::JsonMembers>;

namespace engine {

namespace {

// Parsing works at any depth, but copying and writing a document are recursive and need stack space for each level.
constexpr int maxDepth = 500;

bool IsDeeperThan(int levels, const Json& json) {
  if (!json.is_structured()) return false;
  if (levels == 0) return true;
  return std::any_of(json.begin(), json.end(), [&](const Json& item) { return IsDeeperThan(levels - 1, item); });
}

}  // namespace

Json ParseJson(std::string_view text, std::string_view name) {
  Json json;
  try {
    json = Json::parse(text.begin(), text.end(), nullptr, true, true);  // throws, and ignores comments
  } catch (const Json::parse_error& error) {
    const auto before = text.substr(0, error.byte);
    throw std::runtime_error(
        fmt::format("{}, line {}: {}", name, 1 + std::count(before.begin(), before.end(), '\n'), error.what()));
  }
  if (IsDeeperThan(maxDepth, json)) throw std::runtime_error(fmt::format("{} is nested too deep", name));
  return json;
}

std::string JsonText(const Json& json) { return json.dump(-1, ' ', false, Json::error_handler_t::replace); }

}  // namespace engine
