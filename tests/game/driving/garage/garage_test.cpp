// What the player sees of their cars in the garage.
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "game/driving/garage/scene/DisplayCarsControls.h"
#include "game/driving/garage/scene/GarageCameraControl.h"
#include "game/driving/garage/scene/GarageCarPreviews.h"
#include "game/driving/garage/scene/GarageParticleController.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "tests/game/driving/player/PlayerFixture.h"

using Tandrel::EventManager;
using Tandrel::EventType;
using enum GarageCarViewState::GarageViewType;

namespace {

struct Garage : PlayerFixture {
  GarageCarViewState* view = nullptr;
  GarageCarPreviews* cars = nullptr;

  void SetUp() override {
    PlayerFixture::SetUp();
    player->object->Add<AssetManager>();
  }
  void Own(std::vector<int> ids) {
    for (const int id : ids) player->UnlockCar(id, ResourceType::Coin, false);
    player->SetCurrentCarId(ids.front());
  }
  void Enter() {
    Scene::LoadNow("garageV2_lightBake", true);
    app.Step();
    view = GarageCarViewState::Instance();
    cars = GarageCarPreviews::Instance();
    Tell(EventType::GarageLoaded);
  }
  void Tell(EventType type) {
    EventManager::Instance()->PropagateEvent(type);
    app.Step();
  }
  std::vector<const SceneObject*> Displayed() const {
    return {cars->GetSpawnedDisplayCar(0), cars->GetSpawnedDisplayCar(1), cars->GetSpawnedDisplayCar(2)};
  }
  const VirtualCamera* Live() const { return VirtualCamera::Live(); }
};

}  // namespace

TEST_F(Garage, ShowsTheCurrentCarAndUpToThreeOthers) {
  Own({0, 1, 3});
  Enter();
  EXPECT_EQ(cars->GetCurrentFocusedCarId(), 0);
  const SceneObject* main = cars->GetCurrentFocusedCar();
  ASSERT_TRUE(main);
  EXPECT_EQ(main->GetInChildren<MeshRenderer>()->forcedLevel, 0);
  const std::vector<int> wanted = player->CurrentDisplayCarIds();
  const auto before = Displayed();
  for (size_t i = 0; i < wanted.size(); ++i) EXPECT_EQ(before[i] != nullptr, wanted[i] != -1) << i;

  cars->PopulateCars(-1);  // nothing has changed: all stay
  EXPECT_EQ(cars->GetCurrentFocusedCar(), main);
  EXPECT_EQ(Displayed(), before);

  player->SetGarageDisplayCar(wanted[1], 0);  // swaps two cars
  app.Step();
  EXPECT_EQ(cars->GetSpawnedDisplayCar(0)->name, "Marrowby");
  EXPECT_EQ(cars->GetSpawnedDisplayCar(1)->name, "Skitter");
}

TEST_F(Garage, TheOldCarIsDisplayedAfterWinningANewOne) {
  Own({0});
  ASSERT_EQ(player->CurrentDisplayCarIds().front(), -1);
  player->AddReward(ResourceType::Car, 1);
  SaveFileManager::SuspendSaving();  // a save would reset IsPlayed
  SavedKey::File().IsPlayed = false;
  Enter();
  EXPECT_EQ(player->CurrentDisplayCarIds().front(), 0);
  EXPECT_FALSE(SavedKey::File().IsPlayed) << "this also happens on a device where nobody plays";
}

TEST_F(Garage, ReplacesTheChosenCarUntilItsModelIsLoaded) {
  constexpr int added = 999;
  std::vector<CarDataInfo>& catalogue = CarDataManager::Instance()->staticData->CarsData;
  const std::string model = catalogue.front().PrefabName;
  catalogue.push_back(catalogue.front());
  catalogue.back().Id = added;
  catalogue.back().PrefabName = "still to come";
  Own({added, 0, 1, 3});
  Enter();
  std::vector<const SceneObject*> shown = Displayed();
  shown.push_back(cars->GetCurrentFocusedCar());
  std::set<std::string> names;
  for (const SceneObject* car : shown)
    if (car) names.insert(car->name);
  EXPECT_EQ(names.size(), 3u) << "each car is shown once";
  EXPECT_NE(player->CurrentCarId(), added);
  EXPECT_EQ(player->CurrentCarId(), cars->GetCurrentFocusedCarId()) << "the player drives the car that is shown";

  catalogue.back().PrefabName = model;
  AssetManager::Instance()->onBundleLoadedByName.Raise("gameboard_ondemand");
  app.Step();
  EXPECT_EQ(player->CurrentCarId(), added);
  EXPECT_EQ(cars->GetCurrentFocusedCarId(), added);
  for (const SceneObject* car : Displayed()) EXPECT_TRUE(car) << "all display slots are filled again";

  catalogue.back().PrefabName = "still to come";
  Tell(EventType::GarageLoaded);
  EXPECT_NE(player->CurrentCarId(), added);
  SaveFileManager::SaveNow();
  Restart();
  catalogue.back().PrefabName = model;  // the model arrives while the player is driving, or in the next run
  Tell(EventType::GarageLoaded);
  EXPECT_EQ(player->CurrentCarId(), added);
  EXPECT_EQ(cars->GetCurrentFocusedCarId(), added);
}

