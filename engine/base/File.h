#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Value.h"

namespace engine {

std::optional<std::string> ReadFile(const std::filesystem::path& file);  // whole; none when it cannot be read

// For tools: both throw when they fail, and MakeFile makes the folders that are missing. The game's own data goes
// through Files.
std::string NeedFile(const std::filesystem::path& file);
void MakeFile(const std::filesystem::path& file, std::string_view content);

// The whole value, or a std::runtime_error that names what is wrong in it.
template <class T>
T NeedValue(const Json& json, std::string_view name) {
  T value;
  const std::vector<std::string> faults = FromJson(json, value);
  if (!faults.empty()) throw std::runtime_error(fmt::format("{}: {}", name, fmt::join(faults, "; ")));
  return value;
}

}  // namespace engine
