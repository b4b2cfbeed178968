// The shop, its carousel and the garage always show the same car.
#include "engine/base/Format.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/panels/UpgradeButton.h"
#include "game/driving/garage/scene/DisplayCarsControls.h"
#include "game/driving/garage/scene/GarageCarPreviews.h"
#include "game/driving/garage/scene/GarageParticleController.h"
#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/shop/CarSelection.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/garage/shop/UpdateSelectedCar.h"
#include "game/driving/garage/skins/SkinSelectLayout.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/shop/CarPurchaseButton.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "game/shared/ui/PopupMessage.h"
#include "tests/game/driving/missions/Catalogue.h"
#include "tests/game/driving/player/PlayerFixture.h"

using Tandrel::EventManager;
using Tandrel::EventType;
using enum GarageCarViewState::GarageViewType;

namespace {

struct CarShop : PlayerFixture {
  CarShopController* shop = nullptr;
  UpdateSelectedCar* carousel = nullptr;
  GarageCarViewState* view = nullptr;
  GarageCarPreviews* cars = nullptr;
  int changes = 0;  // how often the shop reported another car

  void SetUp() override {
    PlayerFixture::SetUp();
    player->object->Add<AssetManager>();
    player->userData->playerTutorialLevel = FirstSteps::Done;
  }
  void Enter(std::vector<int> owned) {
    for (const int id : owned) player->UnlockCar(id, ResourceType::Coin, false);
    player->SetCurrentCarId(owned.front());
    Scene::LoadNow("garageV2_lightBake", true);
    app.Step();
    view = GarageCarViewState::Instance();
    cars = GarageCarPreviews::Instance();
    Tell(EventType::GarageLoaded);
    shop = Canvas::Show(Template::Load("ui/car_shop"))->GetInChildren<CarShopController>();
    carousel = shop->updateSelectedCar();
    shop->OnSelectedCarChanged.Add([this] { ++changes; });
    app.Run(0.5f);
  }
  void Tell(EventType type) {
    EventManager::Instance()->PropagateEvent(type);
    app.Step();
  }
  const CarPreviewItem* Card() const {
    const SceneObject* page = carousel->HSS->PageObject(carousel->HSS->CurrentPage());
    return page ? page->Get<CarPreviewItem>() : nullptr;
  }
  std::vector<int> Listed() const {
    std::vector<int> ids;
    for (int i = 0; i < carousel->HSS->PageCount(); ++i)
      ids.push_back(carousel->HSS->PageObject(i)->Get<CarPreviewItem>()->carId);
    return ids;
  }
  std::set<int> ListedTiers() const {
    std::set<int> tiers;
    for (const int id : Listed()) tiers.insert(CarDataManager::Instance()->GetCarData(id)->Tier);
    return tiers;
  }
};

}  // namespace

TEST_F(CarShop, ListsTheCarsOfTheSelectedTab) {
  Enter({0, 1});
  const size_t all = Listed().size();
  EXPECT_GT(all, 20u);
  shop->SwitchToTierByZone(3);
  EXPECT_EQ(ListedTiers(), std::set{3});
  for (const int zone : {0, 6, -1}) {
    shop->SwitchToTierByZone(zone);
    EXPECT_EQ(ListedTiers(), std::set{0}) << zone;
  }
  shop->OnAllCarsTabClick();
  EXPECT_EQ(Listed().size(), all);
  EXPECT_TRUE(shop->showAllTab->chosen);
  shop->OnMyTabClick();
  EXPECT_EQ(Listed(), (std::vector{0, 1}));
  EXPECT_TRUE(shop->myCarsTab->chosen && !shop->showAllTab->chosen);

  // Other views have their own lists. Afterwards the shop has to list the same cars as before.
  for (const auto tab :
       {&CarShopController::OnAllCarsTabClick, &CarShopController::OnZoneTabClick, &CarShopController::OnMyTabClick}) {
    (shop->*tab)();
    app.Run(0.5f);
    const std::vector<int> listed = Listed();
    for (const EventType view :
         {EventType::UpgradeScreenOpened, EventType::CustomizeScreenOpened, EventType::DisplayCarsScreenOpened}) {
      Tell(view);
      app.Run(0.3f);
      Tell(EventType::MainGarageScreenOpened);
      app.Run(0.3f);
      EXPECT_EQ(Listed(), listed) << int(view);
    }
  }

  // After a drive the shop lists all cars, and still does so after a visit to the upgrades.
  for (const EventType event :
       {EventType::GarageLoaded, EventType::UpgradeScreenOpened, EventType::MainGarageScreenOpened}) {
    Tell(event);
    app.Run(0.3f);
  }
  EXPECT_EQ(Listed().size(), all);
  EXPECT_TRUE(shop->showAllTab->chosen);
  view->ChangeCurrentViewType(DisplayCar, 0);
  EXPECT_EQ(Listed(), std::vector{1});  // the current car can't be put on display
}

