#include "game/cardgame/matches/GameController.h"
#include "game/cardgame/menus/quests/QuestCounts.h"
#include "game/cardgame/menus/quests/QuestManager.h"
#include "game/core/GameClock.h"
#include "tests/game/cardgame/season/SeasonFixture.h"

namespace {

using enum QuestCategory;

struct QuestList : SeasonFixture {
  void SetUp() override {
    SeasonFixture::SetUp();
    (new SceneObject("Counts"))->Add<QuestCounts>();
  }
  QuestTracker& quests = QuestManager::questTracker;

  std::vector<int> Of(QuestCategory category) const {
    std::vector<int> ids;
    for (const ActiveQuest& quest : quests.activeQuests)
      if (quest.questCategory == category) ids.push_back(quest.trackingID);
    return ids;
  }
  ActiveQuest& First(QuestCategory category) {
    return *std::ranges::find(quests.activeQuests, category, &ActiveQuest::questCategory);
  }
};

}  // namespace

TEST(Quests, AreReadFromTheCatalogueOrLeftOut) {
  TestApp app;
  JSONQuest good{.ID = 7,
                 .qType = "playanygame",
                 .qCategory = "daily",
                 .qExpire = "Duration",
                 .qTarget = 3,
                 .qDescription = "Play NUM of NUMBER",
                 .rType = {"Gold", "Gems", "Hearts"},
                 .rQuantity = {350, 0, 7},
                 .rDisplay = {"c"}};
  bool valid = false;
  Quest quest(good, valid);
  ASSERT_TRUE(valid);
  quest.SetQuestDescription(quest.questDescription);
  EXPECT_EQ(quest.questDescription, "Play 3 of NUMBER");
  ASSERT_EQ(quest.questRewards.size(), 2u) << "an amount of 0 is no reward";
  EXPECT_EQ(quest.questRewards[0].rewardDisplay, "   c");
  EXPECT_EQ(quest.questRewards[1].rewardDisplay, " ");
  EXPECT_EQ(QuestReward(QuestRewardType::Special, 1, "5_x_7", "").specialRewardIndex, (std::vector{5, 7}));

  const std::pair<const char*, std::function<void(JSONQuest&)>> faults[] = {
      {"type", [](JSONQuest& q) { q.qType = "Fly"; }},
      {"category", [](JSONQuest& q) { q.qCategory = ""; }},
      {"reward", [](JSONQuest& q) { q.rType[0] = "Stars"; }},
      {"amounts missing", [](JSONQuest& q) { q.rQuantity.pop_back(); }}};
  for (const auto& [what, spoil] : faults) {
    JSONQuest bad = good;
    spoil(bad);
    Quest read(bad, valid);
    EXPECT_FALSE(valid) << what;
  }
}

TEST_F(QuestList, ComeEachDayAndEachWeekAndNeverBesideOldOnes) {
  std::vector<int> last;
  for (int day = 0; day < 60; ++day) {
    QuestManager::CheckQuests(false);
    const std::vector<int> daily = Of(Daily);
    ASSERT_EQ(daily.size(), 3u) << "day " << day;
    EXPECT_EQ(Of(Weekly).size(), 3u) << "day " << day;
    EXPECT_EQ(Of(Bonus).size(), 1u);
    if (day < 2) EXPECT_EQ(daily[0], day == 0 ? 1001 : 1004) << "the first two sets come in order";
    if (day > 0 && day < 3) EXPECT_NE(daily, last);
    last = daily;
    Time::SetFakeUtc(GameClock::UtcNow().Ticks() + TimeSpan::perDay + TimeSpan::perMinute);
  }
}

TEST_F(QuestList, PayOnceAndCountForTheBonus) {
  QuestManager::CheckQuests(false);
  const int coins = UserData::Instance->FreemiumCurrency(), hearts = UserData::Instance->GetBattlePassPoints();
  ActiveQuest& quest = First(Daily);
  const int id = quest.questID;
  QuestManager::RedeemQuest(id);
  EXPECT_FALSE(First(Daily).redeemed) << "it is not done yet";
  QuestManager::ProgressQuests(quest.questType, quest.questTarget + 1);
  for (int i = 0; i < 3; ++i) QuestManager::RedeemQuest(id);
  EXPECT_TRUE(QuestManager::GetActiveQuest(id).redeemed);
  EXPECT_EQ(UserData::Instance->FreemiumCurrency() - coins, 20);
  EXPECT_EQ(UserData::Instance->GetBattlePassPoints() - hearts, 2);
  EXPECT_EQ(First(Bonus).questProgress, 1);
}

TEST_F(QuestList, AreSwappedForOneThatThePlayerDoesNotHave) {
  QuestManager::CheckQuests(false);
  for (int i = 0; i < 50; ++i) {
    const std::vector<int> before = Of(Daily);
    QuestManager::RefreshQuest(First(Daily).questID, false);
    const int now = Of(Daily)[0];
    EXPECT_EQ(std::ranges::find(before, now), before.end());
  }
}

TEST_F(QuestList, CountWhatMatchesBring) {
  QuestManager::CheckQuests(false);
  Quest coins;
  coins.questType = QuestType::EarnGold;
  coins.questTarget = 1000;
  quests.activeQuests = {ActiveQuest(coins)};
  GameController::MatchEnded.Raise({.type = MatchType::New, .result = MatchResult::Win, .coins = 35});
  GameController::MatchEnded.Raise({.type = MatchType::New, .result = MatchResult::None, .coins = 5});
  EXPECT_EQ(quests.activeQuests[0].questProgress, 35);
  UserData::Instance->SetFreemiumCurrency(UserData::Instance->FreemiumCurrency() + 10);
  UserData::Instance->SetFreemiumCurrency(UserData::Instance->FreemiumCurrency() - 50);
  EXPECT_EQ(quests.activeQuests[0].questProgress, 45);
}
