#include "game/cards/menus/CosmeticConditions.h"
#include "game/cards/record/CardConstants.h"
#include "tests/game/cards/CardFixture.h"

namespace {

struct Cosmetics : CardFixture {
  UserData& Player() { return *UserData::Instance; }
  UserSeasonRecords& AllTime() { return Player().userDataInfo.userRecords.allTimeRecords; }
};

template <class Condition>
Condition With(int Condition::* number, int value) {
  Condition condition;
  condition.*number = value;
  return condition;
}

}  // namespace

// The number of wins or streets must be exceeded, while victories over a boss only have to reach theirs. Computer
// opponents can use cosmetics earlier.
TEST_F(Cosmetics, UnlockWhenTheirConditionsAreMet) {
  const auto setWins = [&](int games) { AllTime().victories = games; };
  const auto setStreets = [&](int streets) { AllTime().bestWave = streets; };
  const auto setBossVictories = [&](int times) {
    Player().userDataInfo.userRecords.AllBossRecords[3].TimesKilled[1] = times;
  };
  const auto games = With(&CosmeticUnlockWinGames::minWins, 5);
  const auto streets = With(&CosmeticUnlockCoopWaves::minWaves, 20);
  auto boss = With(&CosmeticUnlockDefeatBoss::bossId, 3);  // must be beaten five times by default
  const struct {
    std::function<void()> done;
    const CosmeticUnlockCondition& condition;
    bool player, computer;
  } cases[] = {
      {[&] { setWins(2); }, games, false, false},        {[&] { setWins(3); }, games, false, true},
      {[&] { setWins(5); }, games, false, true},         {[&] { setWins(6); }, games, true, true},
      {[&] { setStreets(2); }, streets, false, false},   {[&] { setStreets(20); }, streets, false, true},
      {[&] { setStreets(21); }, streets, true, true},    {[] {}, boss, false, false},
      {[&] { setBossVictories(4); }, boss, false, true}, {[&] { setBossVictories(5); }, boss, true, true},
  };
  for (const auto& one : cases) {
    one.done();
    const auto i = &one - cases;
    EXPECT_EQ(one.condition.ShouldUnlock(), one.player) << i;
    EXPECT_EQ(one.condition.ShouldAiUnlock(), one.computer) << i;
  }
  boss.bossId = -1;
  EXPECT_FALSE(boss.ShouldUnlock());
}

TEST_F(Cosmetics, AreUnlockedOnceAndPayNothingForDuplicates) {
  CosmeticResources::CheckAllUnlocks();
  const int gems = Player().PremiumCurrency();
  const auto avatars = Player().UnlockedAvatars();
  const AvatarCosmetic& burger = *CosmeticResources::GetAvatar(2);  // for more than 4 wins
  EXPECT_FALSE(CosmeticResources::AvatarIsUnlocked(burger));
  EXPECT_EQ(burger.unlockCondition->cosmetic, &burger);

  AllTime().victories = 5;
  for (int i = 0; i < 2; ++i) CosmeticResources::CheckAllUnlocks();
  EXPECT_TRUE(CosmeticResources::AvatarIsUnlocked(burger));
  EXPECT_EQ(Player().UnlockedAvatars().size(), avatars.size() + 1);
  EXPECT_EQ(Player().PremiumCurrency(), gems);
}

TEST_F(Cosmetics, OfNewPlayersNeedNothing) {
  for (const int id : StandardUI::Utils::Constants::DEFAULT_AVATARS())
    EXPECT_EQ(CosmeticResources::GetAvatar(id)->unlockConditionEnum, UnlockConditions::AlwaysUnlocked) << id;
  for (const int id : StandardUI::Utils::Constants::DEFAULT_EMOTES())
    EXPECT_EQ(CosmeticResources::GetEmote(id)->unlockConditionEnum, UnlockConditions::AlwaysUnlocked) << id;
}

TEST_F(Cosmetics, AreReportedInPagesOfTwenty) {
  const size_t toWin =
      CosmeticResources::Emotes()->emoteCosmetics.size() - StandardUI::Utils::Constants::DEFAULT_EMOTES().size();
  const auto entries = [](const std::string& page) { return std::ranges::count(page, '_') / 2 + 1; };
  const int last = int(toWin / 20);
  for (const int page : {0, last, last + 1})
    EXPECT_EQ(entries(CosmeticResources::GetEmoteCurrentLevelString(page)), 20);
  EXPECT_TRUE(CosmeticResources::GetEmoteCurrentLevelString(0).starts_with("6_0_7_0"));
  EXPECT_TRUE(CosmeticResources::GetEmoteCurrentLevelString(last).ends_with("_-1_0")) << "slots without an emote";
}
