#include "engine/assets/Content.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/quests/QuestCounts.h"
#include "game/cards/menus/quests/QuestManager.h"
#include "game/cards/menus/quests/QuestsWindow.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/NetworkInfo.h"
#include "tests/game/cards/season/SeasonFixture.h"

namespace {

using enum QuestCategory;

struct ActiveQuests : SeasonFixture {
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

TEST(Quests, RejectInvalidCatalogueEntries) {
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
  ASSERT_EQ(quest.questRewards.size(), 2u) << "rewards with an amount of 0 are left out";
  EXPECT_EQ(quest.questRewards[0].rewardDisplay, "   c");  // a space for each digit of the amount
  EXPECT_EQ(quest.questRewards[1].rewardDisplay, " ");
  EXPECT_EQ(QuestReward(QuestRewardType::Special, 1, "5_x_7", "").specialRewardIndex, (std::vector{5, 7}));

  const std::pair<const char*, std::function<void(JSONQuest&)>> errors[] = {
      {"type", [](JSONQuest& q) { q.qType = "Fly"; }},
      {"category", [](JSONQuest& q) { q.qCategory = ""; }},
      {"reward", [](JSONQuest& q) { q.rType[0] = "Stars"; }},
      {"amounts missing", [](JSONQuest& q) { q.rQuantity.pop_back(); }}};
  for (const auto& [what, invalidate] : errors) {
    JSONQuest bad = good;
    invalidate(bad);
    Quest read(bad, valid);
    EXPECT_FALSE(valid) << what;
  }
}

TEST(Quests, InContentAreValidAndShowTheCardsThatTheyPay) {
  TestApp app;
  const Json catalogue = ParseJson(Content::ReadOrThrow("resources/Data/quests.json"), "quests");
  for (const Json& row : catalogue.at("quests")) {
    JSONQuest json;
    EXPECT_TRUE(FromJson(row, json).empty());
    bool valid = false;
    const Quest quest(json, valid);
    EXPECT_TRUE(valid) << json.ID;
    for (const QuestReward& reward : quest.questRewards)
      if (reward.rewardType == QuestRewardType::Cards)
        EXPECT_TRUE(reward.rewardDisplay.ends_with(RarityIcon(cardRarities[reward.specialRewardIndex.at(0)])))
            << json.ID;
  }
}

// Sixty days with visits at random times. Before each visit but the first, the game also starts offline, with a clock
// that is up to a month wrong.
TEST_F(ActiveQuests, AreRenewedDailyAndWeeklyByTrustedTime) {
  NetworkInfo* network = NetworkInfo::Instance();
  const auto ids = [&] {
    std::vector<int> all;
    for (const ActiveQuest& quest : quests.activeQuests) all.push_back(quest.questID);
    return all;
  };
  const DateTime start = GameClock::UtcNow();
  DateTime now = start, nextDay = start, nextWeek = start;
  int days = 0, weeks = 0;
  for (; (now - start).TotalDays() < 60; now = now.AddMinutes(Random::Range(10, 40 * 60))) {
    SCOPED_TRACE(now.Text());
    if (days > 0) {
      const std::vector<int> before = ids();
      network->networkedTime = true;
      Time::SetFakeUtc(now.AddDays(Random::Range(-30, 31)).Ticks());
      QuestManager::CheckQuests(false);
      EXPECT_EQ(ids(), before) << "an unconfirmed clock must not renew quests";
      network->networkedTime = false;
    }
    Time::SetFakeUtc(now.Ticks());
    const std::vector<int> dailyBefore = Of(Daily), weeklyBefore = Of(Weekly), before = ids();
    QuestManager::CheckQuests(false);
    const bool newDay = now >= nextDay, newWeek = now >= nextWeek;
    if (!newDay && !newWeek) EXPECT_EQ(ids(), before) << "too early for new quests";
    if (!newDay) EXPECT_EQ(Of(Daily), dailyBefore) << "the day is not over";
    if (!newWeek) EXPECT_EQ(Of(Weekly), weeklyBefore) << "the week is not over";
    if (newDay) {
      nextDay = now.AddDays(1);
      ++days;
    }
    if (newWeek) {
      nextWeek = now.AddDays(7);
      ++weeks;
    }
    const std::vector<int> daily = Of(Daily);
    ASSERT_EQ(daily.size(), 3u);
    EXPECT_EQ(Of(Weekly).size(), 3u);
    EXPECT_EQ(Of(Bonus).size(), 1u);
    EXPECT_EQ(Of(WeeklyBonus).size(), 1u);
    if (days < 3)
      EXPECT_EQ(daily[0], days == 1 ? 1001 : 1004) << "the first two sets come in order";
    else
      EXPECT_GE(daily[0], 1011) << "the first two sets never come back";
  }
  EXPECT_GT(days, 30);
  EXPECT_GE(weeks, 7);
}

TEST_F(ActiveQuests, PayOnceAndCountForTheBonus) {
  QuestManager::CheckQuests(false);
  const int coins = UserData::Instance->FreemiumCurrency(), hearts = UserData::Instance->GetBattlePassPoints();
  ActiveQuest& quest = First(Daily);
  const int id = quest.questID;
  QuestManager::RedeemQuest(id);
  EXPECT_FALSE(First(Daily).redeemed) << "the quest isn't finished yet";
  QuestManager::ProgressQuests(quest.questType, quest.questTarget + 1);
  Destroy(cards->object);
  app.Step();
  QuestManager::RedeemQuest(id);
  EXPECT_EQ(First(Bonus).questProgress, 0) << "nothing can be collected until the cards are loaded";
  cards = Inventory::Instance();
  cards->ReloadInventory(true);
  for (int i = 0; i < 3; ++i) QuestManager::RedeemQuest(id);
  EXPECT_TRUE(QuestManager::GetActiveQuest(id).redeemed);
  EXPECT_EQ(UserData::Instance->FreemiumCurrency() - coins, 30);
  EXPECT_EQ(UserData::Instance->GetBattlePassPoints() - hearts, 2);
  EXPECT_EQ(First(Bonus).questProgress, 1);
}

TEST_F(ActiveQuests, FitTheDailyLimitIfAllTheirHeartsCount) {
  Pass();
  QuestDisplayPrefab* row = (new SceneObject("Row"))->Add<QuestDisplayPrefab>();
  const QuestReward coins(QuestRewardType::Gold, 30, "", ""), hearts(QuestRewardType::Hearts, 2, "", "");
  for (const auto& [today, rewards, inFull] :
       {std::tuple{8, std::vector{hearts, coins}, true}, {9, {hearts, coins}, false}, {10, {coins}, true}}) {
    player->userDataInfo.battlePassPointsToday = today;
    row->quest.questRewards = rewards;
    EXPECT_EQ(row->FitsDailyLimit(), inFull) << today;
  }
}

TEST_F(ActiveQuests, ShowSignsCloseToTheirAmounts) {
  QuestManager::CheckQuests(false);
  QuestDisplayPrefab* row = (new SceneObject("Row"))->Add<QuestDisplayPrefab>();
  row->questRewards = (new SceneObject("Rewards", CopyObject(Template::Load("ui/overlay"))))->Add<Text>();
  First(Daily).questRewards = {QuestReward(QuestRewardType::Cards, 3, "", "<a>"),
                               QuestReward(QuestRewardType::Gold, 150, "", "<b>"),
                               QuestReward(QuestRewardType::Hearts, 5, "", "<c>")};
  row->SetQuestDisplay(First(Daily), false);
  EXPECT_EQ(row->questRewards->Words(), "3 <a>  150 <b>  5 <c>");
}

TEST_F(ActiveQuests, AreReplacedByQuestsThePlayerDoesNotHave) {
  QuestManager::CheckQuests(false);
  for (int i = 0; i < 50; ++i) {
    const std::vector<int> before = Of(Daily);
    QuestManager::RefreshQuest(First(Daily).questID, false);
    const int now = Of(Daily)[0];
    EXPECT_EQ(std::ranges::find(before, now), before.end());
  }
}

TEST_F(ActiveQuests, CountEarnedCoins) {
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