TEST_F(CarShop, BrowsingReplacesTheCarOnDisplay) {
  Enter({0, 1, 3});
  player->userData->currentDisplayCarIds.Change([](std::vector<int>& ids) { ids = {1, -1, -1}; });
  view->ChangeCurrentViewType(DisplayCar, 0);
  app.Run(0.5f);
  carousel->HSS->NextPage();
  app.Run(1);
  EXPECT_EQ(Card()->carId, 3);
  EXPECT_EQ(player->CurrentDisplayCarIds().front(), 3);
  EXPECT_EQ(cars->GetSpawnedDisplayCar(0)->name, "Marrowby");
  EXPECT_EQ(player->CurrentCarId(), 0);

  player->userData->currentDisplayCarIds.Change([](std::vector<int>& ids) { ids = {3, 1, -1}; });
  Tell(EventType::DisplayCarsChanged);
  DisplayCarsControls::Instance()->OnLastButtonClick();
  app.Run(0.5f);
  EXPECT_EQ(Card()->carId, 1) << "the car in the second display slot";
  carousel->HSS->NextPage();
  app.Run(1);
  EXPECT_EQ(player->CurrentDisplayCarIds(), (std::vector{1, 3, -1})) << "the two cars swap slots";
}

TEST_F(CarShop, ATouchpadTurnsOneCardPerNotch) {
  Enter({0, 1, 3});
  const int before = carousel->HSS->CurrentPage();
  for (int i = 0; i < 8; ++i) {
    carousel->HSS->View().OnWheel(-0.125f);
    app.Step();
  }
  app.Run(1);
  EXPECT_EQ(carousel->HSS->CurrentPage(), before + 1);
}

// However the player gets there: a quest may lead to a car that is not in the list.
TEST_F(CarShop, SelectingADisplayedCarSwapsItWithTheCurrentOne) {
  Enter({0, 1, 3});
  player->userData->currentDisplayCarIds = std::vector{1, 3, -1};
  Tell(EventType::DisplayCarsChanged);
  shop->SelectCar(1);
  EXPECT_EQ(player->CurrentDisplayCarIds(), (std::vector{0, 3, -1}));
  shop->SwitchToTierByZone(3);
  ASSERT_EQ(ListedTiers(), std::set{3});
  shop->SelectCar(3);
  app.Step();
  EXPECT_EQ(player->CurrentCarId(), 3);
  EXPECT_EQ(cars->GetCurrentFocusedCarId(), 3);
  EXPECT_EQ(player->CurrentDisplayCarIds(), (std::vector{0, 1, -1}));
  EXPECT_EQ(cars->GetSpawnedDisplayCar(1)->name, "Skitter");
  player->SetCurrentCarId(-1);
  player->ChooseCar(0);
  EXPECT_EQ(player->CurrentDisplayCarIds(), (std::vector{-1, 1, -1})) << "there was no current car";
}

TEST_F(CarShop, TheZoneTabSellsTheCarItShows) {
  FillCatalogue();
  Enter({0});
  for (const int zone : {1, 4, 5}) {
    SCOPED_TRACE(zone);
    player->userData->currentZoneId = zone;
    shop->OnAllCarsTabClick();
    app.Run(0.5f);
    shop->OnZoneTabClick();
    app.Run(1);
    const CarDataInfo& car = *CarDataManager::Instance()->GetCarData(shop->selectedCar->carId);
    EXPECT_EQ(car.Tier, zone);
    EXPECT_EQ(Card()->carId, car.Id);
    const std::string price = shop->carInfoPanel->buyDiamondButton->aside;
    EXPECT_NE(price.find(Format("{0:N0}", car.Diamond)), std::string::npos) << price;
    EXPECT_TRUE(shop->currentTierTab->chosen && !shop->showAllTab->chosen);
  }

  constexpr int ofLastZone = 50;
  player->UnlockCar(ofLastZone, ResourceType::Coin, false);
  app.Run(0.5f);
  shop->SelectCar(0);
  app.Run(0.5f);
  shop->OnZoneTabClick();
  app.Run(1);
  EXPECT_EQ(shop->selectedCar->carId, ofLastZone) << "an owned car of this zone is selected";
}

