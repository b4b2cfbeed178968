#include "engine/base/Json.h"

#include <fmt/format.h>

namespace engine {

Json ParseJson(std::string_view text, std::string_view name) {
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
