#pragma once
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Reads the files that come with the game, by path: from the content folder next to the program, or from memory, see
// Mount().
class Content {
 public:
  static std::optional<std::string> Read(std::string_view path);  // the whole file; nothing if it doesn't exist
  static std::string ReadOrThrow(std::string_view path);          // throws if it doesn't exist
  static bool Has(std::string_view path);
  static std::vector<std::string> List(std::string_view folder, std::string_view ending);  // sorted, with subfolders

  // Adds files that are held in memory, by path. They take precedence over files in the folder. The texts must stay
  // valid until Unmount() is called with the number that this returns.
  static int Mount(std::map<std::string, std::string_view, std::less<>> files);
  static void Unmount(int number);

  static std::filesystem::path Folder();
  static void SetFolder(std::filesystem::path folder);
};

}  // namespace engine