TEST_F(CarShop, TheSalePopupShowsTheCarOnSale) {
  FillCatalogue();
  CanvasManager& canvas = *CopyObject(Template::Load("ui/canvas"))->Get<CanvasManager>();
  Enter({0});
  const GenericPopupImagePanel& panel = *canvas.popupMessage->genericPopupImagePanel;
  for (int zone = 0; zone < MissionDataManager::MaxZoneCount; ++zone) {
    shop->SwitchToTierByZone(zone);
    const CarDataInfo& sold = *CarDataManager::Instance()->GetCarData(shop->GetDiamondCarIdByZone(zone));
    player->userData->currentZoneId = zone;
    canvas.ShowCarOnSalePopup();
    const std::string seen = panel.images.at(size_t(panel.imagetype))->Child("Car")->Get<Image>()->picture->path;
    EXPECT_TRUE(seen.ends_with("/" + sold.PrefabName + "_thumb")) << "zone " << zone << " shows " << seen;
  }

  shop->OnAllCarsTabClick();
  shop->offerOnCarId = 11;
  canvas.NotifyTopbarForOffer(true);
  player->SetCoin(1'000'000);
  shop->SelectCar(3);
  shop->carInfoPanel->BuyCar(ResourceType::Coin);
  ASSERT_TRUE(player->OwnsCar(3));
  EXPECT_TRUE(canvas.AskBeforeSaleEnds()) << "the sale goes on after buying another car";
}

TEST_F(CarShop, SkinsApplyToTheShownCarForTheChosenCurrency) {
  Enter({0, 1});
  player->SetCoin(1'000'000);
  player->SetDiamond(10'000);
  const Skins::SkinDb& paints = *Skins::SkinDb::Instance();
  const auto worn = [&](int carId) { return paints.GetSelectedSkinByCarID(carId)->guid; };
  const struct {
    int carId;
    ResourceType money;
    const char *paint, *ofOther;
  } cases[] = {{0, ResourceType::Coin, "pipkin-earned", "skitter-tangerine"},
               {1, ResourceType::Diamond, "skitter-bee", "pipkin-earned"}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.paint);
    if (c.carId == 1) shop->carInfoPanel->ShowDisplayCarsView();
    app.Run(0.5f);
    shop->carInfoPanel->CustomizeCar();
    app.Run(0.5f);
    ASSERT_EQ(cars->GetCurrentFocusedCarId(), c.carId);
    const auto& swatches = shop->skinSelectLayoutObject->currentPreviews;
    EXPECT_FALSE(swatches.at(0)->qualityIndicator->Active()) << "only better paints are marked";
    EXPECT_TRUE(swatches.at(1)->qualityIndicator->Active());
    swatches.at(1)->onButtonClicked();
    const int coins = player->Coin(), diamonds = player->Diamond();
    for (int press = 0; press < 2; ++press) shop->carInfoPanel->BuyCar(c.money);
    const CarDataInfo& car = *CarDataManager::Instance()->GetCarData(c.carId);
    const bool paysCoins = c.money == ResourceType::Coin;
    EXPECT_EQ(coins - player->Coin(), paysCoins ? car.CoinSkinCostRare : 0);
    EXPECT_EQ(diamonds - player->Diamond(), paysCoins ? 0 : car.GemSkinCostRare);
    EXPECT_EQ(worn(c.carId), c.paint);
    EXPECT_EQ(worn(1 - c.carId), c.ofOther);
    shop->carInfoPanel->BackToGarage();
    app.Run(0.5f);
  }
}

TEST_F(CarShop, AnOfferCanBeReadBeforeItsPriceIsKnown) {
  auto& popup = *Canvas::Show(Template::Load("ui/missing"))->Get<ResourcePopUp>();
  popup.currentResourceType = ResourcePopUp::ResourceType::Keys;
  popup.SetResourceText(60, ResourcePopUp::KeyType::Silver);
  app.Step();
  EXPECT_FALSE(popup.purchaseButton->uiButton->interactable);
  EXPECT_EQ(Colour(popup.purchaseButton->priceTMPText->colour), ButtonLook::Named("off").text);
  const Colour silver = Theme::ColourNamed("silver");
  EXPECT_EQ(Colour(popup.keyImage->colour), silver);
  EXPECT_NE(popup.resourceText->Words().find(Theme::CodeOf(silver)), std::string::npos);
}

