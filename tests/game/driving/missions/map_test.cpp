#include "engine/assets/Content.h"
#include "engine/assets/Picture.h"
#include "engine/draw/LineRenderer.h"
#include "engine/interface/Canvas.h"
#include "engine/navigation/Navigation.h"
#include "engine/platform/Input.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/Window.h"
#include "game/driving/missions/PassengerMission.h"
#include "game/driving/missions/RacingMission.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/missions/map/MapPrefabContainer.h"
#include "game/driving/missions/map/MapZoneSwitch.h"
#include "game/driving/player/missions/MissionDataManager.h"
#include "game/driving/screens/hud/DrivingHUDModernizer.h"
#include "game/shared/startup/QvGameManager.h"
#include "tests/engine/navigation/RandomPosition.h"
#include "tests/game/driving/gameplay/RaceFixture.h"

namespace {

// The map during a race. `Roam` ends the mission, as in free roaming.
struct CityMap : RaceFixture {
  MapController* map = nullptr;

  void SetUp() override {
    RaceFixture::SetUp();
    map = Canvas::Show(Template::Load("ui/city_map"))->GetInChildren<MapController>();
    GameplayManager::Instance();
    app.Run(1);  // the game starts in the garage, with another car
    Begin(Mission(10));
    app.Run(1);
  }
  void Roam() {
    game->currentMission = nullptr;
    game->missions.clear();
    map->OnPrepareRacing(false, nullptr);
    app.Step();
  }
  vec2 PixelOf(vec3 position) const {
    const vec3 shown = map->mapObjectContainer->ToWorld(map->getProjectPointOnMap(position));
    return map->object->GetInParents<Canvas>()->ToPixels(vec2(shown));
  }
  // Some players have a guide line on the road, too.
  void RoamWithGuideLine() {
    Preferences::SetInt("experiment-USEGUIDELINE-lastValue", 1);
    QvGameManager* start = (new SceneObject("Start"))->Add<QvGameManager>();
    start->SetEnabled(false);
    start->IsOfflineMode = true;
    Roam();
  }
  bool HasGuideLine() {
    const LineRenderer* line = Player()->object->GetInChildren<LineRenderer>();
    const SceneObject* band = FindByName("Line of " + line->object->name);
    EXPECT_EQ(band != nullptr, line->Enabled() && !line->Points().empty());
    return band != nullptr;
  }
  void Tap(vec2 pixel, float seconds = 0.1f, float moved = 0) {
    auto* catcher = map->maxlView->object->Get<MapController::MaximizedMapTapCatcher>();
    PointerEvent event{.position = pixel};
    catcher->OnPointerDown(event);
    app.Run(seconds);
    event.position.x += moved;
    catcher->OnPointerUp(event);
  }
  size_t Markers(const std::string& name) const {
    size_t count = 0;
    for (const SceneObject* o : map->mapObjectContainer->object->Children()) count += o->name == name && o->Active();
    return count;
  }
};

// Whether a pixel of the map shows a street: those are bluish and lighter than all houses, see tools/city/map/Map.cpp.
bool IsStreetColour(const uint8_t* p) { return p[0] > 152 && p[2] > p[0]; }

TEST_F(CityMap, MatchesTheCityOnEveryScreenShape) {
  Roam();
  Picture picture = Picture::Parse(Content::ReadOrThrow("pictures/city_map.webp"));
  int streets = 0;
  for (int y = 0; y < picture.height; ++y)
    for (int x = 0; x < picture.width; ++x) streets += IsStreetColour(picture.At(x, y));
  EXPECT_LT(float(streets) / float(picture.width * picture.height), 0.16f) << "something else looks like a street";
  const uint32_t open = Navigation::Area("Tier0") | Navigation::Area("Tier1");
  constexpr float fromKerb = 2;          // metres, because edges in the picture are soft
  constexpr vec3 downtown{135, 0, 340};  // where MapStyle.cpp puts the name
  const Canvas* canvas = map->object->GetInParents<Canvas>();
  const SceneObject* district =
      map->mapObjectContainer->object->Child("Maximized_DistrictLabels")->Child("Label_DOWNTOWN");
  for (const ivec2 screen : {ivec2(1280, 720), ivec2(1680, 720)}) {
    Window::defaultSize = screen;
    app.Run(0.1f);
    for (int i = 0; i < 250; ++i) {
      vec3 position = RandomPosition(open);
      while (Navigation::DistanceToEdge(position, 3) < fromKerb) position = RandomPosition(open);
      SCOPED_TRACE(fmt::format("{:.0f}, {:.0f} on {}", position.x, position.z, screen.x));
      const Rect& artwork = map->mapImg->GetRect();
      const vec2 share =
          (vec2(map->getProjectPointOnMap(position)) - vec2(artwork.Position())) / artwork.Extent() + 0.5f;
      EXPECT_TRUE(
          IsStreetColour(picture.At(int(share.x * float(picture.width)), int((1 - share.y) * float(picture.height)))));

      if (i % 50 == 0) {  // opens the full map and drags it; every second time, centres it again
        map->minimizing();
        EXPECT_FALSE(district->Active() || map->maximizedMapWindowUnderlay->Active()) << "the full map has to close";
        map->maxmizing();
        app.Step();
        EXPECT_TRUE(district->Active());
        EXPECT_LT(glm::distance(canvas->ToPixels(vec2(district->transform->WorldPosition())), PixelOf(downtown)), 3);
        map->maxlView->SetOffset(map->maxlView->Offset() + vec2(i, 200));
        if (i % 100 == 0) map->RecenterOnCar();
        app.Step();
      }
      map->ClearCustomGpsPin();
      map->HandleMaximizedMapTap(PixelOf(position));
      ASSERT_TRUE(map->CustomGpsPin());
      EXPECT_LT(glm::distance(vec2(map->CustomGpsPin()->x, map->CustomGpsPin()->z), vec2(position.x, position.z)), 3);
    }
    map->minimizing();
  }
}

TEST_F(CityMap, TheMinimapTurnsWithTheCarOnEveryScreenShape) {
  Roam();
  for (const ivec2 screen : {ivec2(1280, 720), ivec2(1680, 720)}) {
    Window::defaultSize = screen;
    app.Run(0.1f);
    constexpr float radius = 150;  // of the minimap, in units
    const Rect& display = *Rect::Of(map->mapDisplay.Get());
    const vec2 car = PixelOf(Player()->transform->WorldPosition());
    const vec2 ring =
        map->object->GetInParents<Canvas>()->ToPixels(vec2(display.ToWorld(vec3(display.Low() + radius, 0))));
    app.Step();
    EXPECT_LT(glm::distance(car, ring), 3) << "the car is at the centre of the minimap";
    const auto onScreen = [&](vec3 position) {
      return map->mapObjectContainer->ToWorld(map->getProjectPointOnMap(position));
    };
    for (const float yaw : {70.f, 200.f}) {
      Player()->transform->SetWorldRotation(FromEuler({0, yaw, 0}));
      app.Step();
      const vec3 position = Player()->transform->WorldPosition();
      const vec3 ahead = onScreen(position + Player()->transform->Forward() * 60.f) - onScreen(position);
      EXPECT_GT(ahead.y, 5 * std::abs(ahead.x)) << "the direction of travel is always up";
      EXPECT_GT(FindByName("OwnCar")->transform->Up().y, 0.98f) << "the player's arrow has to point up";
      const vec2 pin = Rect::Of(FindByName("Minimap_NorthPin"))->At(),
                 north(onScreen(position + vec3(0, 0, 60)) - onScreen(position));
      EXPECT_GT(glm::dot(glm::normalize(pin), glm::normalize(north)), 0.98f);
    }
  }
}

TEST_F(CityMap, DistrictNamesMatchTheCityPlanAndTheHud) {
  const Json plan = ParseJson(Content::ReadOrThrow("city/streets.json"), "streets.json");
  const Json& districts = plan.at("districts");
  const auto planned = [&](float x, float z) {
    const auto found = std::find_if(districts.begin(), districts.end(), [&](const Json& d) {
      return x > d.value("xMin", -1e6f) && x < d.value("xMax", 1e6f) && z > d.value("zMin", -1e6f) &&
             z < d.value("zMax", 1e6f);
    });
    return found == districts.end() ? std::string() : found->at("name").get<std::string>();
  };
  // A point every 20 metres, and one on each side of every border. No point is on a border: those are at whole metres.
  std::vector<float> east, north;
  for (float x = -899.5f; x < 900; x += 20) east.push_back(x);
  for (float z = -649.5f; z < 1500; z += 20) north.push_back(z);
  for (const Json& district : districts)
    for (const float beside : {-0.5f, 0.5f}) {
      for (const char* border : {"xMin", "xMax"})
        if (district.contains(border)) east.push_back(district.at(border).get<float>() + beside);
      for (const char* border : {"zMin", "zMax"})
        if (district.contains(border)) north.push_back(district.at(border).get<float>() + beside);
    }
  for (const float x : east)
    for (const float z : north)
      ASSERT_EQ(DrivingHUDModernizer::ResolveDistrictAt({x, 0, z}).title, planned(x, z)) << x << ' ' << z;

  const SceneObject* labels = map->mapObjectContainer->object->Child("Maximized_DistrictLabels");
  ASSERT_TRUE(labels);
  EXPECT_EQ(labels->Children().size(), districts.size());
  for (const Json& district : districts)
    EXPECT_TRUE(labels->Child("Label_" + district.at("name").get<std::string>())) << district.at("name");
}

TEST_F(CityMap, AShortTapOnTheFullMapSetsOrRemovesThePin) {
  RoamWithGuideLine();
  const vec3 far = Player()->transform->WorldPosition() + vec3(300, 0, 0);
  Tap(PixelOf(far));
  EXPECT_FALSE(map->CustomGpsPin()) << "a tap on the minimap sets no pin";
  map->maxmizing();
  app.Step();
  Tap(PixelOf(far), 0.6f);
  Tap(PixelOf(far), 0.1f, 15);
  EXPECT_FALSE(map->CustomGpsPin()) << "only a short tap sets the pin";
  Tap(PixelOf(far), 0.1f, 5);
  ASSERT_TRUE(map->CustomGpsPin());
  app.Step();
  ASSERT_TRUE(HasGuideLine() && FindByName("CustomGPS_Pin"));
  const vec3 pin = FindByName("CustomGPS_Pin")->transform->WorldPosition();
  EXPECT_LT(glm::distance(map->object->GetInParents<Canvas>()->ToPixels(vec2(pin)), PixelOf(far)), 8);
  Tap(PixelOf(far));
  EXPECT_FALSE(map->CustomGpsPin() || HasGuideLine() || FindByName("CustomGPS_Pin")) << "a second tap removes the pin";
}

TEST_F(CityMap, ShowsTheRouteOfTheGuideLine) {
  RoamWithGuideLine();
  for (const char* pin : {"first", "second"}) {
    const vec3 position = RandomPosition(Navigation::Area("Tier0"));
    map->SetCustomGpsPin(position);
    EXPECT_LT(glm::distance(Player()->object->GetInChildren<LineRenderer>()->Points().back(), position), 5) << pin;
  }

  // Several routes are about equally long. The map has to show the same one as the guide line.
  Player()->transform->SetWorldPose({79, 85.5f, 517}, LookRotation({0, 0, -1}));
  map->SetCustomGpsPin({198, 85, 183});
  app.Step();
  const auto besideLine = [&](const SceneObject* piece) {
    return std::ranges::any_of(Player()->object->GetInChildren<LineRenderer>()->Points(), [&](vec3 position) {
      return glm::distance(map->getProjectPointOnMap(position), piece->transform->Position()) < 5;
    });
  };
  EXPECT_GT(Markers("Route"), 3u);
  for (const SceneObject* piece : map->mapObjectContainer->object->Children())
    EXPECT_TRUE(piece->name != "Route" || !piece->Active() || besideLine(piece));
}

TEST_F(CityMap, KeepsThePinUntilThePlayerArrivesOrHasAMission) {
  RoamWithGuideLine();
  map->maxmizing();
  app.Step();
  const vec3 car = Player()->transform->WorldPosition(), far = car + vec3(300, 0, 0);
  const vec3 ahead = Player()->transform->Forward();
  map->SetCustomGpsPin(car + ahead * 26.f);
  app.Step();
  EXPECT_TRUE(map->CustomGpsPin());
  map->SetCustomGpsPin(car + ahead * 22.f);
  app.Step();
  EXPECT_FALSE(map->CustomGpsPin() || HasGuideLine()) << "the pin has to disappear on arrival";

  // Between two passengers of a tour, the route leads to the next passenger instead.
  map->SetCustomGpsPin(far);
  game->missions = {std::make_shared<PassengerMission>(nullptr, nullptr, 0)};
  app.Step();
  EXPECT_FALSE(map->CustomGpsPin());
  Tap(PixelOf(far));
  EXPECT_FALSE(map->CustomGpsPin());
  game->missions.clear();

  map->SetCustomGpsPin(far);
  game->currentMission = std::make_shared<RacingMission>(track);
  app.Step();
  EXPECT_FALSE(map->CustomGpsPin());
  game->currentMission = nullptr;

  map->SetCustomGpsPin(far);
  game->CleanUpGame();
  EXPECT_FALSE(map->CustomGpsPin()) << "the next drive starts without a pin";
}

TEST_F(CityMap, KeysAndGamepadMoveTheMapAndSetThePin) {
  Roam();
  Rect::Of(map->object)->SetStretch(true);  // fills the screen, as on the HUD
  const auto press = [&](const char* key, float seconds = 0) {
    Input::SetKey(key, true);
    app.Run(seconds);
    app.Step();
    Input::SetKey(key, false);
    app.Run(0.1f);
  };
  const struct {
    const char *open, *way, *pin, *centre;
    vec2 to;  // direction on the map; east is to the right
  } cases[] = {{"M", "Right", "Return", "C", {1, 0}},
               {"M", "Up", "Return", "C", {0, 1}},
               {"Pad Back", "Pad Down", "Pad A", "Pad Y", {0, -1}}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.way);
    map->ClearCustomGpsPin();
    press(c.open);
    const Control* land = map->maxlView->object->Get<MapController::MaximizedMapTapCatcher>();
    ASSERT_EQ(Control::Focused(), land);
    press(c.way, 0.3f);
    press(c.pin);
    ASSERT_TRUE(map->CustomGpsPin());
    const vec3 near = *map->CustomGpsPin();
    press(c.way, 9);  // past the end of the map, so that the cross moves to its edge
    press(c.pin);
    ASSERT_TRUE(map->CustomGpsPin());
    const vec3 way = *map->CustomGpsPin() - near;
    EXPECT_GT(glm::dot(vec2(way.x, way.z), c.to), 100);
    EXPECT_NEAR(glm::dot(vec2(way.z, way.x), c.to), 0, 30);
    press(c.pin);
    EXPECT_FALSE(map->CustomGpsPin()) << "the same place again removes the pin";
    press(c.centre);
    press(c.way, 0.3f);
    press(c.pin);
    ASSERT_TRUE(map->CustomGpsPin());
    EXPECT_LT(glm::distance(*map->CustomGpsPin(), near), 10) << "the map is centred on the car again";
    press("Pad B");
    EXPECT_FALSE(Control::Focused()) << "the map has to be closed";
  }
  press("M");
  const auto* catcher = map->maxlView->object->Get<MapController::MaximizedMapTapCatcher>();
  EXPECT_TRUE(catcher->crosshair->Active());
  game->currentMission = std::make_shared<RacingMission>(track);
  app.Step();
  EXPECT_FALSE(catcher->crosshair->Active()) << "no pin can be set during a race";
  game->currentMission = nullptr;
}

