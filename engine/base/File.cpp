#include "engine/base/File.h"

#include <fstream>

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

}  // namespace engine
