#include "engine/base/File.h"
#include "engine/interface/Canvas.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/progression/crates/CratesSystem.h"
#include "game/driving/progression/quests/QuestCompleteNotification.h"
#include "game/driving/progression/quests/QuestsScreen.h"
#include "game/driving/progression/quests/RovantaQuestsSystem.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/ui/AndroidBackButtonHandler.h"
#include "game/shared/ui/QvDialogMono.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

// The quest system, which reads a given text instead of the bundle.
class QuestsFromText : public RovantaQuestsSystem {
 public:
  static inline std::string text;
  MEMBERS(QuestsFromText, RovantaQuestsSystem)

 protected:
  std::optional<TextAsset> QuestDataAsset() const override { return text; }
};
REGISTER(QuestsFromText)

struct DailyQuests : PlayerFixture {
  Ref<QuestsFromText> quests;

  void SetUp() override {
    PlayerFixture::SetUp();
    player->userData->playerTutorialLevel = FirstSteps::Done;
    QuestsFromText::text = ReadFileOrThrow("content/bundles/data/QuestData.json");
  }
  void Start(bool random = true, int count = 3) {
    if (quests) Destroy(quests->object);
    app.Step();
    SceneObject* object = new SceneObject;
    object->SetActive(false);
    quests = object->Add<QuestsFromText>();
    quests->_randomizeQuestsDaily = random;
    quests->_numDailyQuests = quests->_numBonusQuests = count;
    object->SetActive(true);
    app.Step();
  }
  std::string Daily() const {
    std::string all;
    const std::vector<float> progress = quests->GetCurrentDailyQuestsProgress();
    const Quests& current = quests->GetCurrentDailyQuests();
    for (size_t i = 0; i < current.size(); ++i) all += fmt::format("{}: {}, ", current[i]->QuestID, progress.at(i));
    return all;
  }
};

TEST_F(DailyQuests, HaveUniqueIdsAndRewards) {
  QuestsDataSO data;
  FromText(QuestsFromText::text, "QuestData", data);
  std::set<int> ids;
  for (const auto* list : {&data.AllDailyQuests, &data.AllBonusQuests})
    for (const QuestData& quest : *list) {
      EXPECT_TRUE(ids.insert(quest.QuestID).second) << quest.QuestTitle;
      EXPECT_NE(NameOf(QuestType(quest.QuestType)), "") << quest.QuestTitle;
      for (int zone = 0; zone <= MissionDataManager::MaxZoneCount; ++zone) {  // the last value: all zones are cleared
        const std::optional<Rewards> rewards = quest.RewardsInZone(zone);
        EXPECT_TRUE(rewards && !rewards->empty()) << quest.QuestTitle << ", zone " << zone + 1;
      }
    }
}

TEST_F(DailyQuests, StayTheSameUntilTheNextDay) {
  GameClock::advancingDays = 1;  // a day without the quest that counts starts of the game
  Start();
  for (const auto& quest : Quests(quests->GetCurrentDailyQuests()))
    quests->AddQuestProgress(1.5f, quest->QuestType, [&](const QuestDataBase& other) { return &other == quest.get(); });
  const std::string chosen = Daily();
  SaveFileManager::SaveNow();
  Restart();
  Start();
  EXPECT_EQ(Daily(), chosen) << "the progress stays with its quest";

  for (const int day : {-9000, 1000, 1}) {  // the clock is wrong, and then right again
    GameClock::advancingDays = day;
    quests->GetCurrentDailyQuests();
    EXPECT_EQ(Daily() == chosen, day == 1) << day;
  }

  // The clock is right again when the player finishes a quest of the wrong day, "Use nitro once", and its notification
  // asks for the day's quests. Today, this place in the list has a quest that needs more.
  quests->OnQuestProgressFinished.Add([&](int) { quests->GetCurrentDailyQuests(); });
  GameClock::advancingDays = 3;
  quests->GetCurrentDailyQuests();
  GameClock::advancingDays = 1;
  player->OnNosValueChanged.Raise(-1, 0);
  EXPECT_EQ(Daily(), chosen);
  for (const auto& quest : quests->GetCurrentBonusQuests())
    EXPECT_FALSE(quests->IsBonusQuestProgressCompleted(quest->QuestID)) << quest->QuestTitle;

  std::set<std::string> days;
  for (int day = 2; day <= 11; ++day) {
    GameClock::advancingDays = day;
    days.insert(Daily());
    EXPECT_EQ(Daily().find("1.5"), std::string::npos) << "a new day starts without progress";
  }
  EXPECT_GE(days.size(), 9u);
}