TEST_F(Garage, PreviewsUnownedCarsInTheirOwnSlot) {
  Own({0});
  Enter();
  const SceneObject* preview = cars->PopulateCars(11);
  ASSERT_TRUE(preview);
  EXPECT_EQ(preview->Parent()->name, "Unowned");
  Tell(EventType::MainCarChanged);
  EXPECT_EQ(view->CurrentViewType, UnownedCar);
  EXPECT_EQ(Live()->object->name, "Unowned");
  EXPECT_EQ(cars->GetCurrentFocusedCarId(), 11);
  player->UnlockCar(11, ResourceType::Coin, false);
  EXPECT_EQ(view->CurrentViewType, MainCar);
}

TEST_F(Garage, TheCameraFollowsTheScreensAndMovesWhenIdle) {
  Own({0, 1});
  Enter();
  const struct {
    EventType event;
    GarageCarViewState::GarageViewType view;
    const char* camera;
  } cases[] = {{EventType::UpgradeScreenOpened, Upgrade, "Upgrade"},
               {EventType::CustomizeScreenOpened, Customize, "Customize"},
               {EventType::MainGarageScreenOpened, MainCar, "Main"}};
  for (const auto& c : cases) {
    Tell(c.event);
    EXPECT_EQ(view->CurrentViewType, c.view) << c.camera;
    EXPECT_EQ(Live()->object->name, c.camera);
  }
  for (const char* time : {"at first", "again"}) {
    app.Run(view->mainCarViewTimeoutSeconds + 0.1f);
    EXPECT_EQ(view->CurrentViewType, FullGarage) << time;
    const float before = Live()->pathPosition;
    app.Run(0.5f);
    EXPECT_NE(Live()->pathPosition, before) << time;
    Tell(EventType::GarageCameraInputRecieved);
    EXPECT_EQ(view->CurrentViewType, MainCar) << time;
  }

  int told = 0;
  view->OnGarageViewTypeChanged.Add([&] { ++told; });
  view->ChangeCurrentViewType(DisplayCar, 1);
  view->ChangeCurrentViewType(DisplayCar, 1);
  EXPECT_EQ(told, 1);
  view->ChangeCurrentViewType(DisplayCar, 0);
  EXPECT_EQ(told, 2);
  EXPECT_EQ(Live()->object->name, "Display1");
}

TEST_F(Garage, TheArrowsSkipEmptyDisplaySlots) {
  Own({0, 1, 3});
  player->userData->currentDisplayCarIds.Change([](std::vector<int>& ids) { ids = {1, -1, 3}; });
  Enter();
  auto* controls = (new SceneObject)->Add<DisplayCarsControls>();
  controls->nextCarButton = new SceneObject;
  controls->previousCarButton = new SceneObject;
  std::string reported;
  Object listener;
  StandardModule::PlayerStat::OnSendPlayerStat.Add(&listener, [&](StandardModule::PlayerStat& stat) {
    if (stat.counter == "garage_display") reported += stat.type + " ";
  });
  Tell(EventType::DisplayCarsScreenOpened);
  EXPECT_TRUE(controls->nextCarButton->ActiveSelf() && controls->previousCarButton->ActiveSelf());
  std::string stands = std::to_string(view->CurrentlyFocusedDisplayCar);
  for (const auto click : {&DisplayCarsControls::OnNextButtonClick, &DisplayCarsControls::OnNextButtonClick,
                           &DisplayCarsControls::OnLastButtonClick}) {
    (controls->*click)();
    stands += std::to_string(view->CurrentlyFocusedDisplayCar);
  }
  EXPECT_EQ(stands, "0202");
  Tell(EventType::MainGarageScreenOpened);
  EXPECT_FALSE(controls->nextCarButton->ActiveSelf());
  EXPECT_EQ(reported, "button_press ");
}

