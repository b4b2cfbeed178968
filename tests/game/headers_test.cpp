#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <set>

#include "engine/base/File.h"

namespace {

namespace fs = std::filesystem;

using Arrows = std::map<std::string, std::map<std::string, std::string>>;  // from folder to folder: the header

// The includes that lead from one folder to another, perhaps through further ones. Empty when there is no such way.
std::string Circle(const Arrows& arrows, const std::string& from, const std::string& to, std::set<std::string>& seen) {
  const auto further = arrows.find(from);
  if (further == arrows.end() || !seen.insert(from).second) return "";
  for (const auto& [next, header] : further->second) {
    if (next == to) return header;
    if (const std::string rest = Circle(arrows, next, to, seen); !rest.empty()) return header + ", " + rest;
  }
  return "";
}

}  // namespace

// The driving game runs without the card game. What it asks there goes through these headers; a new one needs a reason.
TEST(Game, TheCardGameIsEnteredThroughFewHeaders) {
  const std::set<std::string> doors = {"menus/SeasonManager.h",         // the start reads the seasons
                                       "menus/StandardUIController.h",  // the windows that both games open
                                       "record/player/UserData.h"};     // both purses, names and friends
  constexpr std::string_view start = "#include \"game/cards/";
  for (const auto& entry : fs::recursive_directory_iterator("game")) {
    const fs::path& file = entry.path();
    if (!entry.is_regular_file() || *std::next(file.begin()) == "cardgame") continue;
    const bool belongsToIt = file.parent_path() == "game/cards/guides" || file.parent_path() == "game/cards/friends";
    if (belongsToIt && file.extension() == ".cpp") continue;  // leads through its menus, or from one player to another
    const std::string text = engine::NeedFile(file);
    for (size_t at = text.find(start); at != std::string::npos; at = text.find(start, at + 1)) {
      const std::string header = text.substr(at + start.size(), text.find('"', at + start.size()) - at - start.size());
      EXPECT_TRUE(doors.count(header)) << file << " includes " << header;
    }
  }
}

// Sources may call any manager. Headers may not, or a change in one folder rebuilds them all.
TEST(Game, HeadersOfItsFoldersIncludeEachOtherOneWayOnly) {
  constexpr std::string_view start = "#include \"game/";
  Arrows arrows;
  for (const auto& entry : fs::recursive_directory_iterator("game")) {
    const fs::path& header = entry.path();
    if (header.extension() != ".h" || header.parent_path() == "game") continue;
    const std::string folder = *std::next(header.begin()), text = engine::NeedFile(header);
    for (size_t at = text.find(start); at != std::string::npos; at = text.find(start, at + 1)) {
      const std::string rest = text.substr(at + start.size(), text.find('"', at + start.size()) - at - start.size());
      const size_t slash = rest.find('/');
      if (slash != std::string::npos && rest.substr(0, slash) != folder)
        arrows[folder].emplace(rest.substr(0, slash), header.string() + " includes " + rest);
    }
  }
  EXPECT_GT(arrows.size(), 5u) << "tests run in the root of the tree";
  for (const auto& [folder, others] : arrows) {
    std::set<std::string> seen;
    EXPECT_EQ(Circle(arrows, folder, folder, seen), "");
  }
}
