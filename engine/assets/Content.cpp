#include "engine/assets/Content.h"

#include <algorithm>
#include <fstream>
#include <stdexcept>

namespace engine {
namespace {

std::filesystem::path& Chosen() {
  static std::filesystem::path folder = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content";
  return folder;
}

}  // namespace

std::filesystem::path Content::Folder() { return Chosen(); }
void Content::SetFolder(std::filesystem::path folder) { Chosen() = std::move(folder); }

std::optional<std::string> Content::Read(std::string_view path) {
  std::ifstream file(Folder() / path, std::ios::binary | std::ios::ate);
  if (!file || !std::filesystem::is_regular_file(Folder() / path)) return {};
  std::string text(size_t(file.tellg()), '\0');
  file.seekg(0);
  file.read(text.data(), std::streamsize(text.size()));
  return text;
}

std::string Content::Need(std::string_view path) {
  if (auto text = Read(path)) return *std::move(text);
  throw std::runtime_error("no such content: " + std::string(path));
}

bool Content::Has(std::string_view path) { return std::filesystem::is_regular_file(Folder() / path); }

std::vector<std::string> Content::List(std::string_view folder, std::string_view ending) {
  std::vector<std::string> paths;
  std::error_code none;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(Folder() / folder, none))
    if (entry.is_regular_file() && entry.path().native().ends_with(ending))
      paths.push_back(std::filesystem::relative(entry.path(), Folder()).generic_string());
  std::sort(paths.begin(), paths.end());
  return paths;
}

}  // namespace engine
