#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <set>
#include <sstream>

#include "engine/base/File.h"

namespace {

namespace fs = std::filesystem;

// "driving/city" for a file or header in or below that folder of game/, "door" for one directly in game/door, and
// "engine/draw" for one in or below that folder.
std::string FolderOf(const fs::path& file) {
  fs::path folder = file.parent_path();
  if (*folder.begin() == "game") folder = folder.lexically_relative("game");
  return folder.has_parent_path() ? (*folder.begin() / *std::next(folder.begin())).string() : folder.string();
}
std::string TopFolderOf(const std::string& subfolder) { return subfolder.substr(0, subfolder.find('/')); }

// Reads the diagrams in both README files. Returns the line number of each folder: the larger it is, the lower the
// layer.
std::map<std::string, int> ReadLayers() {
  constexpr size_t nameColumn = 9;  // the column in which the names of subfolders begin
  std::map<std::string, int> layers;
  std::string topFolder;
  std::istringstream text(engine::ReadFileOrThrow("game/README.md") + engine::ReadFileOrThrow("engine/README.md"));
  bool inDiagram = false;
  int lineNumber = 0;
  for (std::string line; std::getline(text, line); ++lineNumber) {
    if (line == "```") inDiagram = !inDiagram;
    if (!inDiagram || line.size() <= nameColumn) continue;
    if (line[0] != ' ') layers[topFolder = line.substr(0, line.find(' '))] = lineNumber;
    std::istringstream names(line.substr(nameColumn, line.find("  ", nameColumn) - nameColumn));
    for (std::string name; names >> name;) layers[topFolder + "/" + name] = lineNumber;
  }
  return layers;
}

// Calls `visit` for each include between files in the folders of game/ and engine/, with the file, the header and the
// rest of the line.
template <class Visit>
void EachInclude(Visit visit) {
  for (const fs::path root : {"game", "engine"})
    for (const auto& entry : fs::recursive_directory_iterator(root)) {
      const fs::path& file = entry.path();
      if (!entry.is_regular_file() || file.parent_path() == root) continue;
      std::istringstream text(engine::ReadFileOrThrow(file));
      for (std::string line; std::getline(text, line);) {
        if (!line.starts_with("#include \"game/") && !line.starts_with("#include \"engine/")) continue;
        const size_t begin = line.find('"') + 1, end = line.find('"', begin);
        const fs::path header = line.substr(begin, end - begin);
        if (header.parent_path() != "game") visit(file, header, line.substr(end + 1));
      }
    }
}

// The folders from which each folder includes headers, with one include as an example.
using IncludeMap = std::map<std::string, std::map<std::string, std::string>>;

// The includes that lead from one folder to another, directly or through others. Empty if there are none.
std::string FindCycle(const IncludeMap& includes, const std::string& from, const std::string& to,
                      std::set<std::string>& seen) {
  const auto further = includes.find(from);
  if (further == includes.end() || !seen.insert(from).second) return "";
  for (const auto& [next, header] : further->second) {
    if (next == to) return header;
    if (const std::string rest = FindCycle(includes, next, to, seen); !rest.empty()) return header + ", " + rest;
  }
  return "";
}

}  // namespace

TEST(Game, OnlyIncludesWithAReasonGoUp) {
  const std::map<std::string, int> layers = ReadLayers();
  EachInclude([&](const fs::path& file, const fs::path& header, const std::string& comment) {
    const std::string from = FolderOf(file), to = FolderOf(header), topFolder = TopFolderOf(from),
                      otherTopFolder = TopFolderOf(to);
    for (const std::string& subfolder : {from, to})
      ASSERT_TRUE(layers.count(subfolder)) << "no README.md lists " << subfolder;
    // The two games are independent of each other, although one is above the other in the diagram.
    const bool forbidden =
        layers.at(topFolder) > layers.at(otherTopFolder) || (topFolder == "driving" && otherTopFolder == "cards");
    const bool goesUp = topFolder == otherTopFolder && layers.at(from) > layers.at(to);
    const bool explained = comment.find("// up: ") != std::string::npos;
    EXPECT_FALSE(forbidden) << file << " includes " << header << ", but must not depend on that folder";
    EXPECT_TRUE(forbidden || goesUp == explained) << file << " includes " << header << ", see game/README.md";
  });
}

// Headers of different folders must not include each other in a cycle, not even within a layer. Otherwise a change in
// one of these folders rebuilds all of them.
TEST(Game, FoldersHaveNoIncludeCycles) {
  IncludeMap includes;
  EachInclude([&](const fs::path& file, const fs::path& header, const std::string&) {
    const std::string from = FolderOf(file), to = FolderOf(header);
    if (file.extension() == ".h" && from != to)
      includes[from].emplace(to, file.string() + " includes " + header.string());
  });
  EXPECT_GT(includes.size(), 5u) << "tests have to run in the root folder of the project";
  for (const auto& [subfolder, others] : includes) {
    std::set<std::string> seen;
    EXPECT_EQ(FindCycle(includes, subfolder, subfolder, seen), "");
  }
}
