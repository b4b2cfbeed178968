#include "engine/interface/Canvas.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/SystemDialog.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/progression/racepass/RacePassSubscriptionSelection.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/shop/PurchaseItemController.h"
#include "game/driving/shop/ShopListener.h"
#include "game/driving/shop/ShopSections.h"
#include "game/driving/shop/offers/OfferPanels.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "game/shared/startup/QvGameManager.h"
#include "tests/InAnotherRun.h"
#include "tests/WriteBlocker.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

// A new player in front of an open shop.
struct Purchases : PlayerFixture {
  // The buttons of the store's dialog, in their order.
  enum Answer { Cancel, Decline, Buy };
  SceneObject* shop = nullptr;
  std::vector<std::string> errors;  // titles, as the player sees them

  void SetUp() override {
    PlayerFixture::SetUp();
    (new SceneObject)->Add<QvGameManager>();
    Open();
  }
  void Open() {
    shop = new SceneObject;
    Purchaser* purchaser = shop->Add<Purchaser>();
    purchaser->onPurchaseFailed.Add([this](const std::string& title, const std::string&) { errors.push_back(title); });
    shop->Add<PurchaseItemController>();
    shop->Add<ShopListener>();
    app.Step();
    purchaser->Initialize();
    for (int i = 0; i < 5; ++i) app.Step();
  }
  void NextRun() {
    Destroy(shop);
    Restart();
    Open();
  }
  void Order(const std::string& id, Answer answer = Buy) {
    Purchaser::instance->BuyProductID(id);
    app.Step();
    SystemDialog::Answer(size_t(answer));
    for (int i = 0; i < 3; ++i) app.Step();
  }
  std::string Has() const {
    const auto& cars = player->userData->ownedCars.Get();
    return fmt::format("{} {}, keys {} {} {}, cars {}", player->Coin(), player->Diamond(), player->BronzeKey(),
                       player->SilverKey(), player->GoldKey(), cars.size());
  }
};

TEST_F(Purchases, GrantTheirContentsAndAreRemembered) {
  ASSERT_TRUE(Purchaser::ReadyForPurchase());
  const struct {
    const char *id, *has;
    int bought;
  } cases[] = {
      {"rovanta.coins.01.99", "10000 0, keys 0 0 0, cars 0", 1},
      {"rovanta.coins.01.99", "20000 0, keys 0 0 0, cars 0", 2},
      {"rovanta.diamonds.02.299", "20000 300, keys 0 0 0, cars 0", 1},
      {"rovanta.package.01.zone1.399", "40000 420, keys 0 0 0, cars 0", 1},
      {"rovanta.silverkeys.01.199", "40000 420, keys 0 20 0, cars 0", 1},
      {"rovanta.bronzekeys.01.99", "40000 420, keys 300 20 0, cars 0", 1},
      {"rovanta.goldkeys.01.499", "40000 420, keys 300 20 20, cars 0", 1},
      {"rovanta.eventattempt.01.99", "40000 420, keys 300 20 20, cars 0", 1},
      {"rovanta.starterpack.02.199", "66500 920, keys 650 20 20, cars 1", 1},
      {"rovanta.noads.01.299", "66500 920, keys 650 20 20, cars 1", 1},
      {"rovanta.subscription.01.pro", "66500 920, keys 650 20 20, cars 2", 0},
  };
  const int tries = player->EventAttempts();
  (new SceneObject)->Add<RacePassDataManager>();
  EXPECT_FALSE(CanvasManager::OffersNoAds()) << "nothing is offered during the tutorial";
  player->userData->playerTutorialLevel = FirstSteps::Done;
  EXPECT_TRUE(GameAdManager::AdsAllowed() && CanvasManager::OffersNoAds());
  for (const auto& c : cases) {
    Order(c.id);
    EXPECT_FALSE(GameAdManager::AdsAllowed() || CanvasManager::OffersNoAds()) << c.id << ": paying players see no ads";
    EXPECT_EQ(Has(), c.has) << c.id;
    EXPECT_EQ(Purchaser::instance->GetPurchaseCount(c.id), c.bought) << c.id;
    EXPECT_FALSE(Purchaser::IsPendingPurchase(c.id)) << c.id;
  }
  EXPECT_TRUE(errors.empty());
  EXPECT_EQ(player->EventAttempts(), tries + 3);

  // Lasting purchases are there in the next run. Nothing else is granted again, whatever is restored.
  *static_cast<RunFacts*>(QvGameManager::Instance()) = {};
  NextRun();
  EXPECT_EQ(Has(), std::rbegin(cases)->has);
  EXPECT_TRUE(ThisRun().isVipPremium && ThisRun().isPremium && !ThisRun().showAds);
  for (int i = 0; i < 3; ++i) Purchaser::instance->RestorePurchases();
  app.Run(0.1f);
  EXPECT_EQ(Has(), std::rbegin(cases)->has);
}

