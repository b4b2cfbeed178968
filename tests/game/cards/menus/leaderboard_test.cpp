#include <gtest/gtest.h>

#include "engine/interface/Rect.h"
#include "engine/scene/App.h"
#include "game/cards/menus/LeaderboardEntry.h"
#include "game/cards/record/PlayerInfoStatic.h"

namespace {

// A leaderboard row as content defines it. Each label has the name of the value that it shows.
struct LeaderboardRows : testing::Test {
  TestApp app;
  SceneObject* row = nullptr;
  std::array<PlayerInfoStatic, 5> trucks;
  LeaderboardRow::Catalogue cards{&trucks[0], &trucks[1], &trucks[2], &trucks[3], &trucks[4]};

  template <class Row>
  Row& Make(const std::vector<std::string>& labels, Json members) {
    members["Position"] = "Position";
    members["positionImage"] = "Medal";
    members["positionSprites"] = {"gold", "silver", "bronze", "other"};
    Json node = {{"name", "Row"}, {"with", {{"Rect", Json::object()}}}, {"children", Json::array()}};
    const auto add = [&](const std::string& name, const char* component) {
      node["children"].push_back({{"name", name}, {"with", {{component, Json::object()}}}});
    };
    add("Position", "Text");
    add("Medal", "Image");
    for (const std::string& label : labels) {
      add(label, "Text");
      members[label] = label;
    }
    for (const char* player : {"Player", "PlayerOne", "PlayerTwo"}) {
      const std::string levels = std::string(player) + "CardLevels";
      if (!members.contains(levels)) continue;
      for (int i = 0; i < 5; ++i) {
        add(levels + std::to_string(i), "Text");
        members[levels].push_back(levels + std::to_string(i));
      }
    }
    add("Roster", "StaticRosterDisplay");
    node["with"][std::is_same_v<Row, LeaderboardEntry> ? "LeaderboardEntry" : "CoopLeaderboardEntry"] = members;
    std::vector<std::string> errors;
    row = CopyObject(Template::FromJson(node, "row", errors));
    EXPECT_EQ(errors, std::vector<std::string>());
    row->Child("Roster")->Get<StaticRosterDisplay>()->staticPlayerCards.resize(cards.size());
    return *row->Get<Row>();
  }
  // The icon for the place, followed by the texts of all visible labels.
  std::string VisibleText() const {
    std::string words = row->Child("Medal")->Get<Image>()->icon;
    for (const auto& child : row->Children())
      if (const Text* text = child->Get<Text>(); text && child->Active()) words += " " + text->Words();
    return words;
  }
};

TEST_F(LeaderboardRows, ShowAPlayerWithPlaceAndCards) {
  auto& entry = Make<LeaderboardEntry>({"PlayerName", "PlayerTrophies"},
                                       {{"playerRoster", "Roster"}, {"PlayerCardLevels", Json::array()}});
  const struct {
    int place;
    std::vector<int> levels;
    const char* expected;
  } cases[] = {{1, {5, 4, 3, 2, 1}, "gold 1 Ava 900 5 4 3 2 1"},
               {3, {}, "bronze 3 Ava 900"},
               {12, {9, 9, 9, 9, 9}, "other 12 Ava 900 9 9 9 9 9"},
               {0, {}, "gold 0 Ava 900"}};
  for (const auto& c : cases) {
    entry.PopulateData("Ava", 900, c.place, {7, 8}, c.levels, cards, false);
    EXPECT_EQ(VisibleText(), c.expected);
  }
  cards[1] = nullptr;
  entry.PopulateData("Ava", 900, 1, {0, 1, 2, 3, 4}, {5, 4, 3, 2, 1}, cards, false);
  EXPECT_EQ(VisibleText(), "gold 1 Ava 900 5 3 2 1") << "an unknown card is left out with its level";
  entry.PopulateData("Ava", 900, 1, {}, {}, {}, true);
  EXPECT_NE(entry.PlayerName->Words(), "Ava");  // VIP names are highlighted
}

TEST_F(LeaderboardRows, ShowTwoPlayersWithTheirWave) {
  auto& entry = Make<CoopLeaderboardEntry>(
      {"PlayerOneName", "PlayerOneTrophies", "PlayerTwoName", "PlayerTwoTrophies", "CoopWave"},
      {{"playerOneRoster", "Roster"},
       {"playerTwoRoster", "Roster"},
       {"WaveContainer", "CoopWave"},
       {"PlayerOneCardLevels", Json::array()},
       {"PlayerTwoCardLevels", Json::array()}});
  entry.WaveContainer->SetActive(false);
  entry.PopulateData("Ava", 900, {}, {1, 2, 3, 4, 5}, "Ben", 800, {}, {}, cards, 2, 31, false, false);
  EXPECT_EQ(VisibleText(), "silver 2 Ava 900 Ben 800 31 1 2 3 4 5");
}

}  // namespace
