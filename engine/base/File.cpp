#include "engine/base/File.h"

#include <fstream>
#include <stdexcept>

namespace engine {

std::optional<std::string> ReadFile(const std::filesystem::path& file) {
  std::error_code error;
  if (!std::filesystem::is_regular_file(file, error)) return {};
  std::ifstream stream(file, std::ios::binary | std::ios::ate);
  if (!stream) return {};
  std::string text(size_t(stream.tellg()), '\0');
  stream.seekg(0);
  if (!stream.read(text.data(), std::streamsize(text.size()))) return {};
  return text;
}

std::string ReadFileOrThrow(const std::filesystem::path& file) {
  if (auto text = ReadFile(file)) return *std::move(text);
  throw std::runtime_error("cannot read " + file.string());
}

void WriteFile(const std::filesystem::path& file, std::string_view content) {
  std::filesystem::create_directories(file.parent_path());
  std::ofstream stream(file, std::ios::binary);
  if (!(stream << content << std::flush)) throw std::runtime_error("cannot write " + file.string());
}

}  // namespace engine
