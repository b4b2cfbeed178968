#pragma once
#include <filesystem>
#include <optional>
#include <string>

namespace engine {

std::optional<std::string> ReadFile(const std::filesystem::path& file);  // whole; none when it cannot be read

}  // namespace engine