TEST_F(CityMap, ShowsRivalsAndTheRouteUntilTheRaceIsOver) {
  EXPECT_GT(Markers("Route"), 3u);
  EXPECT_EQ(Markers("Opponent"), 3u) << "the race adds a marker for each rival";
  map->InitAIOpponentMarkers(track->carAIControllers);
  app.Step();
  EXPECT_EQ(Markers("Opponent"), 3u);
  Destroy(track->carAIControllers[0]->object);
  app.Run(0.1f);
  EXPECT_EQ(Markers("Opponent"), 2u);
  SceneObject* star = new SceneObject("Star");
  map->InitCollectibleMarker(7, star);
  app.Run(0.1f);
  EXPECT_EQ(Markers("Collectible"), 1u);
  star->SetActive(false);
  app.Run(0.1f);
  EXPECT_EQ(Markers("Collectible"), 0u);
  map->OnRaceFinished();
  app.Step();
  EXPECT_EQ(Markers("Opponent"), 0u);
  EXPECT_EQ(Markers("Route"), 0u);
}

// Friends drive in the same city, leave, and come back with other cars.
TEST_F(CityMap, ShowsFriendsWhereverTheyAre) {
  Roam();
  map->ClearAIOpponentMarkers();
  std::map<std::string, SceneObject*> cars;
  const auto comes = [&](const std::string& name) {
    cars[name] = new SceneObject(name);
    map->InitMultiplayerMarker(cars[name], name);
  };
  const auto areMarked = [&] {
    for (auto& [name, car] : cars) car->transform->SetWorldPosition(car->transform->WorldPosition() + vec3(10, 0, 20));
    app.Step();
    EXPECT_EQ(Markers("Opponent"), cars.size());
    for (const auto& [name, car] : cars) {
      const vec3 position = map->getProjectPointOnMap(car->transform->WorldPosition());
      const auto& all = map->mapObjectContainer->object->Children();
      EXPECT_TRUE(std::any_of(all.begin(), all.end(), [&](const SceneObject* marker) {
        return marker->name == "Opponent" && glm::distance(marker->transform->Position(), position) < 0.01f;
      })) << name;
    }
  };
  for (const char* name : {"Ann", "Ben", "Cid"}) comes(name);
  areMarked();
  Destroy(cars["Ann"]);
  cars.erase("Ann");
  areMarked();
  Destroy(std::exchange(cars["Ben"], nullptr));
  comes("Ben");
  areMarked();
  comes("Cid");  // the new car appears before the old one has gone
  areMarked();
  map->OnRaceFinished();
  areMarked();
  map->ClearAllMultiplayerMarkers();
  app.Step();
  EXPECT_EQ(Markers("Opponent"), 0u);
}