TEST_F(Garage, ADragTurnsTheViewAroundTheCar) {
  Own({0});
  Enter();
  app.Run(3);  // until the view has come to rest
  constexpr int mouse = 0, finger = 1;
  const auto drag = [&](int pointer, float by) {
    const float before = Live()->pathPosition;
    vec2 at(500, 300);
    for (int i = 0; i < 60; ++i, at.x += by / 60) {
      Input::SetPointer(pointer, at, true);
      app.Step();
    }
    Input::SetPointer(pointer, at, false);
    app.Step();
    return Live()->pathPosition - before;
  };
  const std::pair<int, EventType> cases[] = {{mouse, EventType::MainGarageScreenOpened},
                                             {finger, EventType::MainGarageScreenOpened},
                                             {mouse, EventType::UpgradeScreenOpened},
                                             {mouse, EventType::CustomizeScreenOpened}};
  for (const auto& [pointer, screen] : cases) {
    Tell(screen);
    const float turned = drag(pointer, 300), back = drag(pointer, -300);
    EXPECT_GT(std::abs(turned), 0.1f) << pointer << Live()->object->name;
    EXPECT_NEAR(back, -turned, 0.1f) << pointer << Live()->object->name;
    const float little = drag(pointer, 30), again = drag(pointer, 30);
    EXPECT_NEAR(again, little, 0.05f) << pointer << Live()->object->name;
  }
}

TEST_F(Garage, RareSkinsSparkle) {
  Own({0});
  Enter();
  GarageParticleController* particles = Find<GarageParticleController>();
  particles->StartRarityParticle(Quality::Legendary);
  EXPECT_EQ(particles->rarityParticleInstance->name, "Legendary");
  particles->StartRarityParticle(Quality::Common);
  EXPECT_FALSE(particles->rarityParticleInstance);
  particles->AddFogParticle();
  EXPECT_TRUE(particles->skinChangeParticleInstance->Active());
}

TEST_F(Garage, TheCameraStaysInsideTheRoom) {
  Own({0, 1, 2, 3});
  Enter();
  const Bounds room = FindByName("Room")->Get<MeshRenderer>()->WorldBounds();
  for (const auto orientation : {ScreenOrientation::LandscapeLeft, ScreenOrientation::Portrait})
    for (int slot = 0; slot < PlayerInfo::NUM_DISPLAY_CAR_SLOTS; ++slot) {
      ASSERT_TRUE(Screen::ShowDevice("phone", orientation));
      view->ChangeCurrentViewType(DisplayCar, slot);
      VirtualCamera& camera = *VirtualCamera::Live();
      for (camera.pathPosition = 0; camera.pathPosition < 1; camera.pathPosition += 0.05f) {
        app.Step();
        EXPECT_TRUE(room.Contains(camera.Position())) << camera.object->name << " at " << camera.pathPosition;
      }
    }
}

TEST_F(Garage, TheSelectedSkinIsRemembered) {
  using Skins::SkinDb;
  SkinDb& skins = *SkinDb::Instance();
  std::vector<std::string> told;
  SkinDb::OnSelectedSkinChanged.Add([&](int, std::string guid) { told.push_back(guid); });
  EXPECT_EQ(skins.GetSelectedSkinByCarID(0)->guid, "pipkin-tide");
  skins.SetSelectedSkinForCar(0, "pipkin-tide");  // already chosen, so there is no event
  skins.SetSelectedSkinForCar(0, "pipkin-gilt");
  EXPECT_EQ(told, std::vector<std::string>{"pipkin-gilt"});
  SaveFileManager::SaveNow();
  Restart();
  EXPECT_EQ(skins.GetSelectedSkinByCarID(0)->guid, "pipkin-gilt");
  skins.SetSelectedSkinForCar(0, "sold-out");
  EXPECT_EQ(skins.GetSelectedSkinByCarID(0), nullptr);  // it doesn't fall back to the default skin

  const Skins::SkinInfo &free = *skins.GetSkinByGuid("pipkin-tide"), &last = *skins.GetSkinByGuid("pipkin-gilt");
  constexpr int allStars = 25;
  EXPECT_FALSE(free.IsLocked(0, allStars));
  EXPECT_TRUE(last.IsLocked(allStars, allStars));
  skins.UnlockSkin(last.guid);
  EXPECT_FALSE(last.IsLocked(0, allStars));
}
