#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Value.h"

namespace engine {

std::optional<std::string> ReadFile(const std::filesystem::path& file);  // the whole file; nothing if it can't be read

// These two throw if they fail. WriteFile also creates missing folders. Saved data goes through Files instead.
std::string ReadFileOrThrow(const std::filesystem::path& file);
void WriteFile(const std::filesystem::path& file, std::string_view content);

// Reads a whole value. Throws a std::runtime_error that lists everything that is wrong with it.
template <class T>
T FromJsonOrThrow(const Json& json, std::string_view name) {
  T value;
  const std::vector<std::string> errors = FromJson(json, value);
  if (!errors.empty()) throw std::runtime_error(fmt::format("{}: {}", name, fmt::join(errors, "; ")));
  return value;
}

}  // namespace engine
