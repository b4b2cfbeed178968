#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Value.h"

namespace engine {

std::optional<std::string> ReadFile(const std::filesystem::path& file);  // the whole file; nothing if it can't be read

// For tools: both throw if they fail, and MakeFile creates missing folders. The game stores its own data with Files.
std::string NeedFile(const std::filesystem::path& file);
void MakeFile(const std::filesystem::path& file, std::string_view content);

// Reads a whole value. Throws a std::runtime_error that lists everything that is wrong with it.
template <class T>
T NeedValue(const Json& json, std::string_view name) {
  T value;
  const std::vector<std::string> faults = FromJson(json, value);
  if (!faults.empty()) throw std::runtime_error(fmt::format("{}: {}", name, fmt::join(faults, "; ")));
  return value;
}

}  // namespace engine