// The descriptions are in ui/new_shop_popup.json and ui/race_pass_sale.json.
TEST_F(Purchases, SubscriptionsGrantWhatTheShopDescribes) {
  const struct {
    const char* id;
    bool endlessGas;
    int cars;
  } cases[] = {{"rovanta.subscription.02.vip", false, 0},
               {"rovanta.subscription.01.pro", true, 1},
               {"rovanta.subscription.02.pro", true, 0},
               {"rovanta.subscription.03.pro", true, 0},
               {"rovanta.subscription.04.pro", true, 0}};
  for (const auto& c : cases) {
    *static_cast<RunFacts*>(QvGameManager::Instance()) = {};  // as for another player
    const size_t cars = player->userData->ownedCars->size();
    player->SetEnergy(3);
    Order(c.id);
    EXPECT_FALSE(GameAdManager::AdsAllowed()) << c.id;
    EXPECT_TRUE(ThisRun().isVipPremium) << c.id << " has to include the season pass";
    EXPECT_TRUE(ThisRun().isPremium) << c.id << " has to make upgrades cheaper";
    EXPECT_EQ(ThisRun().unlimitedEnergy, c.endlessGas) << c.id;
    EXPECT_EQ(player->Energy(), c.endlessGas ? PlayerInfo::maxEnergy : 3) << c.id;
    EXPECT_EQ(player->userData->ownedCars->size() - cars, size_t(c.cars)) << c.id;
  }
}

TEST_F(Purchases, PlansCanBeBoughtOnceTheirPriceIsKnown) {
  Device::EditProfile().connectivity = Connectivity::None;
  NextRun();
  auto& window = *Canvas::Show(Template::Load("ui/race_pass_sale"))->GetInChildren<RacePassSubscriptionSelection>();
  app.Step();
  // The plans, in the order of the window.
  enum { WithTrial, Weekly, Monthly, Yearly };
  const auto price = [&](int plan) { return window.plans[plan].price->Words(); };
  for (const int plan : {Weekly, Monthly, Yearly}) EXPECT_EQ(price(plan), "N/A");
  EXPECT_FALSE(window.subscribeButton->interactable);

  Device::EditProfile().connectivity = Connectivity::Wifi;
  app.Run(1);
  EXPECT_EQ(price(Yearly), "$59.99/year");
  EXPECT_TRUE(window.subscribeButton->interactable);

  // Once the free trial is unlocked, its plan is selected instead of the chosen one.
  window.plans[Weekly].toggle->Switch(true);
  window.object->SetActive(false);
  player->carUpgradeTotal = window.freeTrialUnlockThreshold;
  window.object->SetActive(true);
  EXPECT_TRUE(window.plans[WithTrial].toggle->On());
  EXPECT_NE(window.subscribeButtonBillingText->Words().find("Free Trial"), std::string::npos);
}

