#include "engine/platform/Files.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/matches/MatchData.h"
#include "game/cards/record/matches/MatchHistoryFile.h"
#include "tests/game/cards/record/PlayerRecord.h"

namespace {

struct CardStatistics : PlayerRecord {
  using enum RecordCategory;

  // Defines arenas with room for `capacity` trophies each. An arena opens when all before it are full.
  static void DefineArenas(int count, int capacity) {
    if (!Arena::instance) (new SceneObject)->Add<Arena>();
    std::vector<ArenaInfo>& arenas = Arena::instance->arenas;
    arenas.clear();
    for (int i = 0; i < count; ++i) arenas.push_back({.id = i, .trophyMin = i * capacity, .trophyMax = capacity});
  }
};

TEST_F(CardStatistics, CountMatchesPerSeasonAndInTotal) {
  EXPECT_EQ(player->GetWinrate(AllTime, 10), 100) << "without matches";
  player->GameEnded(false);
  EXPECT_EQ(player->GetWinrate(AllTime, 10), 0);
  for (bool won : {true, false, true, true}) player->GameEnded(won);
  EXPECT_EQ(player->GetWinrate(ThisSeason, 2), 100);
  EXPECT_NEAR(player->GetWinrate(ThisSeason, 3), 66.7, 0.1);
  EXPECT_EQ(player->GetVictories(AllTime), 3);
  player->userDataInfo.userRecords.NewSeason();
  EXPECT_EQ(player->GetDefeats(LastSeason), 2);
  EXPECT_EQ(player->GetDefeats(ThisSeason), 0);
  player->userDataInfo.userRecords.NewSeason();
  EXPECT_EQ(player->GetDefeats(LastSeason), 0);
  EXPECT_EQ(player->GetDefeats(AllTime), 2);
}

TEST_F(CardStatistics, FindTheFavouriteCard) {
  UserSeasonRecords season;
  season.PvpTowerUsage[5] = {.uses = 3, .wins = 1, .losses = 2};
  season.PvpTowerUsage[7] = {.uses = 3};
  EXPECT_EQ(season.GetFavouriteTower(), 5) << "the first of two equal cards";
  season.UpdateCoopTowerStats(7, 2);
  season.UpdateCoopTowerStats(7, 3);
  EXPECT_EQ(season.GetFavouriteTower(), 7);
  EXPECT_EQ(season.GetAverageTowerWaves(7), 2) << "2.5 is rounded to the even number";
  season.UpdateCoopTowerStats(8, 7);
  season.UpdateCoopTowerStats(8, 0);
  EXPECT_EQ(season.GetAverageTowerWaves(8), 4);
  EXPECT_EQ(season.GetTowerUses(7, false, false), 5);
  EXPECT_EQ(season.GetTowerUses(9, false, false), 0);
}

TEST_F(CardStatistics, CountBossVictories) {
  for (bool won : {true, true, false}) player->BossResult(6, 0, won, 1);
  const UserRecords& records = player->userDataInfo.userRecords;
  EXPECT_EQ(records.AllBossRecords.at(6).GetTimesKilled(), 2);
  // Five bosses, each with its number, and for two rounds how often it appeared and the percentage of wins.
  EXPECT_EQ(records.GetBossStatsAsString(2), "6_3_67_0_0_9_0_0_0_0_12_0_0_0_0_3_0_0_0_0_8_0_0_0_0");
}

TEST_F(CardStatistics, TheMatchHistorySkipsDamagedEntries) {
  EXPECT_TRUE(UserData::GetLastUsedLoadouts().empty());
  const auto match = [](MatchType type, const char* name) {
    return JsonText(ToJson(MatchData{.type = int(type), .playerName = name})) + "~";
  };
  const std::string path = StandardModules::Utils::QvFiles::FileSerializer::GetFilePath(Constants::FileType::History);
  Files::Write(path, match(MatchType::New, "a") + "{\"broken~" + match(MatchType::Multiplayer, "b") +
                         match(MatchType::Coop, "c"));
  EXPECT_EQ(UserData::GetLastUsedLoadouts().size(), 3u);
  const auto last = UserData::GetLastUsedPvpLoadout();
  ASSERT_TRUE(last);
  EXPECT_EQ(last->playerName, "b");

  Files::Delete(path);
  std::filesystem::create_symlink(path, path);  // a link to itself, which can't be opened
  MatchHistoryFile::Append({});
  FileSave::SaveAll();
  EXPECT_TRUE(std::filesystem::is_symlink(path)) << "a file that may be intact must not be replaced";
}

TEST_F(CardStatistics, TrophiesSpillIntoTheNextArena) {
  const struct {
    const char* name;
    int arena, held, change, now, neighbour, neighbourHolds;
  } cases[] = {{"room for all", 2, 390, 5, 395, 3, 0},          {"too many", 2, 390, 30, 400, 3, 20},
               {"the last one is full", 4, 400, 25, 400, 3, 0}, {"too few", 3, 10, -30, 0, 2, -20},
               {"no arena before it", 0, 10, -30, 0, 1, 0},     {"no such arena", 5, 0, 10, 0, 4, 0}};
  EXPECT_GE(player->ArenaTrophies().size(), (new SceneObject)->Add<Arena>()->arenas.size())
      << "no slot for some arenas";
  DefineArenas(5, 400);
  for (const auto& c : cases) {
    player->ArenaTrophies().assign(20, 0);
    player->ArenaTrophies()[c.arena] = c.held;
    player->IncrementTrophyCount(c.change, c.arena);
    EXPECT_EQ(player->ArenaTrophies()[c.arena], c.now) << c.name;
    EXPECT_EQ(player->ArenaTrophies()[c.neighbour], c.neighbourHolds) << c.name;
  }
}

TEST_F(CardStatistics, TheArenaDependsOnTheSumOfTrophies) {
  DefineArenas(9, 150);
  int sum = 0;
  for (int i = 0; i < 100'000; ++i) {
    const int change = Random::Range(-30, 36);
    if (sum + change > 7 * 150) continue;  // the table of arenas ends there
    player->IncrementTrophyCount(change);
    sum = std::max(sum + change, 0);
    ASSERT_EQ(player->TotalTrophies(), sum) << "after " << i;
    ASSERT_EQ(player->Arena(), std::min(sum / 150, 7));
  }
  player->SetTotalTrophyAmount(433);
  EXPECT_EQ(player->TotalTrophies(), 433);
  player->SetTrophyRecord(700, 3);
  player->SetTrophyRecord(500, 3);
  EXPECT_EQ(player->TrophySeasonRecords()[3], 700);
}

TEST_F(CardStatistics, TheCurrentArenaIsNeverTheLastEntry) {
  std::vector<int> changes;
  UserData::OnArenaChanged.Add(player, [&](int arena) { changes.push_back(arena); });
  DefineArenas(5, 100);
  player->SetArena(4);
  player->CheckCurrentArena(false);
  EXPECT_EQ(player->Arena(), 3);
  EXPECT_TRUE(changes.empty());
  player->CheckCurrentArena(false);
  EXPECT_EQ(player->Arena(), 0);
  player->ArenaTrophies()[0] = 5000;
  player->CheckCurrentArena(false);
  player->CheckCurrentArena(false);
  player->CheckCurrentArena(true);
  EXPECT_EQ(changes, std::vector({0, 3, 3}));
  DefineArenas(1, 100);
  player->CheckCurrentArena(false);
  EXPECT_EQ(player->Arena(), 0);
}

TEST_F(CardStatistics, ExperiencePointsDetermineTheLevel) {
  const struct {
    int points, level;
  } cases[] = {{0, 1}, {19, 1}, {20, 2}, {168'769, 12}, {168'770, 13}, {10'000'000, 13}};
  for (const auto& c : cases) {
    player->SetExperiencePoints(c.points);
    EXPECT_EQ(player->CurrentExperienceLevel(), c.level) << c.points;
  }
  player->ExperienceModifier = 0.01f;
  player->CalculateUpgradeModifier(150);
  EXPECT_FLOAT_EQ(player->UpgradeModifier(), 2.5f);
}

}  // namespace
