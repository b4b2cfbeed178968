#include "engine/interface/Canvas.h"
#include "engine/platform/Files.h"
#include "game/driving/progression/daily/CalendarLayoutView.h"
#include "game/driving/progression/daily/CalendarScreen.h"
#include "game/driving/progression/daily/DailyChallengeController.h"
#include "game/driving/progression/daily/TournamentManager.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/save/files/FileSerializer.h"
#include "tests/WriteBlocker.h"
#include "tests/game/driving/player/PlayerFixture.h"

using namespace Standardmodules::QvDailyChallenge;

namespace {

// Stands in for the game that offers the challenges: records its callbacks and gives medals.
struct Host : IDailyChallengeCallbacks {
  std::vector<std::string> heard;
  void ShowDailyChallenge(bool, const std::string& progress) override { heard.push_back("show " + progress); }
  void OnPlayClicked() override { heard.push_back("play"); }
  void OnCheckClicked() override { heard.push_back("check"); }
  void OnCloseClicked() override { heard.push_back("close"); }

  static void GiveMedal(int day, int month, int year) {
    CalendarIOManager::Ranking ranking = CalendarIOManager::LoadMonthRanking(month, year);
    ranking[day - 1] = 1;
    CalendarIOManager::SaveMonthRanking(month, year, ranking);
  }
};

struct DailyChallenges : PlayerFixture {
  std::shared_ptr<DailyChallengeUserInfo> record = std::make_shared<DailyChallengeUserInfo>();
  std::shared_ptr<Host> host = std::make_shared<Host>();
  Ref<CalendarScreen> calendar;

