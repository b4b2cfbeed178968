#include "engine/interface/Rect.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/PopupManager.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/store/chests/SupportChestController.h"
#include "game/cards/store/sales/DailySale.h"
#include "game/cards/store/sales/SaleContents.h"
#include "game/cards/store/shop/PurchaseSaleButton.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/SaveFileManager.h"
#include "game/shared/save/files/FileSerializer.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "tests/game/cards/CardFixture.h"
#include "tests/game/shared/save/LocalSave.h"

namespace {

struct Sales : CardFixture {
  Ref<DailySale> sales;
  Ref<SceneObject> row;

  void SetUp() override {
    CardFixture::SetUp();
    Device::EditProfile().connectivity = Connectivity::Wifi;
    (new SceneObject)->Add<SaveFileManager>();
    LoadLocalSave(app);
    (new SceneObject)->Add<Purchaser>()->Initialize();
    ASSERT_TRUE(StepUntil(app, [] { return Purchaser::IsInitialized(); }));
  }
  void Visit() {
    if (sales) Destroy(sales->object);
    if (row) Destroy(row.Get());
    app.Step();
    row = new SceneObject("Row");
    SceneObject* object = new SceneObject("Sales");
    object->SetActive(false);
    DailySale* newSales = object->Add<DailySale>();
    newSales->dailySaleContainer = row;
    SceneObject* tile = new SceneObject("Tile");
    tile->SetActive(false);
    newSales->salePrefab = tile->Add<PurchaseSaleButton>();
    object->SetActive(true);
    sales = newSales;
    app.Step();
  }
  static void SetTrophies(int trophies) { UserData::Instance->ArenaTrophies()[0] = trophies; }
  static std::string Name(const Sale& sale) { return sale ? sale->item.productName : "none"; }
  std::string Tiles() const {
    std::vector<std::string> names;
    for (const SceneObject* tile : row->Children())
      if (tile->Alive()) names.push_back(Name(tile->Get<PurchaseSaleButton>()->GetCurrentSale()));
    return fmt::format("{}", fmt::join(names, ", "));
  }
  // Does the same as the popup that greets the player.
  void Accept(const Sale& sale) {
    UserData::Instance->AddOfferedIapItem(sale->item, true);
    sales->AddSale(sale);
  }
  static void Buy(const char* id) {
    const IAPItem& item = Purchaser::instance->iapItems[Purchaser::GetItemIndex(id)];
    Purchaser::instance->AddPurchasedItem(item);
    UserData::Instance->AddPurchasedItem(item);
    Purchaser::instance->onGranted(item, 0, "", "", {.id = id});
  }
};

TEST_F(Sales, AreOfferedOnceAndStayInTheShopForADay) {
  Visit();
  EXPECT_EQ(Name(sales->OfferSale()), "none") << "too few trophies";
  SetTrophies(90);
  Visit();
  const Sale welcome = sales->OfferSale();
  ASSERT_EQ(Name(welcome), "Welcome Table");
  const Sale anHour = std::make_shared<CurrentSale>(*welcome);
  anHour->endTimeTicks = GameClock::UtcNowTicks() + TimeSpan::perHour;
  Accept(anHour);
  Accept(welcome);  // the later end counts
  EXPECT_EQ(Name(sales->OfferSale()), "none");

  Restart();
  for (int visit = 0; visit < 2; ++visit) {
    Visit();
    EXPECT_EQ(Name(sales->OfferSale()), "none");
    EXPECT_EQ(sales->GetActiveSales().size(), 1u);
    EXPECT_EQ(sales->GetMostRecentSale()->GetRemainingTimeString(), "23h 59m");
    EXPECT_NE(Tiles().find("Welcome Table"), std::string::npos);
  }
  GameClock::advancingDays = 1;
  Visit();
  EXPECT_TRUE(sales->GetActiveSales().empty());
  EXPECT_EQ(Name(sales->OfferSale()), "none");
  EXPECT_EQ(Tiles(), "");
  UserData::Instance->SetArena(1);
  Visit();
  EXPECT_EQ(Tiles(), "Welcome Table") << "it comes back for an hour, as the sale of the day";
}

TEST_F(Sales, UseTheCurrentProductData) {
  SetTrophies(90);
  Visit();
  Accept(sales->OfferSale());
  std::vector<IAPItem>& products = Purchaser::instance->iapItems;
  const auto welcome = products.begin() + Purchaser::GetItemIndex("rovanta.feast.welcome");
  welcome->premiumCurrency = 50;
  Visit();
  ASSERT_EQ(sales->GetActiveSales().size(), 1u);
  EXPECT_EQ(sales->GetActiveSales()[0]->item.premiumCurrency, 50)
      << "the current contents count, not those of the first offer";
  products.erase(welcome);
  Visit();
  EXPECT_TRUE(sales->GetActiveSales().empty());
}

TEST_F(Sales, ShowNoProductTwice) {
  SetTrophies(90);
  UserData::Instance->SetArena(1);
  Visit();
  ASSERT_EQ(Name(sales->GetCurrentSale()), "Welcome Table");
  Accept(sales->OfferSale());
  app.Step();
  EXPECT_EQ(Tiles(), "Welcome Table");
  EXPECT_EQ(Name(sales->GetCurrentSale()), "none");
  sales->ForceSaleUpdate();
  EXPECT_EQ(Tiles(), "Welcome Table") << "a sale that was offered to the player stays";
}

TEST_F(Sales, AreNotOfferedIfAlreadyBought) {
  SetTrophies(900);
  UserData::Instance->SetArena(5);
  Visit();
  Buy("rovanta.feast.welcome");
  for (const char* offered : {"none", "Epic Evening"}) {  // which has a waiting time
    EXPECT_EQ(Name(sales->OfferSale()), offered);
    Visit();
    GameClock::advancingDays = 3;
    Visit();
  }
}

TEST_F(Sales, GroupedSalesAppearOneAfterTheOther) {
  SetTrophies(900);
  UserData::Instance->SetArena(5);
  QvPrefs::SetString(DailySale::lastOfferKey, "0");
  Visit();
  EXPECT_EQ(Name(sales->OfferSale()), "Welcome Table");
  constexpr int64_t hours = 80;  // longer than any offer has to wait for its turn
  const std::string longAgo = std::to_string(GameClock::UtcNowTicks() - hours * TimeSpan::perHour);
  QvPrefs::SetString(DailySale::lastOfferKey, longAgo);
  EXPECT_EQ(Name(sales->OfferSale()), "Epic Evening");
  QvPrefs::SetString(DailySale::lastOfferKey, longAgo);
  const Sale first = sales->OfferSale();
  ASSERT_EQ(Name(first), "Starter");
  EXPECT_EQ(sales->FindGroupedSales(first).size(), 3u);
  Accept(first);
  const char* parts[] = {"rovanta.feast.course.1", "rovanta.feast.course.2"};
  for (const char* id : parts) {
    Buy(id);
    app.Step();
  }
  EXPECT_NE(Tiles().find("Dessert"), std::string::npos) << Tiles();
  EXPECT_EQ(Name(sales->GetMostRecentSale()), "Dessert");
}

TEST_F(Sales, ADefeatBringsOneOffer) {
  SetTrophies(900);
  UserData::Instance->SetArena(5);
  UserData::Instance->userDataInfo.firebaseUniqueId = "Ava";  // otherwise the menu asks for a name
  const auto forgetLastOffer = [] { QvPrefs::SetString(DailySale::lastOfferKey, "0"); };
  forgetLastOffer();
  Visit();
  while (Name(sales->OfferSale()) == "Welcome Table") forgetLastOffer();
  forgetLastOffer();  // next come the Three Courses, which are offered together
  SceneObject* menu = CopyObject(Template::Load("ui/overlay"));
  menu->Add<StandardUIController>()->canvasMenu = menu;
  menu->Add<PopupManager>();
  SupportChestHelper* match = menu->Add<SupportChestHelper>();
  SupportChestController* offers = menu->Add<SupportChestController>();
  std::string shown;
  const int hook = AddLogHook([&](LogLevel, const std::string& text, const std::string&) {
    if (text.starts_with("PopupManager: ")) shown += text.substr(14) + ", ";
  });
  const auto lose = [&] {
    shown.clear();
    sales->ForceSaleUpdate();
    match->SetLastMatchData(MatchResult::Win, MatchType::New, false);
    offers->ShowWindow();
    match->SetLastMatchData(MatchResult::Lose, MatchType::New, false);
    offers->OnReturnToMenu();
    app.Run(0.5f);
    for (QvWindow* window : FindAll<QvWindow>()) window->CloseWindow();
    app.Run(0.5f);
    return shown;
  };
  EXPECT_EQ(lose(), "GroupSale popup, ");
  EXPECT_EQ(lose(), "SaleChest popup, ") << "the shop's own sale";
  GameAdManager::Instance()->StartAdSdk();  // the support chest costs an ad
  EXPECT_TRUE(StepUntil(app, [] { return GameAdManager::Instance()->IsRewardedLoaded(); }));
  Remote().SalePurchaseGraceHours = 1;
  menu->Get<StandardUIController>()->SetPopupSaleGracePeriod(1);
  EXPECT_EQ(lose(), "SupportChest popup, ") << "no sale, because the player has just paid for something";
  RemoveLogHook(hook);
}

TEST_F(Sales, ADamagedFileLosesOnlyAcceptedSales) {
  SetTrophies(90);
  UserData::Instance->SetArena(1);
  Visit();
  Accept(sales->OfferSale());
  app.Step();
  Destroy(sales->object);
  app.Step();
  FileSave::SaveAll();
  const auto file = StandardModules::Utils::QvFiles::FileSerializer::GetFilePath(Constants::FileType::Sales);
  const std::string text = *Files::Read(file);
  Files::Write(file, text.substr(0, text.size() / 2));
  Visit();
  EXPECT_TRUE(sales->GetActiveSales().empty());
  EXPECT_NE(Tiles(), "");
}

TEST_F(Sales, ListTheirContents) {
  ChestInfo chest;
  chest.goldMin = 100;
  chest.guaranteedCardsRare = 5;
  IAPItem item;
  item.freemiumCurrency = 500;
  item.premiumCurrency = 50;
  const auto list = [&] {
    std::string text;
    for (const SaleContentItem& entry : ContentsOfSale(item, &chest))
      text += fmt::format("{} {}, ", NameOf(entry.rewardType), entry.amount);
    return text;
  };
  EXPECT_EQ(list(), "Gold 500, Gem 50, ");
  item.chestId = "GoldChest";
  item.emotes = {7};
  EXPECT_EQ(list(), "Gold 500, Chest -1, Gem 50, Emote -1, ");
  item.showChestAsItems = true;
  EXPECT_EQ(list(), "Gold 600, Gem 50, RareCard 5, ");

  auto* tile = CopyObject(Template::Load("ui/cards/sale_content"), nullptr)->Get<LargeSaleContentItemPrefab>();
  for (const auto& [kind, isCard] : {std::pair(RewardType::LegendaryCard, true), {RewardType::Gold, false}}) {
    tile->SetContent({.rewardType = kind, .amount = 1});
    EXPECT_EQ(tile->cardMark->ActiveSelf(), isCard) << NameOf(kind);
  }
}

}  // namespace
