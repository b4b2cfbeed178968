#include "engine/assets/Content.h"

#include <algorithm>
#include <mutex>
#include <set>
#include <shared_mutex>
#include <stdexcept>

#include "engine/base/File.h"

namespace engine {
namespace {

std::filesystem::path& CurrentFolder() {
  static std::filesystem::path folder = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content";
  return folder;
}

// Bundles are mounted and unmounted while other threads read.
std::shared_mutex mountLock;
std::map<int, std::map<std::string, std::string_view, std::less<>>> mounted;  // the newest wins

// Calls `use` with the text of a mounted file, which stays valid until `use` returns. Returns false if there is none.
template <class F>
bool FindMounted(std::string_view path, F&& use) {
  std::shared_lock guard(mountLock);
  for (auto files = mounted.rbegin(); files != mounted.rend(); ++files)
    if (const auto file = files->second.find(path); file != files->second.end()) {
      use(file->second);
      return true;
    }
  return false;
}

}  // namespace

int Content::Mount(std::map<std::string, std::string_view, std::less<>> files) {
  std::unique_lock guard(mountLock);
  // Never 0, which means "not mounted" to a Bundle.
  const int number = mounted.empty() ? 1 : mounted.rbegin()->first + 1;
  mounted.emplace(number, std::move(files));
  return number;
}
void Content::Unmount(int number) {
  std::unique_lock guard(mountLock);
  mounted.erase(number);
}

std::filesystem::path Content::Folder() { return CurrentFolder(); }
void Content::SetFolder(std::filesystem::path folder) { CurrentFolder() = std::move(folder); }

std::optional<std::string> Content::Read(std::string_view path) {
  std::string text;
  if (FindMounted(path, [&](std::string_view found) { text = found; })) return text;
  return ReadFile(Folder() / path);
}

std::string Content::ReadOrThrow(std::string_view path) {
  if (auto text = Read(path)) return *std::move(text);
  throw std::runtime_error("no such content: " + std::string(path));
}

bool Content::Has(std::string_view path) {
  return FindMounted(path, [](std::string_view) {}) || std::filesystem::is_regular_file(Folder() / path);
}

std::vector<std::string> Content::List(std::string_view folder, std::string_view ending) {
  std::set<std::string> paths;
  std::error_code ignored;  // a missing folder has no files
  for (const auto& entry : std::filesystem::recursive_directory_iterator(Folder() / folder, ignored))
    if (entry.is_regular_file() && entry.path().native().ends_with(ending))
      paths.insert(std::filesystem::relative(entry.path(), Folder()).generic_string());
  const std::string prefix = std::string(folder) + '/';
  std::shared_lock guard(mountLock);
  for (const auto& [number, files] : mounted)
    for (const auto& [path, text] : files)
      if (path.starts_with(prefix) && path.ends_with(ending)) paths.insert(path);
  return {paths.begin(), paths.end()};
}

}  // namespace engine