// One quest of each kind, with a target of 100. Each row lists the kinds for which an action counts, and how much.
TEST_F(DailyQuests, CountOnlyMatchingActions) {
  Json all = Json::array();
  for (int kind = 0; !NameOf(QuestType(kind)).empty(); ++kind)
    all.push_back({{"QuestID", kind}, {"QuestType", kind}, {"NumRequired", 100}});
  all[int(QuestType::CompleteEventLevels)]["AllMissionTypesValid"] = false;
  all[int(QuestType::CompleteEventLevels)]["ValidMissionTypes"] = {"Event"};
  all[int(QuestType::UpgradeCar)]["AllCarsValid"] = false;
  all[int(QuestType::UpgradeCar)]["ValidCarIds"] = {7};
  QuestsFromText::text = Json{{"version", 1}, {"AllDailyQuests", all}, {"AllBonusQuests", all}}.dump();
  (new SceneObject)->Add<CratesSystem>();
  Start(false, int(all.size()));

  using enum QuestType;
  using Counted = std::map<QuestType, float>;
  const struct {
    const char* what;
    std::function<void()> act;
    Counted counted;
  } cases[] = {
      {"starts the game", [] {}, {{LogIn, 1}}},
      {"drives 2,500 metres", [this] { player->UpdateDistanceTravelled(2500); }, {{TravelDistance, 2.5f}}},
      {"earns coins", [this] { player->AddReward(ResourceType::Coin, 200); }, {{EarnCoins, 200}}},
      {"spends coins", [this] { player->SpendResource({ResourceType::Coin, 150}); }, {{SpendCoins, 150}}},
      {"earns diamonds", [this] { player->AddReward(ResourceType::Diamond, 5); }, {{EarnDiamonds, 5}}},
      {"spends diamonds", [this] { player->SpendResource({ResourceType::Diamond, 2}); }, {{SpendDiamonds, 2}}},
      {"fills the tank", [this] { player->OnUserGasRefilled.Raise(4, 10); }, {{RefillGasTank, 1}}},
      {"burns gas", [this] { player->SpendResource({ResourceType::Gas, 3}); }, {{UseGas, 3}}},
      {"burns gas of a tank that is never empty",
       [this] {
         (new SceneObject)->Add<QvGameManager>()->unlimitedEnergy = true;
         player->SpendResource({ResourceType::Gas, 2});
       },
       {{UseGas, 2}}},
      {"takes a side mission",
       [] { GameplayManager::OnMissionStart.Raise(MissionMarkerType::Grind); },
       {{StartLevels, 1}, {AttemptEventLevels, 1}}},
      {"completes a side mission",
       [] { GameplayManager::OnMissionComplete.Raise(MissionMarkerType::Grind); },
       {{CompleteLevels, 1}, {CompleteGrindLevels, 1}, {CompleteOnlineRaces, 1}}},
      {"completes an event",
       [] { GameplayManager::OnMissionComplete.Raise(MissionMarkerType::Event); },
       {{CompleteLevels, 1}, {CompleteGrindLevels, 1}, {CompleteEventLevels, 1}, {CompleteOnlineRaces, 1}}},
      {"buys nitro", [this] { player->OnNosValueChanged.Raise(1, 3); }, {{RefillNos, 1}}},
      {"uses nitro", [this] { player->OnNosValueChanged.Raise(-1, 2); }, {{UseNos, 1}}},
      {"upgrades a car that counts", [this] { player->OnCarPartUpgraded.Raise(7, "Engine", 2); }, {{UpgradeCar, 1}}},
      {"upgrades another car", [this] { player->OnCarPartUpgraded.Raise(8, "Engine", 2); }, {}},
      {"finds a star",
       [] { FreeRoamMode::OnFreeRoamCollectibleCollected.Raise(FreeRoamMode::CollectibleType::Star); },
       {{FindFreeRoamStars, 1}}},
      {"finds a diamond",
       [] { FreeRoamMode::OnFreeRoamCollectibleCollected.Raise(FreeRoamMode::CollectibleType::Diamond); },
       {}},
      {"paints a car", [] { Skins::SkinDb::OnSelectedSkinChanged.Raise(1, "red"); }, {{ChangeSkin, 1}}},
      {"gets a paint", [this] { player->OnSkinUnlocked.Raise("red"); }, {{PurchaseSkins, 1}}},
      {"opens a crate", [] { CratesSystem::Instance()->OnCratePurchased.Raise(0); }, {{OpenCrates, 1}}},
  };
  std::set<QuestType> known{DriveForTime};  // needs a car, so it isn't tested here
  std::vector<float> before(all.size());
  for (const auto& c : cases) {
    for (const auto& [kind, amount] : c.counted) known.insert(kind);
    c.act();
    const std::vector<float> after = quests->GetCurrentDailyQuestsProgress();
    Counted counted;
    for (size_t i = 0; i < after.size(); ++i)
      if (after[i] != before[i]) counted[QuestType(i)] = after[i] - before[i];
    EXPECT_EQ(counted, c.counted) << c.what;
    EXPECT_EQ(quests->GetCurrentBonusQuestsProgress(), after) << c.what;
    before = after;
  }
  for (size_t kind = 0; kind < all.size(); ++kind)
    EXPECT_TRUE(known.contains(QuestType(kind))) << NameOf(QuestType(kind)) << ": no row above counts for it";
}

