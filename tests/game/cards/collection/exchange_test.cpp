#include "game/cards/collection/exchange/ExchangeController.h"
#include "game/cards/record/CardPools.h"
#include "game/shared/core/GameClock.h"
#include "tests/game/cards/CardFixture.h"

namespace {

struct Exchange : CardFixture {
  std::vector<const PlayerInfoStatic*> legends;

  void SetUp() override {
    CardFixture::SetUp();
    UserData::Instance->SetArena(8);
    CardPools::ParsePools();
    for (const PlayerInfoStatic* card : cards->playerInfoStatic)
      if (card->rarity == "Legendary") legends.push_back(card);
  }
  static void GoTo(int dayOfWeek) {
    while (GameClock::UtcNow().DayOfWeek() != dayOfWeek) ++GameClock::advancingDays;
  }
  ExchangeController* Open() {
    auto* window = (new SceneObject)->Add<ExchangeController>();
    window->exchangePlayersAnimationLength = 0;
    return window;
  }
  static int Gems() { return UserData::Instance->PremiumCurrency(); }
};

TEST_F(Exchange, OpensOnSundays) {
  GoTo(0);
  EXPECT_TRUE(ExchangeSettings::IsExchangeOpen().open);
  EXPECT_LE(ExchangeSettings::IsExchangeOpen().left, TimeSpan::Days(1));
  for (int day = 1; day < 7; ++day) {
    GoTo(day);
    const auto [open, left] = ExchangeSettings::IsExchangeOpen();
    EXPECT_FALSE(open);
    EXPECT_EQ(int(std::ceil(left.TotalHours() / 24)), 7 - day);
  }
}

TEST_F(Exchange, TurnsTwoCardsIntoOne) {
  GoTo(0);
  UserData::Instance->SetPremiumCurrency(100);
  const PlayerInfoStatic *a = legends[0], *b = legends[1];
  EXPECT_TRUE(Open()->GetExchangeablePlayers().empty());
  cards->AddCards(a, 2);
  EXPECT_TRUE(Open()->GetExchangeablePlayers().empty()) << "one spare copy can't fill both slots";
  cards->AddCards(b, 3);

  for (int i = 0; i < 20; ++i) {
    const PlayerInfoStatic* result = ExchangeSettings::Instance().GetOutputPlayer(a, b);
    EXPECT_TRUE(result && result != a && result != b);
  }
  ExchangeController* window = Open();
  EXPECT_EQ(window->GetExchangeablePlayers().size(), 2u);
  window->PlayerSelected(a);
  EXPECT_FALSE(window->ExchangeSelectedPlayers());
  window->PlayerSelected(b);
  const int hadA = a->CardCount(), hadB = b->CardCount();
  EXPECT_TRUE(window->ExchangeSelectedPlayers());
  EXPECT_FALSE(window->ExchangeSelectedPlayers()) << "the selection is cleared";
  EXPECT_EQ(Gems(), 60);
  EXPECT_EQ(a->CardCount(), hadA - 1);
  EXPECT_EQ(b->CardCount(), hadB - 1);
  int owned = 0;
  for (const PlayerInfoStatic* card : legends) owned += !card->IsLocked();
  EXPECT_EQ(owned, 3);
  EXPECT_EQ(ExchangeSettings::RemainingExchanges(), 7);
}

// Conditions that were met when the window opened may no longer be met when its button is pressed.
TEST_F(Exchange, IsRejectedWithoutGemsOrOnOtherDays) {
  cards->AddCards(legends[0], 9);
  cards->AddCards(legends[1], 9);
  const struct {
    const char* why;
    int day, gems, used;
    bool succeeds;
  } cases[] = {{"Sunday", 0, 40, 0, true},
               {"too few gems", 0, 39, 0, false},
               {"Monday", 1, 40, 0, false},
               {"all exchanges used", 0, 40, 8, false}};
  for (const auto& c : cases) {
    GoTo(c.day);
    UserData::Instance->SetPremiumCurrency(c.gems);
    UserData::Instance->ResetExchangeCount();
    // One by one, because the first exchange stores the date.
    for (int i = UserData::Instance->ExchangeCount(); i < c.used; ++i) UserData::Instance->SetExchangeCount(i + 1);
    ExchangeController* window = Open();
    window->PlayerSelected(legends[0]);
    window->PlayerSelected(legends[1]);
    EXPECT_EQ(window->ExchangeSelectedPlayers(), c.succeeds) << c.why;
    EXPECT_EQ(Gems(), c.succeeds ? c.gems - 40 : c.gems) << c.why;
  }
}

}  // namespace