TEST_F(Purchases, FailedPurchasesExplainWhyAndChangeNothing) {
  Order("rovanta.noads.01.299");
  const struct {
    const char* id;
    Answer answer;
    std::vector<std::string> says;
  } cases[] = {{"rovanta.coins.01.99", Cancel, {"Purchase Cancelled!"}},
               {"rovanta.coins.01.99", Decline, {"Purchase Failed!"}},
               {"rovanta.unknown", Buy, {}},
               {"rovanta.noads.01.299", Buy, {}}};  // already owned, so it is restored instead
  for (const auto& c : cases) {
    Order(c.id, c.answer);
    EXPECT_EQ(std::exchange(errors, {}), c.says) << c.id;
    EXPECT_FALSE(Purchaser::IsPendingPurchase(c.id)) << c.id;
  }
  Purchaser::state = PurchaserState::FAIL;
  Purchaser::instance->BuyProductID("rovanta.coins.01.99");
  EXPECT_EQ(errors.size(), 1u);
  EXPECT_EQ(Has(), "0 0, keys 0 0 0, cars 0");
}

// The store may be slow, while the player presses again or orders something that they already have.
TEST_F(Purchases, RepeatedPressesBuyOnlyOnce) {
  const struct {
    const char* id;
    int presses, boughtAgain;
  } cases[] = {{"rovanta.coins.01.99", 3, 1}, {"rovanta.starterpack.02.199", 2, 0}};
  Answers::Of("store") = {.delay = 0.5f};
  for (const auto& c : cases)
    for (const int expected : {1, 1 + c.boughtAgain}) {
      for (int i = 0; i < c.presses; ++i) Purchaser::instance->BuyProductID(c.id);
      app.Run(1);
      while (SystemDialog::Current()) {
        SystemDialog::Answer(Buy);
        app.Run(1);
      }
      EXPECT_EQ(Purchaser::instance->GetPurchaseCount(c.id), expected) << c.id;
    }
  EXPECT_EQ(errors.size(), 2u) << "each press reports that the pack is already owned";
}

// The player doesn't have to restart the game: earlier purchases are granted, and the shop works.
TEST_F(Purchases, WorkWhenTheConnectionComesBack) {
  Purchaser::instance->BuyProductID("rovanta.coins.01.99");
  app.Step();
  SystemDialog::Answer(Buy);  // the store has recorded the purchase, but the game hasn't heard of it yet
  Device::EditProfile().connectivity = Connectivity::None;
  NextRun();
  EXPECT_FALSE(Purchaser::IsInitialized());
  EXPECT_EQ(player->Coin(), 0);
  Device::EditProfile().connectivity = Connectivity::Wifi;
  app.Run(1);
  EXPECT_EQ(player->Coin(), 10000);
  Order("rovanta.coins.01.99");
  EXPECT_EQ(player->Coin(), 20000);

  Purchaser::instance->BuyProductID("rovanta.coins.01.99");
  app.Step();
  for (IAPItem& item : Purchaser::instance->iapItems) item.endDateTicks = 1;
  SystemDialog::Answer(Buy);
  for (int i = 0; i < 3; ++i) app.Step();
  EXPECT_EQ(player->Coin(), 30000) << "a paid purchase counts even if the offer has ended meanwhile";
}

// Every plan includes the season pass, and the Vexel Pass is sold with and without tiers.
TEST_F(Purchases, TheSamePassCannotBeBoughtTwice) {
  int stillAsked = 0;
  Purchaser::instance->onAlreadyPending.Add([&](const std::string&, const std::string&) { ++stillAsked; });
  Answers::Of("store") = {.delay = 70};
  for (const char* id : {"rovanta.subscription.03.pro", "rovanta.racepass.01.499", "rovanta.subscription.02.vip",
                         "rovanta.feast.battle.pass.plus", "rovanta.feast.battle.pass", "rovanta.coins.01.99"})
    Purchaser::instance->BuyProductID(id);
  EXPECT_EQ(stillAsked, 3);
}

