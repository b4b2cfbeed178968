#include "engine/platform/SystemDialog.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/store/chests/ChestOpenController.h"
#include "game/cards/store/purchases/ShopListenerLocal.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/shop/PurchaseItemController.h"
#include "game/driving/shop/ShopListener.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/SaveFileManager.h"
#include "tests/InAnotherRun.h"
#include "tests/WriteBlocker.h"
#include "tests/game/cards/CardFixture.h"
#include "tests/game/shared/save/LocalSave.h"

namespace {

constexpr const char *firstPack = "rovanta.feast.gems.01", *secondPack = "rovanta.feast.gems.02",
                     *welcome = "rovanta.feast.welcome";

// A player of both games, who buys things for the card game inside and outside its menu.
struct CardPurchases : CardFixture {
  static constexpr int buy = 2;  // answer to the store's dialog: Cancel, Decline or Buy
  SceneObject* shop = nullptr;
  Ref<StandardUIController> menus;

  void SetUp() override {
    CardFixture::SetUp();
    (new SceneObject)->Add<SaveFileManager>();
    OpenShop();
  }
  void OpenShop() {
    Device::EditProfile().connectivity = Connectivity::Wifi;
    LoadLocalSave(app);
    shop = new SceneObject;
    shop->Add<PlayerInfo>();
    shop->Add<Purchaser>();
    shop->Add<PurchaseItemController>();
    shop->Add<ShopListener>();
    shop->Add<ShopListenerLocal>();
    app.Step();
    Purchaser::instance->Initialize();
    for (int i = 0; i < 5; ++i) app.Step();
  }
  void NextRun() {
    SaveFileManager::FinishSaving();
    Destroy(shop);
    CloseMenu();
    Restart();
    SaveFileManager::TableOfContents.clear();
    OpenShop();
  }
  void OpenMenu() {
    SceneObject* object = new SceneObject("Menu");
    menus = object->Add<StandardUIController>();
    menus->purchaseSuccessOverlay = new SceneObject("Bought", object);
    menus->purchaseSuccessOverlay->SetActive(false);
    for (int i = 0; i < 3; ++i) app.Step();
  }
  void CloseMenu() {
    if (menus) Destroy(menus->object);
    app.Step();
  }
  void Pay(const char* id) {
    Purchaser::instance->BuyProductID(id);
    app.Step();
    SystemDialog::Answer(buy);
    for (int i = 0; i < 3; ++i) app.Step();
  }
  bool OverlayShown() const { return menus && menus->purchaseSuccessOverlay->ActiveSelf(); }
  void Confirm() {
    ASSERT_TRUE(OverlayShown());
    menus->HidePurchaseSuccessOverlay();
    for (int i = 0; i < 5; ++i) app.Step();
  }
  int Copies() const {
    int copies = 0;
    for (const PlayerInfoStatic* card : cards->playerInfoStatic) copies += card->CardCount() + !card->IsLocked();
    return copies;
  }
  static int Gems() { return UserData::Instance->PremiumCurrency() - UserData::newPlayerGems; }
  static std::string History() {
    const Purchaser& store = *Purchaser::instance;
    return fmt::format("{} {} {}", store.GetPurchaseCount(firstPack), store.GetPurchaseCount(secondPack),
                       store.GetPurchaseCount(welcome));
  }
};

// The message "One moment …" covers the menu, but not forever.
TEST_F(CardPurchases, ASlowStoreDoesNotBlockTheMenu) {
  OpenMenu();
  SceneObject* message = new SceneObject("One moment", menus->object);
  menus->processingTransactionWindow = message;
  message->SetActive(false);
  int reminders = 0;
  Purchaser::instance->onAlreadyPending.Add([&](const std::string&, const std::string&) { ++reminders; });
  Answers::Of("store") = {.delay = 70};
  Purchaser::instance->BuyProductID(firstPack);
  EXPECT_TRUE(message->ActiveSelf());
  app.Run(Purchaser::maxProcessingTime + 1);
  EXPECT_FALSE(message->ActiveSelf());
  Purchaser::instance->BuyProductID(firstPack);
  EXPECT_EQ(reminders, 1);
  EXPECT_FALSE(message->ActiveSelf());
  app.Run(40);
  SystemDialog::Answer(buy);
  for (int i = 0; i < 3; ++i) app.Step();
  Confirm();
  app.Run(75);
  EXPECT_EQ(History(), "1 0 0");
  EXPECT_EQ(SystemDialog::Current(), nullptr);
}

TEST_F(CardPurchases, AreShownInTheMenuOneByOne) {
  Pay(secondPack);
  Pay(firstPack);
  NextRun();
  EXPECT_EQ(Gems(), 0);
  EXPECT_EQ(History(), "0 0 0");
  OpenMenu();
  Confirm();
  EXPECT_EQ(Gems(), 900) << "the first purchase of gems is doubled, even after a restart";
  EXPECT_EQ(History(), "0 1 0");
  CloseMenu();
  OpenMenu();
  Confirm();
  EXPECT_EQ(Gems(), 980);
  EXPECT_FALSE(OverlayShown());
  NextRun();
  OpenMenu();
  EXPECT_FALSE(OverlayShown());
  EXPECT_EQ(Gems(), 980);
  EXPECT_EQ(History(), "1 1 0");
  EXPECT_TRUE(UserData::Instance->userDataInfo.grantedOrders.empty());
  Pay(firstPack);
  Confirm();
  EXPECT_EQ(Gems(), 1060) << "it can be bought again";
}

TEST_F(CardPurchases, GrantChestsAndTheSeasonPass) {
  OpenMenu();
  constexpr int emote = 40;
  for (IAPItem& item : Purchaser::instance->iapItems)
    if (item.productID == welcome) item.emotes = {emote};
  menus->object->Add<ChestOpenController>();
  QvPrefs::SetInt("SkipChestOpening", 1);  // the contents are shown immediately
  Pay(welcome);
  const int coins = UserData::Instance->FreemiumCurrency(), copies = Copies();
  Confirm();
  EXPECT_GE(UserData::Instance->FreemiumCurrency(), coins + 600);
  EXPECT_GE(Gems(), 150);
  EXPECT_GT(Copies(), copies);
  EXPECT_EQ(UserData::Instance->UnlockedEmotes().back(), emote);
  EXPECT_FALSE(UserData::Instance->userDataInfo.isVip);
  Pay("rovanta.feast.battle.pass");
  Confirm();
  EXPECT_TRUE(UserData::Instance->userDataInfo.isVip);
}

// A purchase writes these files. Everything that it grants is saved together, and then the store's own file follows.
TEST_F(CardPurchases, AreGrantedOnceDespiteWriteErrors) {
  int gems = 80;
  for (const char* refused : {"gde.save", "PrefData", "store.json"}) {
    OpenMenu();
    Pay(firstPack);
    {
      const WriteBlocker blocker(Files::DataFolder() / refused);
      Confirm();
    }
    NextRun();
    EXPECT_TRUE(std::filesystem::exists(Files::DataFolder() / refused)) << "a purchase no longer writes " << refused;
    SystemDialog::Answer(0);  // closes "Not enough space", if it was shown
    OpenMenu();
    if (OverlayShown()) Confirm();
    gems += 80;
    for (int run = 0; run < 2; ++run) {
      EXPECT_EQ(Gems(), gems) << refused;
      EXPECT_EQ(Purchaser::instance->GetPurchaseCount(firstPack), gems / 80 - 1) << refused;
      NextRun();
      OpenMenu();
      EXPECT_FALSE(OverlayShown()) << refused;
    }
    CloseMenu();
  }
}

// Purchases run in separate processes, which are killed later and later.
struct KilledCardPurchases : CardPurchases {
  void SetUp() override {}
  struct State {
    int gems = 0, coins = 0, copies = 0;
    int packs = 0, tables = 0;  // how often `secondPack` and `welcome` have been bought
  };
  static std::string Describe(const State& state) {
    return fmt::format("{} gems, {} coins, {} copies, {} packs, {} tables", state.gems, state.coins, state.copies,
                       state.packs, state.tables);
  }
  State StateOfNextRun() {
    const std::filesystem::path answer = Files::DataFolder() / "state";
    InAnotherRun([&] {
      CardPurchases::SetUp();
      OpenMenu();
      if (OverlayShown()) Confirm();
      EXPECT_FALSE(OverlayShown());
      EXPECT_TRUE(SaveFileManager::SaveAll());
      Files::Write(answer, HasFailure() ? "-1 0 0 0 0"
                                        : fmt::format("{} {} {} {} {}", Gems(), UserData::Instance->FreemiumCurrency(),
                                                      Copies(), Purchaser::instance->GetPurchaseCount(secondPack),
                                                      Purchaser::instance->GetPurchaseCount(welcome)));
    });
    State state;
    std::istringstream(*Files::Read(answer)) >> state.gems >> state.coins >> state.copies >> state.packs >>
        state.tables;
    return state;
  }
};

TEST_F(KilledCardPurchases, GrantEverythingOrNothing) {
  const auto buys = [this](const char* product) {
    return [this, product] {
      CardPurchases::SetUp();
      OpenMenu();
      Pay(product);
      Confirm();
    };
  };
  const auto microsecondsOf = [](const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count();
  };
  const double purchaseTime = microsecondsOf([&] { InAnotherRun(buys(welcome)); });
  InAnotherRun(buys(secondPack));  // the first purchase of gems is doubled
  constexpr int kills = 50;
  State before, now;
  const double firstStateTime = microsecondsOf([&] { before = StateOfNextRun(); });
  double stateTime = firstStateTime;
  EXPECT_TRUE(before.packs == 1 && before.tables == 1) << Describe(before);
  int paid = 0;
  for (int i = 1; i <= kills; ++i)
    for (const char* product : {secondPack, welcome}) {
      const double slowdown = stateTime / firstStateTime;  // other programs may have started or ended since
      InAnotherRun(buys(product), int(purchaseTime * slowdown * (0.2 + 0.8 * i / kills)));
      stateTime = microsecondsOf([&] { now = StateOfNextRun(); });
      const int packs = now.packs - before.packs, tables = now.tables - before.tables;
      const std::string change = fmt::format("{}: {} became {}", i, Describe(before), Describe(now));
      EXPECT_TRUE(product == welcome ? !packs && (tables == 0 || tables == 1) : !tables && (packs == 0 || packs == 1))
          << change;
      if (tables)
        EXPECT_TRUE(now.gems >= before.gems + 150 && now.coins >= before.coins + 600 && now.copies > before.copies)
            << change;
      else
        EXPECT_TRUE(now.gems == before.gems + packs * 450 && now.coins == before.coins && now.copies == before.copies)
            << change;
      paid += packs + tables;
      before = now;
    }
  EXPECT_TRUE(paid > 0 && paid < 2 * kills) << paid;
}

}  // namespace
