#pragma once
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// The files that the game is given, by path and without knowing where they lie. Built content is in a folder beside the
// program.
class Content {
 public:
  static std::optional<std::string> Read(std::string_view path);  // whole file; none when absent
  static std::string Need(std::string_view path);                 // throws when absent
  static bool Has(std::string_view path);
  static std::vector<std::string> List(std::string_view folder,
                                       std::string_view ending);  // sorted, folders below included

  // Files that lie elsewhere, by path; they hide those of the folder. The texts must stay until Unmount.
  static int Mount(std::map<std::string, std::string_view, std::less<>> files);
  static void Unmount(int number);

  static std::filesystem::path Folder();
  static void SetFolder(std::filesystem::path folder);
};

}  // namespace engine