  void SetUp() override {
    PlayerFixture::SetUp();
    SetClock(DateTime(2026, 6, 20, 12));
    record->InitSavedDailyChallengeDataStructure();
  }
  static void SetClock(DateTime utc) { Time::SetFakeUtc(utc.Ticks()); }
  void Open() {
    if (calendar) Destroy(calendar->object->Parent());
    calendar = Canvas::Show(Template::Load("ui/calendar"))->GetInChildren<CalendarScreen>();
    app.Run(0.5f);
  }
  std::string Words(const char* label) const { return calendar->object->Child(label)->Get<Text>()->Words(); }
  int OpenDays() const { return int(std::ranges::count(calendar->view->GetCells(), true, &CellView::IsActiveCell)); }
  static DateTime Selected() { return DailyChallengeController::Instance()->currentDailyChallengeDate; }
  bool ArrowShown(const char* arrow) const { return calendar->object->Child(arrow)->Get<Group>()->alpha > 0; }
};

TEST_F(DailyChallenges, SaveKeysStayCompatible) {
  const struct {
    int day, month, year;
    const char *progress, *medal;
  } days[] = {{9, 10, 2024, "2024109", "08102024"},  {31, 10, 2024, "20241031", "30102024"},
              {1, 11, 2024, "20241101", "00112024"}, {5, 3, 2025, "20250305", "04032025"},
              {10, 1, 2026, "20260110", "9012026"},  {1, 9, 2025, "20250901", "0092025"},
              {29, 2, 2028, "20280229", "28022028"}};
  for (const auto& day : days) {
    EXPECT_EQ(DailyChallengeController::FormatAsSaveKey(day.day, day.month, day.year), day.progress);
    Host::GiveMedal(day.day, day.month, day.year);
    EXPECT_EQ(QvPrefs::GetInt(day.medal), 1) << day.medal;
  }
}

TEST_F(DailyChallenges, ProgressOfTheLastTenDaysIsKept) {
  for (int day = 1; day <= 11; ++day) {
    record->AddOrUpdate(std::to_string(day), "key", "begun", true);
    Time::AdvanceFakeClock(1);
    if (day == 2) record->UpdateTime("1");  // the first day was played again, so the second is now the oldest
  }
  EXPECT_EQ(record->GetCount(), 10);
  EXPECT_FALSE(record->ContainsDate("2"));
  const int64_t before = record->GetValue("5").lastPlayedUTCTicks;
  record->AddOrUpdate("5", "other", "done", true);
  EXPECT_EQ(record->GetValue("5").progress, "done");
  EXPECT_EQ(record->GetValue("5").mappingKeyForCalendarIO, "key");
  EXPECT_EQ(record->GetValue("5").lastPlayedUTCTicks, before);

  record->AddOrUpdate("12", "", "", false);
  record->AddOrUpdate("13", "", "", false);
  record->CleanUpOldSavedFiles();
  EXPECT_EQ(record->GetSavedDailyChallengesEnumerator().front().first, "4") << "the first two entries are gone";

  record->savedDailyChallenges.emplace()["2024109"] = "old";
  record->PortToNewDCSaveStructure();
  EXPECT_EQ(record->GetValue("2024109").progress, "old");
  EXPECT_FALSE(record->savedDailyChallenges);
}

TEST_F(DailyChallenges, OldFilesAreDeletedOnlyOnceMigrated) {
  using StandardModules::Utils::QvFiles::FileSerializer;
  const std::string player = FileSerializer::GetFilePath(Constants::FileType::Save) + "new";
  const std::string file = FileSerializer::GetFilePath(Constants::FileType::Save) + "DailyChallengeUserInfonew";
  const auto write = [](const std::string& path, const char* json) {
    FileSave::SaveEncrypted(Constants::FileType::Save, std::string(json), path);
  };
  EXPECT_FALSE(DailyChallengeSaveInfoHandler::LoadPreSept2024Save(false));

  write(player, R"({"coin": 5})");  // the player's save data has a similar file name
  EXPECT_FALSE(DailyChallengeSaveInfoHandler::LoadPreSept2024Save(true));
  EXPECT_TRUE(std::filesystem::exists(player));

  write(file,
        R"({"gamesCompletedTotal": "7", "dailyChallengeWinStreak": [], "savedDailyChallenges": {"2024109": "x"}})");
  {
    const WriteBlocker full(Files::DataFolder() / "dcdata");
    EXPECT_TRUE(DailyChallengeSaveInfoHandler::LoadPreSept2024Save(false));
    EXPECT_TRUE(std::filesystem::exists(file));
  }
  const auto taken = DailyChallengeSaveInfoHandler::LoadPreSept2024Save(false);
  ASSERT_TRUE(taken);
  EXPECT_EQ(taken->gamesCompletedTotal, 7) << "only the invalid member is lost";
  EXPECT_FALSE(std::filesystem::exists(file));
  Restart();
  EXPECT_EQ(SaveFileManager::Get("UserInfo", DailyChallengeUserInfo(), "dcdata").savedDailyChallenges->size(), 1u);
}

TEST_F(DailyChallenges, TheFirstViewAndTheFirstWinAreReported) {
  using StandardModule::PlayerStat;
  std::vector<std::string> sent;
  DailyChallengeController::Instance();
  PlayerStat::OnSendPlayerStat.Add(player, [&](PlayerStat& stat) {
    if (stat.eventName.starts_with("daily")) sent.push_back(stat.eventName);
  });
  const auto report = [](const char* name, const char* mode, const char* end) {
    PlayerStat::Report(name, {.game_mode = mode, .end_state = end});
  };
  report("View", "race", "");
  report("Level Complete", "daily_challenge", "Failed");
  report("View", "daily_challenge_12", "");
  report("View", "daily_challenge_12", "");
  report("Level Complete", "daily_challenge", "success");
  report("Level Complete", "daily_challenge", "success");
  EXPECT_EQ(sent, (std::vector<std::string>{"daily_challenge_played", "daily_challenge_won"}));
}

TEST_F(DailyChallenges, RanksAndTheHistoryCountMedals) {
  EXPECT_TRUE(CalendarIOManager::InitTournament().empty()) << "nobody has played yet";
  Host::GiveMedal(3, 5, 2026);
  Host::GiveMedal(4, 5, 2026);
  Host::GiveMedal(1, 6, 2026);
  const auto months = CalendarIOManager::InitTournament();
  ASSERT_EQ(months.size(), 2u);
  EXPECT_EQ(CalendarIOManager::GetMonthRankingData(5, 2026, months).earn, 2);
  EXPECT_EQ(CalendarIOManager::GetMonthRankingData(5, 2026, months).total, 31);
  EXPECT_EQ(CalendarIOManager::GetMonthRankingData(4, 2026, months).earn, -1);
  const int needed[][2] = {{0, 5}, {4, 1}, {5, 10}, {15, 10}, {25, 0}};
  for (const auto& [earned, next] : needed) EXPECT_EQ(CalendarIOManager::MedalToNextType(earned, 1), next);
  EXPECT_EQ(CalendarIOManager::MedalToNextType(5, 2), 5);
  EXPECT_EQ(CollectionWindowScreen::UpTo(3, 2025).front().MonthText, "OCT 2024");
}

TEST_F(DailyChallenges, TheCalendarShowsMedalsAndOpensChallenges) {
  for (const int day : {1, 2, 19, 20}) Host::GiveMedal(day, 6, 2026);
  Open();
  EXPECT_EQ(Words("Window/Month"), "June 2026");
  EXPECT_EQ(OpenDays(), 20);
  EXPECT_EQ(Selected(), DateTime(2026, 6, 18)) << "the last day without a medal is selected";
  EXPECT_EQ(Words("Window/Medals"), "4/30");
  EXPECT_FALSE(ArrowShown("Window/Next"));
  calendar->OnCellCick(calendar->object->Child("Window/Days")->Children().size() - 1);
  EXPECT_EQ(Selected(), DateTime(2026, 6, 18)) << "an empty cell is no day";

  DailyChallengeController::Instance()->Attach(record, host);
  record->AddOrUpdate("20260620", "", "half", true);
  calendar->view->GetCells()[20]->Choose();  // June begins on a Monday
  EXPECT_EQ(host->heard, std::vector<std::string>{"show half"});
  EXPECT_TRUE(calendar->object->Child("Window/View")->Active()) << "a won challenge can only be viewed";
  EXPECT_FALSE(calendar->object->Child("Window/Play")->Active());

  for (int month = 5; month >= 1; --month) {
    EXPECT_TRUE(ArrowShown("Window/Previous"));
    calendar->OnPrevMonthClick();
  }
  EXPECT_EQ(Words("Window/Month"), "January 2026");
  EXPECT_FALSE(ArrowShown("Window/Previous")) << "there were no challenges before";

  SaveFileManager::SaveNow();
  Restart();
  Open();
  EXPECT_EQ(Words("Window/Medals"), "4/30");
  calendar->OnPlay();
  EXPECT_EQ(host->heard.back(), "play");
  EXPECT_FALSE(calendar) << "the calendar closes for the challenge";
}

// A player who wins the challenge every day, whatever the clock does.
TEST_F(DailyChallenges, NoDayIsLostOrCountedTwice) {
  const struct {
    const char* zone;
    DateTime utc;
    int year, month, day;
  } moments[] = {{"UTC0", {2026, 12, 31, 23, 59, 59}, 2026, 12, 31},
                 {"UTC0", {2027, 1, 1}, 2027, 1, 1},
                 {"PST8", {2027, 1, 1, 7, 59, 59}, 2026, 12, 31},
                 {"PST8", {2027, 1, 1, 8}, 2027, 1, 1},
                 {"UTC0", {2028, 2, 28, 23}, 2028, 2, 28},
                 {"UTC0", {2028, 2, 29, 1}, 2028, 2, 29},
                 {"NZST-12", {2028, 2, 29, 12}, 2028, 3, 1},
                 {"UTC0", {2028, 3, 1, 9}, 2028, 3, 1},
                 {"UTC0", {2028, 2, 27}, 2028, 2, 27}};  // in the last row, the clock was set back
  std::set<std::tuple<int, int, int>> days;
  for (const auto& now : moments) {
    setenv("TZ", now.zone, 1);
    tzset();
    SetClock(now.utc);
    Open();
    const bool won = days.contains({now.year, now.month, now.day});
    EXPECT_EQ(CalendarIOManager::GetDayMedal(now.day, now.month, now.year), int(won));
    if (!won) EXPECT_EQ(Selected(), DateTime(now.year, now.month, now.day)) << now.utc.Text();
    Host::GiveMedal(now.day, now.month, now.year);
    days.insert({now.year, now.month, now.day});
  }
  int medals = 0;
  for (const int year : {2026, 2027, 2028})
    for (int month = 1; month <= 12; ++month) medals += DailyChallengeController::GetCompletedDays(month, year);
  EXPECT_EQ(medals, int(days.size()));
}

TEST_F(DailyChallenges, TheNextChallengeStartsAtMidnight) {
  SetClock({2026, 2, 28, 23, 59, 30});
  Open();
  const auto left = [&] { return Words("Window/Timer"); };
  EXPECT_EQ(left(), "00:00:29");
  app.Run(29.6f);
  EXPECT_TRUE(left().starts_with("23:59:59")) << left();
  SetClock({2026, 2, 20, 23});
  app.Step();
  EXPECT_EQ(left(), "00:59:59") << "also when the clock was set back";
}

}  // namespace
