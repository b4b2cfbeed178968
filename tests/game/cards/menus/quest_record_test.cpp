#include <regex>

#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/quests/QuestManager.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/store/deals/DailyDeals.h"
#include "game/shared/save/files/FileSerializer.h"
#include "tests/InAnotherRun.h"
#include "tests/game/cards/season/SeasonFixture.h"

namespace {

using enum QuestCategory;
using FileType = Constants::FileType;

struct QuestRecord : SeasonFixture {
  QuestTracker& quests = QuestManager::questTracker;

  static std::filesystem::path File() {
    return StandardModules::Utils::QvFiles::FileSerializer::GetFilePath(FileType::Quests);
  }
  static std::string Text() { return Files::Read(File()).value_or(""); }
};

// The weekly quest pays cards and coins, and is marked as redeemed. This changes three files.
TEST_F(QuestRecord, AKillWhileCollectingSavesEverythingOrNothing) {
  QuestManager::CheckQuests(false);
  ActiveQuest& quest = *std::ranges::find(quests.activeQuests, Weekly, &ActiveQuest::questCategory);
  quest.questRewards = {QuestReward(QuestRewardType::Cards, 3, "1", ""),
                        QuestReward(QuestRewardType::Gold, 150, "", "")};
  const int id = quest.questID;
  QuestManager::ProgressQuests(quest.questType, quest.questTarget);

  const auto redeemed = [&] {
    const Json stored = ParseJson(Text());
    return std::ranges::any_of(stored.at("activeQuests"), [&](const Json& one) {
      return one.at("questID") == id && one.at("redeemed").get<bool>();
    });
  };
  constexpr int kills = 50;
  int paid = 0;
  for (int i = 0; i < kills; ++i) {
    // Overwrites what the previous run has saved.
    player->SetFreemiumCurrency(1000 + i);
    cards->AddCards(&Card(0), 1);
    QuestManager::SaveQuests();
    Store();
    ASSERT_FALSE(redeemed());
    const Json before = Stored(FileType::Inventory);

    InAKilledRun([&] {
      QuestManager::RedeemQuest(id);
      for (;;) app.Step();
    });
    Files::FinishWriting();
    const bool done = redeemed();
    paid += done;
    EXPECT_EQ(Stored(FileType::Save).at("freemiumCurrency"), 1000 + i + 150 * done) << i;
    EXPECT_EQ(Stored(FileType::Inventory) != before, done) << i;
  }
  EXPECT_GT(paid, 0);
}

TEST_F(QuestRecord, ADamagedFileLosesAsLittleAsPossible) {
  const auto visit = [&](bool plays) {
    Store();  // otherwise the child process inherits an unfinished write, and waits for it forever
    InAnotherRun([&] {
      QuestManager::CheckQuests(false);
      if (plays) QuestManager::ProgressQuests(QuestType::PlayAnyGame, 1);
      Store();
    });
    return ParseJson(Text());
  };
  const auto sum = [](const Json& stored) {
    int progress = 0;
    for (const Json& quest : stored.at("activeQuests")) progress += quest.at("questProgress").get<int>();
    return progress;
  };
  visit(false);
  visit(true);
  const std::string whole = Text();
  const int played = sum(ParseJson(whole));
  ASSERT_GT(played, 0);
  const std::string german = std::regex_replace(whole, std::regex(R"((\d\d)/(\d\d)/(\d{4}) )"), "$2.$1.$3 ");
  ASSERT_NE(german, whole);

  const struct {
    const char* name;
    std::string file, old;
    bool kept;
  } cases[] = {{"whole", whole, "", true},
               {"dates in German format", german, "", true},
               {"cut in half, with a backup", whole.substr(0, whole.size() / 2), whole, true},
               {"cut in half", whole.substr(0, whole.size() / 2), "", false},
               {"noise", "\x01\xff{{\x80 9\"", "", false},
               {"another kind of file", "[1, 2]", "", false},
               {"empty", "", "", false}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    const std::filesystem::path old = File().string() + ".old";
    std::filesystem::remove(old);
    Files::Write(File(), c.file);
    if (!c.old.empty()) Files::Write(old, c.old);
    const Json after = visit(false);
    int daily = 0;
    for (const Json& quest : after.at("activeQuests")) daily += quest.at("questCategory") == int(Daily);
    EXPECT_EQ(daily, 3);
    EXPECT_EQ(sum(after), c.kept ? played : 0);
  }
  std::filesystem::remove(File());
  std::filesystem::remove(File().string() + ".old");
  EXPECT_GT(visit(false).at("activeQuests").size(), 3u) << "a missing file brings new quests";

  std::filesystem::remove(File());
  std::filesystem::create_symlink(File(), File());  // it can't be opened
  QuestManager::AddCustomQuest(-1, 0, "", "", 1, 0, "", 0, 0, "", "", false, false);
  std::filesystem::remove(File());
  Files::Write(File(), whole);
  EXPECT_EQ(sum(visit(false)), played) << "a quest that a guide has added replaced the others";
}

// Plays matches, opens chests, upgrades cards and buys deals. The progress of the quests must match the save data.
TEST_F(QuestRecord, ProgressMatchesTheSaveData) {
  QuestManager::CheckQuests(false);
  CopyObject(Template::Load("cards/match"))->KeepAcrossScenes();
  DailyDeals* deals = (new SceneObject("Deals"))->Add<DailyDeals>();
  app.Step();
  GameController& match = *GameController::Instance;

  const QuestType types[] = {QuestType::PlayAnyGame, QuestType::GainTrophy,   QuestType::EarnGold,
                             QuestType::UnlockChest, QuestType::UpgradeTower, QuestType::BuyDailyDeal};
  quests.activeQuests.clear();
  player->SetFreemiumCurrency(5000);  // before there is a quest that counts them
  player->SetTotalTrophyAmount(300);
  for (const QuestType type : types) {
    Quest quest;
    quest.questType = type;
    quest.questTarget = 1'000'000;
    quests.activeQuests.emplace_back(quest);
  }
  std::map<QuestType, int> expected;

  const auto play = [&](MatchResult result) {
    match.currentArena = Arena::instance->GetArenaInfo(2);
    match.MatchupsLocked = false;
    match.SetMatchType(MatchType::New, -1);
    match.CreateOpponent(MatchType::New);
    const int trophies = player->TotalTrophies(), matches = player->WinCount() + player->LossCount();
    match.StartGame("Main");
    const int coins = player->FreemiumCurrency();
    match.GameOverEconomyGrant(result, 0, -1);
    expected[QuestType::PlayAnyGame] += player->WinCount() + player->LossCount() - matches;
    expected[QuestType::GainTrophy] += std::max(0, player->TotalTrophies() - trophies);
    expected[QuestType::EarnGold] += player->FreemiumCurrency() - coins;
  };
  constexpr int evenings = 3, matches = 10;
  for (int evening = 0; evening < evenings; ++evening) {
    Scene* street = Scene::LoadNow("Main", true);
    for (int i = 0; i < matches; ++i) play(Random::Range(0, 2) ? MatchResult::Win : MatchResult::Lose);
    for (int i = 0; i < 20; ++i) play(MatchResult::None);
    Scene::Unload(street);
    app.Step();
    ASSERT_FALSE(Scene::Named("Main"));

    for (int i = 0; i < 4; ++i) {
      const int coins = player->FreemiumCurrency();
      Chests::Instance()->OpenChest(*Chests::Instance()->GetChestInfo(ChestType::SilverChest), 2, false,
                                    ChestOrigin::Shop, "", 2);
      expected[QuestType::UnlockChest] += 2;
      expected[QuestType::EarnGold] += player->FreemiumCurrency() - coins;
    }
    cards->AddCards(&Card(0), 20);
    const int level = Card(0).Level();
    while (cards->UpgradePlayer(&Card(0))) continue;
    expected[QuestType::UpgradeTower] += Card(0).Level() - level;
    const int coins = player->FreemiumCurrency();
    deals->ClaimFreeDeal();
    expected[QuestType::BuyDailyDeal] += evening == 0;  // after that it requires an ad
    expected[QuestType::EarnGold] += player->FreemiumCurrency() - coins;
  }
  for (const ActiveQuest& quest : quests.activeQuests)
    EXPECT_EQ(quest.questProgress, expected[quest.questType]) << NameOf(quest.questType);
  EXPECT_GT(expected[QuestType::EarnGold], 0);
}

}  // namespace
