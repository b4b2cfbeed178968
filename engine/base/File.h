#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

std::optional<std::string> ReadFile(const std::filesystem::path& file);  // whole; none when it cannot be read

// For tools: these make the folders that are missing, and throw. The game's own data goes through Files.
std::string NeedFile(const std::filesystem::path& file);
void MakeFile(const std::filesystem::path& file, std::string_view content);

}  // namespace engine
