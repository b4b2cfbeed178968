#include "game/cards/record/CardPools.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/player/ChurnManager.h"
#include "game/cards/store/deals/DealList.h"
#include "game/cards/store/deals/PurchasePlayerButton.h"
#include "game/cards/store/deals/PurchasePlayerWindow.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/save/files/FileSerializer.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "services/Ads.h"
#include "services/Answers.h"
#include "tests/game/cards/menus/MenuFixture.h"

namespace {

struct Deals : CardFixture {
  Ref<DailyDeals> deals;
  DailyDealList all;

  void SetUp() override {
    CardFixture::SetUp();
    FromText(*AssetManager::Instance()->LoadDailyDealData(), "dailyDeals", all);
  }
  void Open() {
    if (deals) Destroy(deals->object);
    deals = (new SceneObject)->Add<DailyDeals>();
    app.Step();
  }
  static std::string Row() { return DailyDeals::GetDailyDealsAsJson(); }
  static UserData& User() { return *UserData::Instance; }
};

TEST_F(Deals, ShowEachCardOnceWithTheDefinedOdds) {
  const int last = std::ranges::max(all.allDeals, {}, &DailyDealData::Arena).Arena;
  for (int arena = 1; arena <= last + 2; ++arena) {
    User().SetArena(arena - 1);
    CardPools::ParsePools();
    std::map<std::pair<int, std::string>, int> seen;
    constexpr int rows = 1000;
    for (int i = 0; i < rows; ++i) {
      std::set<int> shown;
      const auto row = all.Draw(arena, {});
      ASSERT_EQ(row.size(), size_t(all.deaSlots));
      for (size_t slot = 0; slot < row.size(); ++slot) {
        ++seen[{int(slot), row[slot].playerClass}];
        if (!DailyDealList::IsCard(row[slot].playerClass)) continue;
        EXPECT_TRUE(shown.insert(row[slot].id).second) << "arena " << arena;
        EXPECT_EQ(Card(row[slot].id).rarity, row[slot].playerClass);
      }
    }
    for (const DailyDealData& deal : all.allDeals) {
      if (deal.Arena != std::min(arena, last)) continue;
      const int count = seen[{deal.Slot, deal.Class}];
      EXPECT_GT(count, 0) << deal.Class << ", arena " << arena << ", slot " << deal.Slot;
      EXPECT_NEAR(float(count) / rows, deal.Percent, 0.06f) << "arena " << arena << ", slot " << deal.Slot;
    }
  }
}

// A tile for an unknown class would sell a card that doesn't exist.
TEST_F(MenuFixture, EachClassOfDealsHasItsTile) {
  OpenMenu();
  DailyDealList all;
  FromText(*AssetManager::Instance()->LoadDailyDealData(), "dailyDeals", all);
  std::set<std::string> classes;
  for (const DailyDealData& deal : all.allDeals) classes.insert(deal.Class);
  DailyDeals& deals = *DailyDeals::Instance;
  for (const std::string& name : classes) {
    deals.ReplaceDailyDeal(0, {.playerClass = name, .payout = 1});
    app.Step();
    const SceneObject* tile = deals.dailyDealsContainer->Children().at(0);
    EXPECT_EQ(tile->GetInChildren<PurchasePlayerButton>(Inactive::Include) != nullptr, DailyDealList::IsCard(name))
        << name;
  }
}

TEST_F(Deals, CostPlayersWithFewCoinsNoMorePerCopy) {
  DailyDealList smaller;
  FromText(*AssetManager::Instance()->LoadDailyDealLowCoinData(), "dailyDealsLow", smaller);
  ASSERT_EQ(smaller.allDeals.size(), all.allDeals.size());
  for (size_t i = 0; i < all.allDeals.size(); ++i) {
    const DailyDealData &usual = all.allDeals[i], &deal = smaller.allDeals[i];
    EXPECT_LE(deal.Price * usual.Payout, usual.Price * deal.Payout) << deal.Class << ", arena " << deal.Arena;
  }
}

TEST_F(Deals, SurviveRestartsAndDamagedFiles) {
  Open();
  const std::string first = Row();
  Restart();
  Open();
  EXPECT_EQ(Row(), first);

  const auto file = StandardModules::Utils::QvFiles::FileSerializer::GetFilePath(Constants::FileType::Deals);
  const std::string text = *Files::Read(file);
  for (const std::string& damaged : {text.substr(0, text.size() / 2), std::string(), std::string("{}")}) {
    Destroy(deals->object);
    app.Step();
    Files::Write(file, damaged);
    Open();
    EXPECT_EQ(deals->Deals().size(), 6u) << damaged;
  }
}

// The free deal can be claimed once a day without an ad. A slot opens when its arena is reached.
TEST_F(Deals, CanBeBoughtOnceEach) {
  Open();
  const int had = User().PremiumCurrency() + User().FreemiumCurrency();
  deals->ClaimFreeDeal();
  EXPECT_EQ(User().PremiumCurrency() + User().FreemiumCurrency(), had + deals->Deals()[0].payout);
  deals->ClaimFreeDeal();  // requires an ad now
  EXPECT_EQ(deals->Deals()[0].purchasedCount, 1);

  User().SetFreemiumCurrency(1000);
  const DailyPlayerDynamic card = deals->Deals()[1];
  const int copies = Card(card.id).CardCount();
  for (int press = 0; press < 3; ++press) {
    auto* window = (new SceneObject)->Add<PurchasePlayerWindow>();
    window->Initialize(&Card(card.id), card.payout, card.price, card.isGems);
    for (int i = 0; i < 2; ++i) window->Purchase();
    app.Step();
  }
  EXPECT_EQ(User().FreemiumCurrency(), 1000 - card.price);
  EXPECT_GT(Card(card.id).CardCount(), copies);
  EXPECT_EQ(deals->GetActiveDailyDeals().size(), 4u);

  EXPECT_EQ(deals->Deals()[3].playerClass, "Locked");
  User().SetArena(1);
  EXPECT_NE(deals->Deals()[3].playerClass, "Locked");
  EXPECT_TRUE(deals->Deals()[1].purchased) << "the other deals stay the same";

  EXPECT_FALSE(deals->IsFreeDealAvailable());
  Time::SetFakeUtc(GameClock::UtcNowTicks() + TimeSpan::perDay);
  EXPECT_TRUE(deals->IsFreeDealAvailable()) << "the next day's free deal is available";
}

// A window that is still open when the next day's deals arrive can't sell anything.
TEST_F(Deals, AreNotSoldOnTheNextDay) {
  Open();
  User().SetFreemiumCurrency(1000);
  const DailyPlayerDynamic card = deals->Deals()[1];
  auto* window = (new SceneObject)->Add<PurchasePlayerWindow>();
  window->Initialize(&Card(card.id), card.payout, card.price, card.isGems);
  Time::SetFakeUtc(GameClock::UtcNowTicks() + TimeSpan::perDay);
  window->Purchase();
  EXPECT_EQ(User().FreemiumCurrency(), 1000);
}

TEST_F(Deals, CanBeRefreshedAtRisingPrices) {
  Open();
  User().SetFreemiumCurrency(20000);
  int coins = 20000;
  for (const int price : {1000, 5000, 10000, 0}) {
    const std::string before = Row();
    deals->RefreshDealsCoins();
    coins -= price;
    EXPECT_EQ(User().FreemiumCurrency(), coins);
    EXPECT_EQ(Row() == before, price == 0);
  }
  deals->ResetDailyDealRefreshes();
  User().SetFreemiumCurrency(999);
  deals->RefreshDealsCoins();
  EXPECT_EQ(User().FreemiumCurrency(), 999);
}

// The next row may come during the ad.
TEST_F(Deals, AnAdOnlyRefreshesTheRowForWhichItWasWatched) {
  Device::EditProfile().connectivity = Connectivity::Wifi;
  Answers::Of("ads.show").never = true;  // the test itself reports how the ad ends
  QvGameManager::Instance()->stage = LoadingStage::EndOfStartup;
  GameAdManager::Instance()->WakeUp({});
  Open();
  for (const bool renewed : {false, true}) {
    app.Run(0.5f);  // loads an ad
    deals->ResetDailyDealRefreshes();
    const int refreshes = deals->AdRefreshAvailable();
    deals->RefreshDealsAd();
    if (renewed) Time::SetFakeUtc(GameClock::UtcNowTicks() + TimeSpan::perDay);
    app.Step();
    const std::string before = Row();
    const AdFacts ad{"unit", "network", "creative", "dsp", "", "REWARDED", 0.5};
    Ads::rewarded.Raise(AdKind::Rewarded, ad);
    Ads::closed.Raise(AdKind::Rewarded, ad);
    app.Run(0.1f);
    EXPECT_EQ(Row() == before, renewed);
    EXPECT_EQ(deals->AdRefreshAvailable(), renewed ? refreshes : refreshes - 1);
  }
}

// Rules for lapsed players: who gets them, what they change, and what ends them.
TEST_F(Deals, AreBetterForLapsedPlayersForAWhile) {
  User().ArenaTrophies()[0] = 300;
  User().SaveUserData(true);
  ChurnManager::Instance()->Preload();
  EXPECT_FALSE(StepUntil(
      app, [] { return ChurnManager::IsActive(); }, 1))
      << "the rules for lapsed players are disabled";
  Remote().FireChurn = 1;
  Restart();  // this time the rules are loaded before the save data
  app.Run(0.1f);
  EXPECT_TRUE(ChurnManager::DailyDealActive());
  EXPECT_FALSE(ChurnManager::DailyDealPayerActive());
  EXPECT_TRUE(ChurnManager::GrantUnownedCard(ChestOrigin::ChestSlot, "Rare"));
  EXPECT_FALSE(ChurnManager::GrantUnownedCard(ChestOrigin::Shop, "Rare"));
  EXPECT_FALSE(ChurnManager::GrantUnownedCard(ChestOrigin::ChestSlot, "Legendary"));
  Open();
  EXPECT_TRUE(std::ranges::any_of(deals->Deals(), [](const auto& deal) { return deal.playerClass == "Legendary"; }));

  ChurnManager::CheckChurnEndCases(ChurnEndCase::DailyDeal);
  EXPECT_TRUE(ChurnManager::IsActive()) << "the rule still waits for a legendary card";
  ChurnManager::CheckChurnEndCases(ChurnEndCase::UnlockLegendary);
  EXPECT_FALSE(ChurnManager::IsActive());
  ChurnManager::Init();
  app.Run(0.1f);
  EXPECT_FALSE(ChurnManager::IsActive()) << "the rule is in its cooldown";
  GameClock::advancingDays = 31;  // beyond the rule's `cooldownDays`
  ChurnManager::Init();           // ends the cooldown
  ChurnManager::Init();           // only now can the rule start again
  app.Run(0.1f);
  EXPECT_TRUE(ChurnManager::IsActive());
  GameClock::advancingDays = 37;  // six days later: beyond its `churnDays`
  ChurnManager::Init();
  EXPECT_FALSE(ChurnManager::IsActive());
}

}  // namespace
