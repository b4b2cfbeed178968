#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <set>
#include <sstream>

#include "engine/base/File.h"

namespace {

namespace fs = std::filesystem;

// "driving/city" for a file or header in or below that folder of game/, "play" for one in a house without rooms.
std::string Room(const fs::path& file) {
  const fs::path folder = file.parent_path().lexically_relative("game");
  return folder.has_parent_path() ? (*folder.begin() / *std::next(folder.begin())).string() : folder.string();
}
std::string House(const std::string& room) { return room.substr(0, room.find('/')); }

// The line of the picture in game/README.md on which each house begins, and on which each room stands.
std::map<std::string, int> Floors() {
  constexpr size_t rooms = 9;  // the column in which their names begin
  std::map<std::string, int> floors;
  std::string house;
  std::istringstream text(engine::NeedFile("game/README.md"));
  bool inPicture = false;
  int floor = 0;
  for (std::string line; std::getline(text, line); ++floor) {
    if (line == "```") inPicture = !inPicture;
    if (!inPicture || line.size() <= rooms) continue;
    if (line[0] != ' ') floors[house = line.substr(0, line.find(' '))] = floor;
    std::istringstream names(line.substr(rooms, line.find("  ", rooms) - rooms));
    for (std::string name; names >> name;) floors[house + "/" + name] = floor;
  }
  return floors;
}

// Calls `visit` with each file of game/, each header of game/ that it includes, and what stands behind that.
template <class Visit>
void EachInclude(Visit visit) {
  constexpr std::string_view start = "#include \"game/";
  for (const auto& entry : fs::recursive_directory_iterator("game")) {
    const fs::path& file = entry.path();
    if (!entry.is_regular_file() || file.parent_path() == "game") continue;
    std::istringstream text(engine::NeedFile(file));
    for (std::string line; std::getline(text, line);) {
      if (!line.starts_with(start)) continue;
      const size_t begin = line.find('"') + 1, end = line.find('"', begin);
      const fs::path header = line.substr(begin, end - begin);
      if (header.parent_path() != "game") visit(file, header, line.substr(end + 1));
    }
  }
}

using Arrows = std::map<std::string, std::map<std::string, std::string>>;  // from room to room: the header

// The includes that lead from one room to another, perhaps through further ones. Empty when there is no such way.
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

TEST(Game, FilesIncludeWhatStandsBelowThem) {
  const std::map<std::string, int> floors = Floors();
  EachInclude([&](const fs::path& file, const fs::path& header, const std::string& remark) {
    const std::string from = Room(file), to = Room(header), house = House(from), other = House(to);
    for (const std::string& room : {from, to}) ASSERT_TRUE(floors.count(room)) << "game/README.md lacks " << room;
    // The two games stand side by side, although the picture has lines for both.
    const bool stranger = floors.at(house) > floors.at(other) || (house == "driving" && other == "cards");
    const bool up = house == other && floors.at(from) > floors.at(to);
    const bool explained = remark.find("// up: ") != std::string::npos;
    EXPECT_FALSE(stranger) << file << " includes " << header << ", whose house it must not know";
    EXPECT_TRUE(stranger || up == explained) << file << " includes " << header << ", see game/README.md";
  });
}

// Headers of a floor may not lead in a circle either, or a change in one folder rebuilds them all.
TEST(Game, HeadersOfItsFoldersIncludeEachOtherOneWayOnly) {
  Arrows arrows;
  EachInclude([&](const fs::path& file, const fs::path& header, const std::string&) {
    const std::string from = Room(file), to = Room(header);
    if (file.extension() == ".h" && from != to)
      arrows[from].emplace(to, file.string() + " includes " + header.string());
  });
  EXPECT_GT(arrows.size(), 5u) << "tests run in the root of the tree";
  for (const auto& [room, others] : arrows) {
    std::set<std::string> seen;
    EXPECT_EQ(Circle(arrows, room, room, seen), "");
  }
}