// A player who has paid for a month has the plan offline, too, but as soon as the store answers, its answer counts.
TEST_F(Purchases, PlansRemainValidOffline) {
  const auto unlimited = [this](int day, Connectivity connection) {
    GameClock::advancingDays = day;
    Device::EditProfile().connectivity = connection;
    *static_cast<RunFacts*>(QvGameManager::Instance()) = {};
    NextRun();
    app.Run(4);
    return ThisRun().unlimitedEnergy;
  };
  using enum Connectivity;
  Order("rovanta.subscription.03.pro");
  EXPECT_TRUE(unlimited(30, None));
  EXPECT_FALSE(unlimited(32, None));
  EXPECT_TRUE(unlimited(-9000, None)) << "a clock that was reset must not end the plan";
  EXPECT_TRUE(unlimited(100, Wifi));
  EXPECT_TRUE(unlimited(130, None));

  // The player had a yearly plan as well, but the store only reports the monthly one.
  GameClock::advancingDays = 130;
  QvPrefs::SetString("subscriptionsConfirmed",
                     fmt::format(R"({{"rovanta.subscription.04.pro":{}}})", GameClock::UtcNowTicks()));
  EXPECT_TRUE(unlimited(200, None));
  EXPECT_TRUE(unlimited(200, Wifi));
  EXPECT_FALSE(unlimited(240, None));
}

// Feast Lane has no race seasons.
TEST_F(Purchases, TheSeasonPassIsGrantedBackInTheGarage) {
  Order("rovanta.racepass.01.499");
  RacePassDataManager* seasons = (new SceneObject)->Add<RacePassDataManager>();
  player->userData->racePassSeason = seasons->GetCurrentRacePassSeasonNum();
  for (int i = 0; i < 3; ++i) app.Step();
  EXPECT_TRUE(seasons->HasBoughtPass());

  Destroy(seasons->object);
  BecomeNew();  // another device has overwritten the save
  SaveFileManager::SaveNow();
  NextRun();
  seasons = (new SceneObject)->Add<RacePassDataManager>();
  player->userData->racePassSeason = seasons->GetCurrentRacePassSeasonNum();
  for (int i = 0; i < 3; ++i) app.Step();
  EXPECT_TRUE(seasons->HasBoughtPass());
}

// The store delivers the order again, because it couldn't be told that the pass was granted.
TEST_F(Purchases, ASeasonPassLastsOneSeason) {
  Purchaser::instance->BuyProductID("rovanta.racepass.01.499");
  app.Step();
  SystemDialog::Answer(Buy);
  for (const int day : {0, 14}) {
    GameClock::advancingDays = day;
    NextRun();
    RacePassDataManager* seasons = (new SceneObject)->Add<RacePassDataManager>();
    player->userData->racePassSeason = seasons->GetCurrentRacePassSeasonNum();
    const WriteBlocker blocker(Files::DataFolder() / "store.json");
    for (int i = 0; i < 3; ++i) app.Step();
    EXPECT_EQ(seasons->HasBoughtPass(), day == 0);
    Destroy(seasons->object);
  }
}

TEST_F(Purchases, TheShopStaysWhereThePlayerHasScrolled) {
  auto& shop = *Canvas::Show(Template::Load("ui/new_shop_popup"))->Get<ShopSections>();
  shop.Show(CurrencyShopPopup::CoinSection);
  app.Run(1);
  EXPECT_GT(shop.page->ScrollFraction().x, 0);
  shop.page->SetScrollFraction(vec2(0));
  app.Step();
  shop.sections[CurrencyShopPopup::NoAdsSection]->object->SetActive(false);
  app.Run(1);
  EXPECT_EQ(shop.page->ScrollFraction().x, 0) << "the page got shorter";
}