TEST_F(CityMap, CoversClosedZones) {
  MissionDataManager::Instance()->missionData.assign(MissionDataManager::MaxZoneCount, {});
  MapZoneSwitch* veils = map->object->GetInChildren<MapZoneSwitch>();
  ASSERT_EQ(int(veils->zoneOverlays.size()), MissionDataManager::MaxZoneCount)
      << "city_map.json needs an overlay for each zone";
  for (const int zone : {0, 2, 5}) {
    player->userData->currentZoneId = zone;
    veils->UpdateMap();
    for (int i = 0; i < MissionDataManager::MaxZoneCount; ++i)
      EXPECT_EQ(veils->zoneOverlays[i]->ActiveSelf(), i > zone) << zone << " " << i;
  }
}

TEST(AreaChooser, AcceptsOnlyTheFirstArea) {
  TestApp app;
  auto* areas = Canvas::Show(Template::Load("ui/area_chooser"))->GetInChildren<MapPrefabContainer>();
  app.Step();
  const struct {
    int step, shown;
    bool next, previous;
  } cases[] = {{0, 0, true, false}, {1, 1, true, true}, {1, 2, false, true}, {1, 0, true, false}, {-1, 0, true, false}};
  for (const auto& c : cases) {
    if (c.step) areas->SwitchMap(c.step);
    EXPECT_EQ(areas->activeMap, c.shown);
    EXPECT_EQ(areas->acceptButton->interactable, c.shown == 0);
    EXPECT_EQ(areas->acceptButton->label, c.shown ? "LOCKED" : "ACCEPT");
    EXPECT_EQ(areas->NextButton->interactable, c.next);
    EXPECT_EQ(areas->PreviousButton->interactable, c.previous);
  }
}

}  // namespace