TEST_F(CarShop, ShowsHowStarsImproveACar) {
  Enter({0});
  CarInfoPanel& panel = *shop->carInfoPanel;
  const std::string before = panel.topSpeed->number->Words();
  const float bar = panel.topSpeed->bar->amount;
  for (const int coins : {0, 100'000}) {
    player->AddCurrency(ResourceType::Coin, coins);
    panel.SelectUpgradePart("Body");
    app.Step();
    EXPECT_EQ(panel.topSpeed->increment->Words().empty(), coins == 0) << "the gain is shown only if the player can pay";
    EXPECT_TRUE(panel.grip->increment->Words().empty());
  }
  EXPECT_TRUE(panel.topSpeed->increment->Words().ends_with("km/h</size>")) << "the gain is shown in km/h";
  for (const char* part : {"Engine", "Body"}) {
    panel.SelectUpgradePart(part);
    app.Step();
    EXPECT_EQ(panel.laterStar->Active(), part == std::string("Engine"))
        << "the first star of the engine has no effect yet";
  }
  for (int star = 0; star < 5; ++star) player->UpgradeCarPart(0, "Body", true);
  panel.RefreshCarData();
  EXPECT_NE(panel.topSpeed->number->Words(), before);
  EXPECT_FLOAT_EQ(panel.topSpeed->bar->amount, bar) << "the bar has to grow gradually";
  app.Run(2);
  EXPECT_GT(panel.topSpeed->bar->amount, bar);
  panel.topSpeed->Show(0, 1, "");
  app.Run(1);
  EXPECT_EQ(panel.topSpeed->bar->amount, 0) << "the bar has to shrink for a slower car";
}

TEST_F(CarShop, PurchasesAreMadeAndCelebratedOnce) {
  Enter({0});
  player->SetDiamond(700);
  player->SetCoin(5000);
  CarInfoPanel& panel = *shop->carInfoPanel;
  const auto about = [&] { return std::pair(panel.bestAt->Words(), panel.carDescriptionText->Words()); };
  const auto before = about();
  shop->SelectCar(1);
  app.Run(0.5f);
  EXPECT_TRUE(about().first != before.first && about().second != before.second)
      << "the texts have to describe the other car";
  EXPECT_FALSE(panel.carBoughtParticle->Active());
  panel.BuyCar(ResourceType::Diamond);
  EXPECT_EQ(player->CurrentCarId(), 1);
  EXPECT_TRUE(panel.carBoughtParticle->Active());
  shop->DriveCar();
  EXPECT_FALSE(GameplayManager::IsIn(GameState::IN_MISSION_SCREEN))
      << "the second click of a double click on BUY must not start a drive";
  panel.UpgradeCar();
  app.Run(0.3f);
  shop->SelectUpgradePart("Brakes");
  for (int press = 0; press < 2; ++press) panel.BuyCar(ResourceType::Coin);
  ASSERT_EQ(player->GetCarPartLevel(1, "Brakes"), 1);
  EXPECT_EQ(player->GetCarLevel(1), 1) << "a double click buys one star";
  EXPECT_EQ(panel.selectedUpgradePart, "Wheels") << "the cheapest part is selected next";
  std::string sparks;
  for (const UpgradeButton* part : FindAll<UpgradeButton>())
    for (size_t star = 0; star < part->UpgradeParticles.size(); ++star)
      if (part->UpgradeParticles[star]->Active()) sparks += fmt::format("{} {} ", part->UpgradePartName, star);
  EXPECT_EQ(sparks, "Brakes 0 ") << "only the new star sparkles";

  player->SetDiamond(player->NosCost(1));
  app.Run(0.5f);
  shop->SelectUpgradePart("Nos");
  panel.BuyCar(ResourceType::Diamond);
  EXPECT_EQ(player->NosAmount(1), 1);
  EXPECT_EQ(player->Diamond(), 0);

  panel.CustomizeCar();
  app.Run(0.3f);
  const GarageParticleController& particles = *Find<GarageParticleController>();
  EXPECT_FALSE(particles.skinChangeParticleInstance);
  shop->skinSelectLayoutObject->currentPreviews.at(1)->onButtonClicked();
  EXPECT_TRUE(particles.skinChangeParticleInstance) << "choosing another skin has to show a particle effect";
  shop->OnSkinSwitched(Quality::Epic);
  EXPECT_TRUE(particles.rarityParticleInstance) << "rare skins sparkle";
  shop->SwitchToCarSelectView();
  app.Step();
  EXPECT_FALSE(particles.rarityParticleInstance) << "a skin sparkles only while it is shown";
}

TEST_F(CarShop, ShopCarouselAndGarageShowTheSameCar) {
  Enter({0, 1, 3});
  player->AddCurrency(ResourceType::Coin, 5'000'000);
  player->AddCurrency(ResourceType::Diamond, 50'000);
  player->carUpgradeTotal = 600;  // nothing is locked
  const auto some = [](const std::vector<int>& of) { return of[Random::Range(0, int(of.size()))]; };
  const auto swipe = [&](float units) {
    ScrollView& list = carousel->HSS->View();
    PointerEvent drag;
    list.OnBeginDrag(drag);
    for (int i = 0; i < 5; ++i) {
      drag.moved = {units / 5, 0};
      list.OnDrag(drag);
      app.Step();
    }
    list.OnEndDrag(drag);
  };
  const std::vector<std::pair<const char*, std::function<void()>>> actions = {
      {"swipe on", [&] { swipe(-90); }},
      {"swipe back", [&] { swipe(90); }},
      {"drag far", [&] { swipe(-700); }},
      {"card", [&] { shop->carListPanel->ItemOf(some(Listed()))->OnButtonClick(); }},
      {"next", [&] { carousel->HSS->NextPage(); }},
      {"previous", [&] { carousel->HSS->PreviousPage(); }},
      {"all", [&] { shop->OnAllCarsTabClick(); }},
      {"my", [&] { shop->OnMyTabClick(); }},
      {"zone", [&] { shop->OnZoneTabClick(); }},
      {"upgrade and back",
       [&] {
         if (!player->OwnsCar(shop->selectedCar->carId)) return;  // a car that is for sale has no such button
         Tell(EventType::UpgradeScreenOpened);
         app.Run(0.2f);
         Tell(EventType::MainGarageScreenOpened);
       }},
      {"drive and back",
       [&] {
         shop->object->SetActive(false);
         Tell(EventType::GarageLoaded);
         shop->object->SetActive(true);
         GameplayManager::OnGarageEntered.Raise({});
       }},
      {"buy",
       [&] {
         const CarDataInfo& car = *CarDataManager::Instance()->GetCarData(shop->selectedCar->carId);
         const ResourceType currency = car.Coin > 0 ? ResourceType::Coin : ResourceType::Diamond;
         if (player->CanBuyCar(car.Id, currency)) player->BuyCar(car.Id, currency, false);
       }},
      {"second one", [&] { player->AddReward(ResourceType::Car, player->userData->ownedCars->front().carId); }},
      {"stand", [&] {
         std::vector<int> owned;
         for (const CarSaveData& car : player->userData->ownedCars)
           if (car.carId != player->CurrentCarId()) owned.push_back(car.carId);
         player->SetGarageDisplayCar(some(owned), Random::Range(0, 3));
       }}};
  for (int i = 0; i < 200; ++i) {
    const auto& [name, act] = actions[Random::Range(0, int(actions.size()))];
    SCOPED_TRACE(fmt::format("{}: {}", i, name));
    changes = 0;
    act();
    app.Run(1.5f);  // long enough for a fast swipe to come to rest
    ASSERT_TRUE(shop->selectedCar);
    const int chosen = shop->selectedCar->carId;
    EXPECT_LE(changes, 1);
    ASSERT_TRUE(Card());
    EXPECT_EQ(Card()->carId, chosen);
    EXPECT_EQ(shop->carListPanel->selectedCar->carId, chosen);
    EXPECT_EQ(cars->GetCurrentFocusedCarId(), chosen);
    if (player->OwnsCar(chosen)) EXPECT_EQ(player->CurrentCarId(), chosen);
    EXPECT_EQ(std::ranges::count(player->CurrentDisplayCarIds(), player->CurrentCarId()), 0)
        << "the current car is on display, too";
    if (HasFailure()) return;
  }
}