// When purchases of the previous run are granted, the screens that record a starter pack don't exist yet.
TEST_F(Purchases, ABoughtStarterPackIsNotOfferedAgain) {
  Order("rovanta.starterpack.02.199");
  StarterPackScreenManager* offers = (new SceneObject)->Add<StarterPackScreenManager>();
  QvPrefs::SetBool("_wasStarterPack1Purchased", false);
  offers->TryShowStarterPack1();
  EXPECT_FALSE(QvPrefs::GetBool("_wasStarterPack1Shown"));
  offers->TryShowStarterPack2();
  EXPECT_TRUE(QvPrefs::GetBool("_wasStarterPack2Shown"));

  // The old shop can't show the second pack.
  player->userData->playerTutorialLevel = FirstSteps::Done;
  EXPECT_EQ(StarterPackScreenManager::GetCurrentStarterPack(), 2);
  auto& oldShop = *Canvas::Show(Template::Load("ui/shop_popup"))->Get<CurrencyShopPopup>();
  oldShop.ChangeShopTab(CurrencyShopPopup::ShopPanel::Offer);
  EXPECT_TRUE(oldShop.object->GetInChildren<OfferPanel>()->repeatingOfferPanel->Active());
}

// A purchase writes these files: first the player's save data and history together, then the store's.
TEST_F(Purchases, AreGrantedOnceDespiteWriteErrors) {
  int coins = 0;
  for (const char* refused : {"CarSave", "PrefData", "store.json"}) {
    Purchaser::instance->BuyProductID("rovanta.coins.01.99");
    app.Step();
    SystemDialog::Answer(Buy);  // the store has recorded the purchase
    {
      const WriteBlocker blocker(Files::DataFolder() / refused);
      for (int i = 0; i < 3; ++i) app.Step();
    }
    NextRun();
    SystemDialog::Answer(0);  // closes "Not enough space", if it is shown
    coins += 10000;
    for (const char* time : {"", ", once more"}) {
      EXPECT_EQ(player->Coin(), coins) << refused << time;
      EXPECT_EQ(Purchaser::instance->GetPurchaseCount("rovanta.coins.01.99"), coins / 10000) << refused << time;
      NextRun();
    }
    EXPECT_TRUE(Files::Read(Files::DataFolder() / refused)) << "a purchase no longer writes " << refused;
  }
  EXPECT_EQ(player->userData->grantedOrders.Get().size(), 3u);
}

// Each run is a process of its own, which is killed a little later than the one before.
struct KilledPurchases : Purchases {
  void SetUp() override {}
  int CoinsOfNextRun() {
    const std::filesystem::path answer = Files::DataFolder() / "coins";
    InAnotherRun([&] {
      Purchases::SetUp();
      EXPECT_EQ(player->Coin(), 10000 * Purchaser::instance->GetPurchaseCount("rovanta.coins.01.99"));
      // −1 reports a failure in this process, which would go unnoticed otherwise
      Files::Write(answer, std::to_string(HasFailure() ? -1 : player->Coin()));
    });
    return std::stoi(*Files::Read(answer));
  }
};

TEST_F(KilledPurchases, GrantEveryConfirmedPurchase) {
  const auto buys = [this] {
    Purchases::SetUp();
    Order("rovanta.coins.01.99");
  };
  const auto start = std::chrono::steady_clock::now();
  InAnotherRun(buys);
  const std::chrono::duration<double, std::micro> whole = std::chrono::steady_clock::now() - start;
  constexpr int moments = 50;
  int coins = CoinsOfNextRun(), paid = 0;
  EXPECT_EQ(coins, 10000);
  for (int i = 1; i <= moments; ++i) {
    InAnotherRun(buys, int(whole.count() * i / moments));
    const std::string ledger = Files::Read(Files::DataFolder() / "store.json").value_or("");
    const bool open = ledger.find("rovanta.coins") != std::string::npos;
    const int now = CoinsOfNextRun();
    EXPECT_TRUE(now == coins + 10000 || (now == coins && !open)) << coins << " " << now << " " << ledger;
    paid += now > coins;
    coins = now;
  }
  EXPECT_TRUE(paid > 0 && paid < moments) << paid << " of " << moments;
}

}  // namespace
