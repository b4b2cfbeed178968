#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardConstants.h"
#include "game/cards/record/matches/MatchType.h"
#include "tests/game/cards/CardFixture.h"

namespace {

using Timing = TutorialDB::TriggerTiming;

// Guides as content defines them. Each step grants a different number of tickets, so that a test can tell which steps
// have run.
struct MenuGuides : CardFixture {
  MenuTutorialController* guides = nullptr;

  void SetUp() override {
    CardFixture::SetUp();
    guides = (new SceneObject)->Add<MenuTutorialController>();
    app.Step();
    guides->LoadTutorials();
  }
  static std::string Step(const std::string& more, int tickets, const char* continueAction = "HomeClicked") {
    return fmt::format(
        R"({{"continueAction": "{}", "tutorialEvents": [{{"eventType": "OverrideEconomyGrant", "eventParams": )"
        R"(["-1", "-1", "{}"], "requiredAction": "Automatic"}}]{}{}}})",
        continueAction, tickets, more.empty() ? "" : ", ", more);
  }
  static std::string WithTiming(const char* timing, const std::string& params = "") {
    return fmt::format(R"("triggerTimings": [{{"timing": "{}", "timingParams": [{}]}}])", timing, params);
  }
  void Add(const std::string& id, const std::vector<std::string>& steps) {
    guides->AddTutorial(id,
                        fmt::format(R"({{"TutorialID": "{}", "tutorialSteps": [{}]}})", id, fmt::join(steps, ", ")));
  }
  int Progress(const char* id) { return UserData::Instance->userDataInfo.tutorialProgress.GetTutorialCompletion(id); }
  std::string TakeTickets() {  // granted since the last call
    std::string all;
    while (guides->OverrideTicketGain()) all += std::to_string(guides->GetTicketGain()) + " ";
    return all;
  }
};

constexpr const char* endsSection = R"("EndTutorialSection": true)";

// An unknown word only logs an error, but its step then starts, acts or continues differently.
TEST_F(MenuGuides, GuidesInContentLoadWithoutErrors) {
  std::string errors;
  const int hook = AddLogHook([&](LogLevel level, const std::string& text, const std::string&) {
    if (level >= LogLevel::Error) errors += text + "\n";
  });
  guides->LoadTutorials();
  RemoveLogHook(hook);
  EXPECT_EQ(errors, "");
  const Json list = ParseJson(*AssetManager::Instance()->LoadTutorialList());
  EXPECT_EQ(guides->AllTutorials().size(), list.at("names").size());
  for (const auto& guide : guides->AllTutorials()) EXPECT_FALSE(guide->tutorialSteps.empty()) << guide->assetName;
}

TEST_F(MenuGuides, ResumeAfterTheLastFinishedSection) {
  Add("Walk", {Step(WithTiming("StandardMenu"), 1), Step(endsSection, 2), Step(WithTiming("StandardMenu"), 3)});
  guides->CheckTutorialStart(Timing::PostBattle);
  EXPECT_EQ(TakeTickets(), "");
  guides->CheckTutorialStart(Timing::StandardMenu);
  guides->CheckTutorialStart(Timing::StandardMenu);  // it is already running
  EXPECT_EQ(TakeTickets(), "1 ");
  guides->CheckContinueAction(MenuTutorialStep::ShopClicked);
  EXPECT_EQ(TakeTickets(), "");
  guides->CheckContinueAction(MenuTutorialStep::HomeClicked);
  EXPECT_EQ(TakeTickets(), "2 ");
  EXPECT_EQ(Progress("Walk"), 0);
  guides->CheckContinueAction(MenuTutorialStep::HomeClicked);
  EXPECT_EQ(Progress("Walk"), 2);
  EXPECT_FALSE(guides->TutorialActive());

  guides->CheckTutorialStart(Timing::StandardMenu);
  EXPECT_EQ(TakeTickets(), "3 ");
  guides->CheckContinueAction(MenuTutorialStep::HomeClicked);  // the last step doesn't end a section
  EXPECT_EQ(Progress("Walk"), TutorialProgress::finished);
  EXPECT_FALSE(guides->TutorialActive());
  guides->CheckTutorialStart(Timing::StandardMenu);
  EXPECT_EQ(TakeTickets(), "");
}

TEST_F(MenuGuides, CancelledGuidesRestartAtTheirCheckpoint) {
  Add("Again",
      {Step(WithTiming("StandardMenu"), 1),
       Step(WithTiming("StandardMenu") + R"(, "TutorialCheckpoint": true, "cancelAction": "PopupClosed")", 2)});
  guides->CheckTutorialStart(Timing::StandardMenu);
  guides->CheckContinueAction(MenuTutorialStep::HomeClicked);
  guides->CheckContinueAction(MenuTutorialStep::PopupClosed);
  EXPECT_FALSE(guides->TutorialActive());
  EXPECT_EQ(Progress("Again"), 1);
  TakeTickets();
  guides->CheckTutorialStart(Timing::StandardMenu);
  EXPECT_EQ(TakeTickets(), "2 ");
}

TEST_F(MenuGuides, AutomaticStepsContinueByThemselves) {
  Add("Alone", {Step(WithTiming("StandardMenu"), 1, "Automatic"), Step(endsSection, 2, "Automatic")});
  guides->CheckTutorialStart(Timing::StandardMenu);
  app.Step();
  app.Step();
  EXPECT_EQ(TakeTickets(), "1 2 ");
  EXPECT_EQ(Progress("Alone"), TutorialProgress::finished);
}

TEST_F(MenuGuides, OnlyOneVisualGuideRunsAtATime) {
  const std::string visual = R"(, "VisualStep": true)";
  Add("First", {Step(WithTiming("StandardMenu") + visual, 1)});
  Add("Second", {Step(WithTiming("StandardMenu") + visual, 2)});
  Add("Quiet", {Step(WithTiming("StandardMenu"), 3, "GameFinished")});
  guides->CheckTutorialStart(Timing::StandardMenu);
  EXPECT_EQ(TakeTickets(), "1 3 ");
  EXPECT_TRUE(MenuTutorialController::VisualTutorialRunning());
  guides->CheckContinueAction(MenuTutorialStep::HomeClicked);
  EXPECT_FALSE(MenuTutorialController::VisualTutorialRunning());
  guides->CheckTutorialStart(Timing::StandardMenu);
  EXPECT_EQ(TakeTickets(), "2 ");
}

// A player who ignores the guides sees one on every second visit to the menu. When all have had their turn, one more
// visit passes, and they start again. A guide that is added later, for instance because of the player's progress, has
// its turn, too.
TEST_F(MenuGuides, IgnoredGuidesTakeTurns) {
  const auto addIgnored = [&](const char* id, int tickets) {
    Add(id, {Step(WithTiming("StandardMenu") + R"(, "VisualStep": true)", tickets, "ShopClicked")});
  };
  addIgnored("First", 1);
  addIgnored("Second", 2);
  std::string turns;
  for (int visit = 0; visit < 10; ++visit) {
    if (visit == 4) addIgnored("Later", 3);
    SceneObject* menu = new SceneObject("Menu");
    menu->Add<StandardUIController>();
    Scene::loaded.Raise(Scene::Active());
    std::string guide = guides->TakeTurn("Chest") ? "chest " : "";
    guides->CheckTutorialStart(Timing::StandardMenu);
    guide += TakeTickets();
    turns += guide.empty() ? "| " : guide;
    Destroy(menu);
    app.Step();
  }
  EXPECT_EQ(turns, "chest | 1 | 2 | 3 | | chest ");
}

TEST_F(MenuGuides, PointOutAStrongerTruckAsSoonAsItIsWon) {
  constexpr int captainPrawn = 11;
  for (int win = 0; win < 2; ++win) UserData::Instance->GameEnded(true);
  cards->AddCards(&Card(captainPrawn), 1);
  EXPECT_TRUE(guides->TakeTurn("Another"));
  guides->CheckTutorialStart(Timing::PostBattle);
  EXPECT_FALSE(MenuTutorialController::VisualTutorialRunning());
  guides->CheckTutorialStart(Timing::SpecificCardEarned, {std::to_string(captainPrawn)});
  EXPECT_TRUE(MenuTutorialController::VisualTutorialRunning());
}

TEST_F(MenuGuides, ContinueEvenIfAnotherGuideHasTheTurn) {
  const std::string visual = R"("VisualStep": true, )";
  Add("Parts",
      {Step(visual + WithTiming("StandardMenu") + ", " + endsSection, 1), Step(visual + WithTiming("FollowUp"), 2)});
  guides->CheckTutorialStart(Timing::StandardMenu);
  EXPECT_TRUE(guides->TakeTurn("Another"));
  guides->CheckContinueAction(MenuTutorialStep::HomeClicked);
  EXPECT_EQ(TakeTickets(), "1 2 ");
}

// If a condition fails, the guide can jump to another step. This is saved, so it also counts in the next run.
TEST_F(MenuGuides, FailedConditionsJumpWithoutLooping) {
  const auto unless = [](int arena, int otherwise) {
    return fmt::format(
        R"({}, "triggerConditions": [{{"condition": "ArenaRange", "conditionParams": ["{}", "9"]}}], "conditionFailStep": {})",
        WithTiming("StandardMenu"), arena, otherwise);
  };
  Add("Jump", {Step(unless(5, 2), 1), Step("", 2), Step(WithTiming("StandardMenu"), 3)});
  Add("Circle", {Step(unless(5, 1), 4), Step(unless(5, 2), 5), Step(unless(5, 1), 6)});
  Add("Waits", {Step(unless(5, 0), 7)});
  guides->CheckTutorialStart(Timing::StandardMenu);
  EXPECT_EQ(TakeTickets(), "3 ");
  EXPECT_EQ(Progress("Jump"), 2);
  EXPECT_EQ(Progress("Waits"), 0);
  UserData::Instance->SetArena(5);
  guides->CheckTutorialStart(Timing::StandardMenu);
  EXPECT_NE(TakeTickets().find("7"), std::string::npos);
}

TEST_F(MenuGuides, StartOnlyAtMatchingTriggers) {
  struct Case {
    const char *timing, *params;
    std::vector<std::string> external;
    bool fits;
  };
  const Case cases[] = {{"SpecificCardEarned", R"("7")", {"3", "7"}, true},
                        {"SpecificCardEarned", R"("7")", {}, false},
                        {"DetermineReward", R"("2")", {"2"}, true},
                        {"ChestOpened", R"("0")", {"10"}, false},
                        {"StartMatchmaking", R"("Coop", "-1", "-1")", {"Coop"}, true},
                        {"StartMatchmaking", R"("New", "0", "-1")", {"New"}, true},   // the lemon is in the line-up
                        {"StartMatchmaking", R"("New", "9", "-1")", {"New"}, false},  // the taco is not
                        {"StartMatchmaking", R"("New", "-1", "-1")", {"Coop"}, false},
                        {"FollowUp", "", {"Other"}, false}};
  for (const Case& each : cases) {
    TutorialDB::TutorialStep step;
    FromText("{" + WithTiming(each.timing, each.params) + "}", "step", step);
    const Timing timing = step.triggerTimings[0].timing;
    EXPECT_EQ(step.TimingValid(timing, each.external, "Me"), each.fits) << each.timing << " " << each.params;
    EXPECT_FALSE(step.TimingValid(Timing::Startup, each.external, "Me"));
  }
}

TEST_F(MenuGuides, ConditionsCheckTheSaveData) {
  UserData& user = *UserData::Instance;
  user.userDataInfo.tutorialProgress.UpdateTutorialCompletion("Known", 3);
  user.SetFreemiumCurrency(80);
  struct Case {
    const char *condition, *params;
    bool holds;
  };
  const Case cases[] = {{"FirstLaunch", "", true},
                        {"BlockTutorial", "", false},
                        {"SpecificPlayerLocked", R"("9", "0", "0")", true},
                        {"SpecificPlayerLocked", R"("0", "0", "0")", false},
                        {"SpecificPlayerLocked", R"("0", "1", "5")", false},
                        {"SpecificPlayerRoster", R"("0", "True", "0")", true},
                        {"SpecificPlayerRoster", R"("0", "False", "0")", false},
                        {"CoinRange", R"("60", "100")", true},
                        {"CoinRange", R"("81", "100")", false},
                        {"CoinRange", R"("81")", true},  // a condition with missing parameters always holds
                        {"Wins", R"("1")", false},
                        {"TutorialProgress", R"("Known", "4")", true},
                        {"TutorialProgress", R"("Known", "3")", false},
                        {"PlayerIsLevel", R"("0", "0")", true},
                        {"PlayerIsLevel", R"("0", "1")", false},
                        {"CanUpgrade", "", false},
                        {"HasChests", "", false}};
  for (const Case& each : cases) {
    TutorialDB::TutorialTriggerCondition condition;
    FromText(fmt::format(R"({{"condition": "{}", "conditionParams": [{}]}})", each.condition, each.params), "condition",
             condition);
    EXPECT_EQ(NameOf(condition.condition), each.condition) << "unknown conditions would always hold";
    EXPECT_EQ(condition.Holds(), each.holds) << each.condition << " " << each.params;
  }
}

TEST_F(MenuGuides, WaitForTheirActionAndCleanUpAfterwards) {
  Add("Counts", {fmt::format(R"({{{}, "continueAction": "GameWon", "cancelAction": "GameLost", "tutorialEvents": [
      {{"eventType": "ForceGame", "eventParams": ["Coop"], "requiredAction": "PopupClosed", "requiredActionCount": 2}}]}})",
                             WithTiming("StandardMenu"))});
  guides->CheckTutorialStart(Timing::StandardMenu);
  guides->CheckContinueAction(MenuTutorialStep::PopupClosed);
  EXPECT_FALSE(guides->ForceGame());
  guides->CheckContinueAction(MenuTutorialStep::PopupClosed);
  EXPECT_TRUE(guides->ForceGame());
  EXPECT_EQ(guides->ForceMatchType(), MatchType::Coop);
  guides->CheckContinueAction(MenuTutorialStep::GameLost);
  EXPECT_FALSE(guides->ForceGame());
}

TEST_F(MenuGuides, PutBonusCardsIntoTheFirstChestOnce) {
  using namespace StandardUI::Utils::Constants;
  for (const std::string& bonus : {fmt::format("{}x{}", firstGuidedCard, tutorialCopies), std::string()}) {
    guides->CheckTutorialStart(Timing::ChestOpened, {"0"});
    std::string added;
    while (guides->AddBonusCardsToChest()) {
      const int id = guides->GetChestCardID();
      added += fmt::format("{}x{}", id, guides->GetChestCardQuantity());
    }
    EXPECT_EQ(added, bonus);
    app.Step();
  }
}

}  // namespace