TEST_F(DailyQuests, FinishedQuestsComeFirst) {
  Start(false);
  player->AddReward(ResourceType::Coin, 15'000);
  auto& screen = *Canvas::Show(Template::Load("ui/quests_race_pass"))->GetInChildren<QuestsScreen>(Inactive::Include);
  screen.OpenQuestsMenu();
  EXPECT_EQ(screen._bonusQuestsListItems[0]->questTitleText->Words(), "Earn 15,000 coins");
}

TEST_F(DailyQuests, TheRewardOfOneQuestCanFinishAnother) {
  Start(false);
  player->AddReward(ResourceType::Coin, 14'900);
  auto& screen = *Canvas::Show(Template::Load("ui/quests_race_pass"))->GetInChildren<QuestsScreen>(Inactive::Include);
  screen.OpenQuestsMenu();
  const auto isAnyClaimableAfter = [&](const Ref<QuestListItem>& row) {
    row->OnQuestRewardsAccepted();
    app.Step();
    app.Step();
    return std::ranges::any_of(screen._bonusQuestsListItems,
                               [](const Ref<QuestListItem>& other) { return other->claimButton->ActiveSelf(); });
  };
  EXPECT_TRUE(isAnyClaimableAfter(screen._dailyQuestsListItems[0]));
  GameClock::advancingDays = 1;
  EXPECT_TRUE(isAnyClaimableAfter(screen._dailyQuestsListItems[1])) << "quests on an open screen survive midnight";
}

TEST_F(DailyQuests, AreAnnouncedOneAfterTheOther) {
  Start(false);
  (new SceneObject)->Add<AndroidBackButtonHandler>();
  const SceneObject* canvas = CopyObject(Template::Load("ui/canvas"));
  app.Step();
  for (const QuestType kind : {QuestType::TravelDistance, QuestType::StartLevels, QuestType::DriveForTime})
    quests->AddQuestProgress(480, int(kind), [](const QuestDataBase&) { return true; });
  const auto& news = *canvas->GetInChildren<QuestCompleteNotification>(Inactive::Include);
  GameplayManager& game = *GameplayManager::Instance();
  game.currentMissionData = std::make_shared<MissionData>();
  game.gameState = GameState::GAME_BEGIN;
  app.Run(1);
  EXPECT_FALSE(news.rootNotificationObject->Active()) << "notifications wait while a mission starts";
  game.gameState = GameState::IN_GARAGE;
  SceneObject& window = *new SceneObject;
  std::string told;
  bool before = false;
  for (int frame = 0; frame < 60 * 12; ++frame) {
    app.Step();
    // A result window, which opens a frame later and would hide the notification
    if (frame == 0) window.Add<QvDialogMono>();
    if (frame == 30) quests->OnBonusQuestRewardsAccepted(102);  // "Start 8 missions" no longer needs a notification
    if (frame == 60) window.SetActive(false);
    const bool now = news.rootNotificationObject->Active();
    if (now && !before) told += news.questTitle->Words() + ". ";
    before = now;
  }
  EXPECT_EQ(told, "Drive 6 km. Drive 6 km. Drive 20 km. Drive for 8 minutes. ");
}

// A finished quest is announced once. This player has cleared no zone yet; each cleared zone brings more coins.
TEST_F(DailyQuests, PayWhenClaimed) {
  Start(false);
  std::vector<int> finished;
  quests->OnQuestProgressFinished.Add([&](int id) { finished.push_back(id); });
  const auto drive = [this] { player->UpdateDistanceTravelled(4000); };
  drive();
  EXPECT_TRUE(finished.empty());
  for (int i = 0; i < 3; ++i) drive();
  EXPECT_EQ(finished, std::vector{2}) << "6 km";
  drive();
  drive();
  EXPECT_EQ(finished, (std::vector{2, 101})) << "20 km";
  EXPECT_TRUE(quests->DailyQuestsHaveOutstandingRewards());

  // After midnight, the reward of the first one finishes another, and its notification asks for the day's quests.
  player->AddReward(ResourceType::Coin, 14'900);
  ++GameClock::advancingDays;
  quests->OnQuestProgressFinished.Add([&](int) { quests->GetCurrentDailyQuests(); });
  const auto paid = [this](const std::function<void()>& claim) {
    const int coins = player->Coin(), points = player->RacePassExperience();
    claim();
    return fmt::format("{} coins, {} points", player->Coin() - coins, player->RacePassExperience() - points);
  };
  EXPECT_EQ(paid([this] { quests->OnDailyQuestRewardsAccepted(2); }), "500 coins, 10 points");
  EXPECT_EQ(paid([this] { quests->OnBonusQuestRewardsAccepted(101); }), "800 coins, 15 points");
  EXPECT_TRUE(quests->IsDailyQuestRewardsAccepted(2));
  EXPECT_EQ(paid([this] { quests->OnDailyQuestRewardsAccepted(77); }), "0 coins, 0 points")
      << "not one of today's quests";
}

}  // namespace
