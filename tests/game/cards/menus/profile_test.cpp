#include "game/cards/collection/lineup/RecommendedDecks.h"
#include "game/cards/menus/ProfileListeners.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/Session.h"
#include "game/cards/windows/texts/TextStyles.h"
#include "game/shared/save/QvPrefs.h"
#include "tests/game/cards/CardFixture.h"

namespace {

struct Profiles : CardFixture {
  template <class T>
  Text* Label() {
    SceneObject* label = new SceneObject("Label", CopyObject(Template::Load("ui/overlay")));
    Text* text = label->Add<Text>();
    label->Add<T>();
    return text;
  }
};

}  // namespace

TEST_F(Profiles, LabelsFollowTheSaveData) {
  UserData& player = *UserData::Instance;
  const Text *coins = Label<FreemiumListener>(), *gems = Label<PremiumListener>(), *trophies = Label<TrophyListener>(),
             *name = Label<NicknameListener>();
  const struct {
    int value;
    const char* shown;
  } sums[] = {{0, "0"},          {99999, "99,999"}, {123456, "123.5K"}, {250000, "250K"},
              {999999, "1000K"}, {2500000, "2.5M"}, {1234567, "1.23M"}};
  for (const auto& sum : sums) {
    player.SetFreemiumCurrency(sum.value);
    player.SetPremiumCurrency(sum.value);
    EXPECT_EQ(coins->Words(), sum.shown);
    EXPECT_EQ(gems->Words(), sum.shown);
  }
  player.SetTotalTrophyAmount(12);
  EXPECT_EQ(trophies->Words(), std::to_string(player.TotalTrophies()));
  player.SetNickname("Ava");
  EXPECT_EQ(name->Words(), "Ava");
  player.UnlockBattlePass(true);
  EXPECT_EQ(name->Words(), StandardUI::Scripts::Utils::TextStyles::ApplyGoldMaterial("Ava"));
}

// With markup, a player called <size=900%> could cover the screen.
TEST(Names, NeverContainMarkup) {
  using StandardUI::Scripts::Utils::TextStyles;
  EXPECT_EQ(TextStyles::ApplyUsernameStyle("<b>Bob", false), "bBob");
  EXPECT_EQ(TextStyles::ApplyUsernameStyle("", true), "");
  EXPECT_EQ(TextStyles::ApplyUsernameStyle("<>", true), "");
  EXPECT_NE(TextStyles::ApplyUsernameStyle("Bob", true).find("Gold"), std::string::npos);
}

TEST_F(Profiles, FlagsAreStoredInSaveDataAndPreferences) {
  PlayerPrefsHandler& flags = *PlayerPrefsHandler::Instance();
  EXPECT_EQ(flags.IsTutorialEverShown(), -1);
  EXPECT_FALSE(flags.SeenPassUnlockAnim());
  flags.SetTutorialOneComplete(1);
  flags.SetGoalTarget(7);
  UserData::Instance->SetRedditGrantClaimed(2);
  EXPECT_FALSE(flags.RedditGrantClaimed()) << "only the value 1 counts";
  flags.SetRedditGrantClaimed(true);
  EXPECT_TRUE(flags.RedditGrantClaimed());
  EXPECT_EQ(QvPrefs::GetInt("tut1complete"), 1);
  EXPECT_EQ(QvPrefs::GetInt("goalTarget"), 7);
  Restart();
  EXPECT_EQ(flags.TutorialOneComplete(), 1);
  EXPECT_EQ(flags.GoalTarget(), 7);

  Forget();
  flags.SetTutorialTwoComplete(1);
  flags.SetMaxCoopMode(10);
  EXPECT_EQ(QvPrefs::GetInt("MaxCoopMode"), 10) << "without save data, only the preference is written";
}

TEST(Sessions, AreNewUntilThePlayerLeavesTheMenu) {
  TestApp app;
  Session session;
  session.IsFirstSessionToday = true;
  Scene garage("garageV2_lightBake"), menu("StandardMenu"), match("Main");
  for (Scene* scene : {&garage, &garage, &menu}) Scene::loaded.Raise(scene);
  EXPECT_TRUE(session.IsNewSession);
  Scene::loaded.Raise(&match);
  EXPECT_FALSE(session.IsNewSession || session.IsFirstSessionToday);
}

TEST(RecommendedLineUps, ComeFromThisArenaAndTheOneBefore) {
  const std::vector<RecommendedDeckEntryData> entries{{1, {1}}, {2, {2}}, {3, {3}}, {3, {33}}, {4, {4}}};
  const auto fitting = [&](int arena) {
    std::vector<int> cards;
    for (const RecommendedDeckEntryData* entry : RecommendedDecks::Fitting(entries, arena))
      cards.push_back(entry->cardID[0]);
    return cards;
  };
  EXPECT_EQ(fitting(0), std::vector<int>{});
  EXPECT_EQ(fitting(3), (std::vector<int>{33, 3, 2}));
  EXPECT_EQ(fitting(5), std::vector<int>{4});
  EXPECT_EQ(fitting(7), std::vector<int>{4}) << "later arenas use the last one in the data";
}
