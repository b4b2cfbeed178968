#include <sys/prctl.h>
#include <sys/wait.h>

#include <csignal>
#include <thread>

#include "engine/assets/Content.h"
#include "engine/assets/MeshData.h"
#include "engine/base/Crypto.h"
#include "engine/base/File.h"
#include "engine/draw/LineRenderer.h"
#include "engine/interface/Canvas.h"
#include "engine/platform/Input.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Window.h"
#include "engine/play/ScreenFaults.h"
#include "engine/sound/SoundSource.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/AssetBundlePhotonPool.h"
#include "game/driving/liverace/LiveEventListItem.h"
#include "game/driving/liverace/LiveRaceNotification.h"
#include "game/driving/liverace/LiveRaceProgressBar.h"
#include "game/driving/liverace/LiveRaceRewardsSystem.h"
#include "game/driving/liverace/LiveRaceVersusScreen.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/liverace/VKX_PhotonNetwork.h"
#include "game/driving/missions/guidance/GuideArrowControl.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/GenericInfoManager.h"
#include "game/driving/screens/LiveEventsScreen.h"
#include "game/driving/screens/hud/CarAndroidBBHandler.h"
#include "game/driving/screens/hud/DrivingHUD.h"
#include "game/driving/screens/hud/PopupAskGas.h"
#include "game/driving/screens/hud/RacePrompts.h"
#include "game/driving/screens/results/PopupMissionEnd.h"
#include "game/driving/vehicles/CarSkinMaterialSwapper.h"
#include "game/shared/online/LiveRaceService.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "services/Settings.h"
#include "services/rooms/RoomServer.h"
#include "tests/game/driving/gameplay/RaceFixture.h"
#include "tests/game/driving/player/PlayerFixture.h"
#include "tests/game/driving/vehicles/Course.h"

using namespace services::rooms;

namespace {

// A service for this test alone, and the game's client in one of its rooms.
struct LiveRoom {
  RoomServer server{{.rules = LiveRaceService::Rules()}};
  RoomClient& rooms = VKX_PhotonManager::Rooms();

  RoomClient::Connection Service(const std::string& user, const std::string& key = NewSigningKey()) const {
    const std::string version = VKX_PhotonManager::GetProtocolGameVersion(services::Settings::Text("rooms.version"));
    return {"127.0.0.1", server.Port(), version, user, user, key};
  }
  bool Until(TestApp& app, const std::function<bool()>& done, double timeout = 20) {
    for (const double end = Time::RealNow() + timeout; !done(); app.Step())
      if (server.Step(0.001f); Time::RealNow() > end) return false;
    return true;
  }
  void ConnectAnn(TestApp& app) {
    VKX_PhotonManager::MyID = "ann";
    rooms.pool = std::make_unique<AssetBundlePhotonPool>();
    rooms.Connect(Service("ann"));
    EXPECT_TRUE(Until(app, [&] { return rooms.Ready(); }));
  }
  void Join(TestApp& app) {
    ConnectAnn(app);
    rooms.JoinRoom("QRST");
    EXPECT_TRUE(Until(app, [&] { return rooms.Room(); }));
  }
  void Open(TestApp& app) {
    constexpr int places = 16;
    ConnectAnn(app);
    rooms.CreateRoom({.name = "QRST",
                      .maxPlayers = places,
                      .playerTtl = 60'000,
                      .emptyTtl = 60'000,
                      .properties = {{VKX_PhotonManager::USER_ID_LIST_KEY, std::vector<std::string>(places)},
                                     {VKX_PhotonManager::USER_VIEW_LIST_KEY, std::vector<int>(places, -1)}}});
    EXPECT_TRUE(Until(app, [&] { return rooms.Room(); }));
  }
};

// Makes the current mission an online one, so that other players are in the city, too.
std::shared_ptr<MissionData> DriveWithOthers() {
  auto mission = std::make_shared<MissionData>();
  mission->IsMultiplayer = true;
  GameplayManager::Instance()->currentMissionData = mission;
  return mission;
}

// Creates another player's car, as the network does.
VKX_PhotonNetwork* CopyOfAnother(vec3 position) {
  const std::string model = CarDataManager::Instance()->GetCarData(0)->PrefabName;
  SceneObject* object = AssetBundlePhotonPool().Instantiate("Playable Cars/" + model, position, quat(1, 0, 0, 0));
  object->Add<NetView>()->id = 2001;
  object->SetActive(true);
  return object->Get<VKX_PhotonNetwork>();
}

// Returns the update that the car's owner would send now.
CarUpdate UpdateOf(VKX_PhotonNetwork& car) {
  const Json values = car.WriteStream();
  const size_t withoutWheels = CarUpdate().Write().size();  // each wheel adds a value
  return *CarUpdate::Read(values, values.size() - withoutWheels);
}

// The player's car on a road, with another player's car in front of it.
struct Meeting : Course, LiveRoom {
  VKX_PhotonNetwork* copy;
  CarUpdate other;  // the state of that car on its owner's client

  explicit Meeting(float metresAhead, float speed = 0) : Course(0) {
    Open(app);
    DriveWithOthers();
    car = CarManager::Instance()->ReplaceCar(0, Place(), quat(1, 0, 0, 0));
    const vec3 ahead = Place() + vec3(0, 0, metresAhead);
    copy = CopyOfAnother(ahead);
    app.Run(1);
    ground = Place().y;
    other = UpdateOf(*copy);
    other.position = ahead;
    other.velocity = {0, 0, speed};
  }

  // The other car drives on whatever is in its way on this client. A step takes 0.02 seconds, as in Course, and every
  // tenth step brings an update.
  void Run(float seconds) {
    for (int step = 0; step < int(seconds * 50); ++step) {
      other.position += other.velocity * 0.02f;
      if (step % 10 == 0) Receive(other.Write());
      app.Step();
      highest = std::max({highest, Height(*car), Height(*copy)});
    }
  }
  void Receive(const Json& values) { copy->ReadStream(values, VKX_PhotonManager::Rooms().Time()); }
  float highest = 0;  // the greatest height of either car above the ground, in metres

 private:
  float Height(const Component& of) const { return of.transform->WorldPosition().y - ground; }
  float ground = 0;
};

}  // namespace

// A game leaves its service running on the machine for a few minutes. A service that is started by hand replaces it.
TEST(LiveRaceServices, AManualServiceReplacesAnAutomaticOne) {
  TestApp app;
  const std::string port = std::to_string(RoomServer({}).Port());
  constexpr auto frame = std::chrono::milliseconds(10);
  const auto until = [&](const std::function<bool()>& done) {
    for (int frames = 0; frames < 2000; ++frames) {
      if (done()) return true;
      std::this_thread::sleep_for(frame);
      app.Step(0.01f);
    }
    return false;
  };
  const auto start = [&](bool forGames) {
    const pid_t started = ::fork();
    if (started != 0) return started;
    ::prctl(PR_SET_PDEATHSIG, SIGKILL);
    std::thread clock([&] {
      for (; true; std::this_thread::sleep_for(frame)) Time::AdvanceFakeClock(0.01);
    });
    ::_exit(LiveRaceService::Serve(port, {}, forGames));
  };
  const auto canConnect = [&, key = NewSigningKey()] {
    RoomClient player;
    player.Connect({"127.0.0.1", uint16_t(std::stoi(port)), "v1", "ann", "Ann", key});
    return until([&] { return player.Ready(); });
  };
  const auto waitForExit = [&](pid_t service) {
    int result = -1;
    EXPECT_TRUE(until([&] { return ::waitpid(service, &result, WNOHANG) == service; }));
    return result;
  };
  const pid_t gameService = start(true);
  EXPECT_TRUE(canConnect());
  const pid_t manualService = start(false);
  EXPECT_EQ(waitForExit(gameService), 0);
  EXPECT_TRUE(canConnect());
  EXPECT_EQ(waitForExit(start(true)), 0) << "the next game uses the manual service";
  EXPECT_NE(waitForExit(start(false)), 0) << "a second manual service must refuse to start";
  EXPECT_TRUE(canConnect());
  ::kill(manualService, SIGKILL);
  waitForExit(manualService);
}

// Older clients can't handle updates, calls or tracks that they don't know, so every change needs a new version.
TEST(LiveRaceProtocol, ChangesNeedANewVersion) {
  std::string told;
  EachField(
      [&]<class T>(const char* name, T CarUpdate::*, auto) {
        told += name + std::string(typeid(T).name());
        if constexpr (std::is_enum_v<T>)
          for (int value = 0; !NameOf(T(value)).empty(); ++value) told += NameOf(T(value));
      },
      static_cast<CarUpdate*>(nullptr));
  for (const std::type_info* call :
       {&typeid(&VKX_PhotonNetwork::RaceCreated), &typeid(&VKX_PhotonNetwork::ChallengeAccepted),
        &typeid(&VKX_PhotonNetwork::ChallengeConfirmed)})
    told += call->name();
  for (const Json& track : ParseJson(ReadFileOrThrow("content/city/tracks.json"), "tracks.json"))
    if (Contains(VKX_PhotonNetwork::LiveRaceTrackId, track["number"].get<int>())) told += track.dump();
  EXPECT_EQ(std::pair(VKX_PhotonManager::LIVE_RACE_PROTOCOL_VERSION, TextHash(told)), std::pair(3, 4111462796u))
      << "raise the version, and write both numbers here";
}

TEST(LiveCars, StayOnTheGroundWhenTheyTouch) {
  const struct {
    const char* how;
    float ahead, speed, own;  // metres, m/s
  } cases[] = {{"the other car hits the player's, which stands still", 20, -20, 0},
               {"the player's car hits the other, which stands still", 25, 0, 20},
               {"head on", 40, -10, 10},
               {"from behind", -15, 20, 0}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.how);
    Meeting cars(c.ahead, c.speed);
    cars.car->rigid->SetVelocity({0, 0, c.own});
    cars.Run(2);
    EXPECT_LT(cars.highest, 0.5f);
    EXPECT_LT(cars.car->speed / 3.6f, 25);
    EXPECT_GT(cars.car->transform->Up().y, 0.9f);
  }
}

// Updates arrive a little late: when a car brakes, its copy has already driven too far.
TEST(LiveCars, DoNotReverseWhenTheirOwnerBrakes) {
  constexpr float braking = 16, delay = 0.3f;  // m/s², seconds
  Meeting cars(6, 25);
  cars.Run(2);
  float last = cars.copy->transform->WorldPosition().z;
  for (int step = 0; cars.other.velocity.z > 1; ++step) {
    if (step % 10 == 0) cars.copy->ReadStream(cars.other.Write(), VKX_PhotonManager::Rooms().Time() - double(delay));
    cars.app.Step();
    cars.other.velocity.z -= braking * 0.02f;
    cars.other.position.z += cars.other.velocity.z * 0.02f;
    const float now = cars.copy->transform->WorldPosition().z;
    EXPECT_GE(now, last - 0.002f) << "at " << cars.other.velocity.z << " m/s";
    last = now;
  }
}

TEST(LiveCars, FollowADriftingPlayer) {
  Meeting cars(6, 25);
  cars.Run(1);
  cars.other.handbrakeInput = 1;
  cars.Run(1.5f);
  EXPECT_LT(glm::distance(cars.copy->transform->WorldPosition(), cars.other.position), 1);
}

TEST(LiveCars, FollowAFastStart) {
  constexpr float faster = 5;  // m/s per update, as at a start
  Meeting cars(6);
  cars.other.gasInput = 1;
  for (int update = 0; update < 6; ++update) {
    cars.other.velocity.z += faster;
    cars.Run(0.2f);
  }
  EXPECT_LT(glm::distance(cars.copy->transform->WorldPosition(), cars.other.position), 1);
}

TEST(LiveCars, StopWhenTheirPlayerPauses) {
  Meeting cars(6, 25);
  cars.Run(2);
  cars.other.velocity = vec3(0);
  cars.Run(1);
  EXPECT_LT(glm::distance(cars.copy->transform->WorldPosition(), cars.other.position), 0.5f);
}

TEST(LiveCars, LookAndSoundLikeTheirCar) {
  Meeting cars(6);
  EXPECT_FALSE(cars.copy->object->Child("Engine"));
  cars.other.carId = 0;  // its owner sends which car it is
  cars.other.lowBeamHeadLightsOn = true;
  cars.other.skin = "pipkin-sundown";
  cars.Run(1);
  EXPECT_TRUE(cars.copy->object->Child("Engine"));
  EXPECT_TRUE(cars.copy->carController->lowBeamHeadLightsOn);
  for (const char* skin : {"pipkin-sundown", "pipkin-earned"}) {  // the owner may choose another paint
    cars.other.skin = skin;
    cars.Run(1);
    const auto& paint = cars.copy->object->GetInChildren<CarSkinMaterialSwapper>()->paint;
    EXPECT_EQ(paint, Skins::SkinDb::Instance()->GetSkinByGuid(skin)->material) << skin;
  }
}

// Other clients may send any values for their cars without disturbing anybody.
TEST(LiveCars, SurviveInvalidUpdates) {
  Meeting cars(6);
  const Json honest = cars.other.Write();
  const Json lies[] = {0, -1, 1, 1e9, -1e9, 1e300, 99'999, 1e-9, true, "x", Json::array({1e30, 0, 0}), nullptr};
  cars.car->gasInput = 0;
  for (size_t place = 0; place < honest.size(); ++place)
    for (const Json& lie : lies) {
      Json values = honest;
      values[place] = lie;
      cars.Receive(values);
      cars.app.Run(0.04f);
    }
  cars.Run(2);
  EXPECT_LT(glm::length(cars.Place()), 10);
  EXPECT_LT(glm::distance(cars.copy->transform->WorldPosition(), cars.other.position), 2);
}

namespace {

// A player who joins the room, or rejoins it if the service demands that, and reports which car is theirs.
struct Visitor : RoomClient {
  explicit Visitor(const Connection& service) {
    connected.Add([this] { JoinRoom("QRST"); });
    answered.Add([this](const Answer& answer) {
      if (answer.refusal == Refusal::MustRejoin) RejoinRoom("QRST");
    });
    joined.Add(
        [this] { SetProperties({{LiveRaceService::requestPrefix + Service().user, Number() * viewNumbers + 1}}); });
    Connect(service);
  }
};

}  // namespace

TEST(LiveCars, OtherPlayersCanOnlyCreateCarsAndProps) {
  TestApp app;
  AssetBundlePhotonPool pool;
  for (const char* id : {"audio_manager", "||audio_manager", "cards/player", "other_bundle||Bellwick",
                         "MultiPlayerProps/../audio_manager", ""})
    EXPECT_FALSE(pool.Instantiate(id, vec3(0), quat(1, 0, 0, 0))) << id;
  EXPECT_TRUE(pool.Instantiate("Playable Cars/Bellwick", vec3(0), quat(1, 0, 0, 0)));
  EXPECT_TRUE(pool.Instantiate("MultiPlayerProps/ball_low", vec3(0), quat(1, 0, 0, 0)));
}

TEST(LiveRegistry, ListsEachPlayerOnceAfterReconnecting) {
  TestApp app;
  LiveRoom room;
  room.Open(app);
  room.rooms.propertiesChanged.Add([](const Json& changed) { VKX_PhotonManager::FinalizePlayersInRoom(changed); });
  const auto listed = [&](const std::string& user) {
    const Json& users = room.rooms.Room()->properties[VKX_PhotonManager::USER_ID_LIST_KEY];
    return std::count(users.begin(), users.end(), Json(user));
  };
  constexpr int players = 5;  // at a time, because a client may send no more than RoomHall::maxMessages in a second
  std::vector<RoomClient::Connection> service;
  for (int i = 0; i < players; ++i) service.push_back(room.Service("player " + std::to_string(i)));
  for (int round = 0; round < 8; ++round) {
    std::vector<std::unique_ptr<Visitor>> visitors;
    const auto joinAll = [&] {
      for (const auto& each : service) visitors.push_back(std::make_unique<Visitor>(each));
    };
    const auto allJoined = [&] {
      std::set<std::string> there;
      for (const auto& visitor : visitors)
        if (visitor->Room()) there.insert(visitor->Service().user);
      return there.size() == players &&
             std::all_of(there.begin(), there.end(), [&](const std::string& user) { return listed(user) > 0; });
    };
    joinAll();
    if (round % 2) joinAll();  // each of them twice at the same time
    ASSERT_TRUE(room.Until(app, allJoined));
    if (round % 4 > 1) visitors.clear();  // otherwise they come back before their old connections have ended
    joinAll();
    ASSERT_TRUE(room.Until(app, [&] {
      return std::all_of(visitors.end() - players, visitors.end(), [](const auto& visitor) { return visitor->Room(); });
    }));
    for (const auto& each : service) EXPECT_EQ(listed(each.user), 1) << each.user;
  }
}

// The player cancelled, or the master client left, before the player could be listed or removed from the list.
TEST(LiveRegistry, LetsPlayersInWhoAreListedWrongly) {
  TestApp app;
  LiveRoom room;
  RoomClient bob;
  const char *version = VKX_PhotonManager::ASSET_BUNDLE_VERSION_KEY, *players = VKX_PhotonManager::USER_ID_LIST_KEY,
             *byCode = VKX_PhotonManager::BY_CODE_KEY;
  bob.connected.Add([&] {
    bob.CreateRoom({.name = "QRST",
                    .maxPlayers = 16,
                    .playerTtl = 60'000,
                    .lobbyProperties = {version, players, byCode},
                    .properties = {{version, AssetManager::BundleVersion()}, {byCode, true}}});
  });
  bob.Connect(room.Service("bob"));
  ASSERT_TRUE(room.Until(app, [&] { return bob.Room(); }));
  room.Join(app);
  room.rooms.LeaveRoom(false);
  ASSERT_TRUE(room.Until(app, [&] { return room.rooms.Ready(); }));
  bool back = false;
  room.rooms.joined.Add([&] { back = true; });
  VKX_PhotonManager::CurrentState.ConnectAttempted = true;
  auto* manager = (new SceneObject)->Add<VKX_PhotonManager>();
  app.Step();
  manager->ConnectToServer(true, "QRST");
  EXPECT_TRUE(room.Until(app, [&] { return back; }, 5)) << "a slot, but not listed";

  VKX_PhotonManager::MyID = "ann";
  ASSERT_TRUE(room.Until(app, [&] { return room.rooms.Ready(); }, 5));
  bob.SetProperties({{players, {"ann"}}});
  ASSERT_TRUE(room.Until(app, [] { return VKX_PhotonManager::CurrentState.PlayerCachedInRoom("QRST"); }, 5));
  back = false;
  manager->ConnectToServer(true, "QRST");
  EXPECT_TRUE(room.Until(app, [&] { return back; }, 5)) << "listed, but without a slot";

  ASSERT_TRUE(room.Until(app, [&] { return room.rooms.Ready(); }, 5));
  RoomClient cid;
  cid.connected.Add([&] {
    cid.CreateRoom({.name = "FULL",
                    .maxPlayers = 1,
                    .lobbyProperties = {version, players},
                    .properties = {{version, AssetManager::BundleVersion()}, {players, {"ann"}}}});
  });
  cid.Connect(room.Service("cid"));
  ASSERT_TRUE(room.Until(app, [] { return VKX_PhotonManager::CurrentState.BestRoomCode == "FULL"; }, 5));
  back = false;
  manager->ConnectToServer(true);
  EXPECT_TRUE(room.Until(app, [&] { return back; }, 5)) << "listed in a full city: they enter another one";
}

TEST(LiveRegistry, PlayersWhoComeAtTheSameTimeMeet) {
  TestApp app;
  LiveRoom room;
  room.ConnectAnn(app);
  VKX_PhotonManager::CurrentState = {.ConnectAttempted = true};
  auto* manager = (new SceneObject)->Add<VKX_PhotonManager>();
  const char *version = VKX_PhotonManager::ASSET_BUNDLE_VERSION_KEY, *byCode = VKX_PhotonManager::BY_CODE_KEY;
  RoomClient bob;
  bool met = false;
  bob.playerJoined.Add([&](const RoomPlayer&) { met = true; });
  bob.connected.Add([&] {
    bob.CreateRoom({.name = "QRST",
                    .maxPlayers = VKX_PhotonManager::RoomSizeLimit(),
                    .playerTtl = 240'000,
                    .lobbyProperties = {version, byCode},
                    .properties = {{version, AssetManager::BundleVersion()}, {byCode, false}}});
  });
  bob.Connect(room.Service("bob"));
  ASSERT_TRUE(room.Until(app, [&] { return bob.Room() && VKX_PhotonManager::CurrentState.RoomListReceived; }));
  VKX_PhotonManager::CurrentState.BestRoomCode.clear();  // the list was sent just before
  manager->ConnectToServer(true);
  EXPECT_TRUE(room.Until(app, [&] { return met; }, 5));
}

namespace {

// A player who waits in the room and offers a race.
struct Waiting : RoomClient {
  Waiting(const Connection& service, bool first) {
    connected.Add([this, first] { first ? CreateRoom({.name = "QRST", .maxPlayers = 16}) : JoinRoom("QRST"); });
    joined.Add([this] {
      const std::string model = "Playable Cars/" + CarDataManager::Instance()->GetCarData(0)->PrefabName;
      Send(MakeView{{Car(), Number(), model, {float(Car()) / 100, 0, 0}}});
      SetProperties({{Offer(), VKX_PhotonManager::UNCLAIMED_RACE}});
    });
    Connect(service);
  }
  int Car() const { return Number() * viewNumbers + 1; }
  void RemoveCar() { Send(RemoveView{Car()}); }
  std::string Offer() const { return LiveRaceService::racePrefix + std::to_string(Car()); }
};

// Several players offer a race at the same moment, this client last.
struct LiveOffers : PlayerFixture {
  using Search = bool (VKX_PhotonManager::*)(bool joiningFromLobby);
  const int track = VKX_PhotonNetwork::LiveRaceTrackId[1];

  // Places the player's car in the room, where all others search for an opponent. Returns the property of its races.
  std::string MeetOthers(LiveRoom& room) {
    VKX_CarControllerV3* car = CarManager::Instance()->ReplaceCar(0, vec3(0), quat(1, 0, 0, 0));
    app.Run(0.1f);
    for (const NetView* view : room.rooms.Views())
      if (!view->IsMine()) {
        view->object->Get<VKX_PhotonNetwork>()->raceStatus = LiveRaceStatus::Searching;
        view->object->Get<VKX_PhotonNetwork>()->liveRaceTrackId = track;
      }
    return LiveRaceService::racePrefix + std::to_string(car->Get<NetView>()->id);
  }

  bool TakesTheFirst(int others, Search search = &VKX_PhotonManager::TryCreateLiveEvent) {
    LiveRoom room;
    std::vector<std::unique_ptr<Waiting>> waiting;
    for (int i = 0; i < others; ++i) {
      waiting.push_back(std::make_unique<Waiting>(room.Service("other " + std::to_string(i)), i == 0));
      const Waiting& last = *waiting.back();
      EXPECT_TRUE(room.Until(app, [&] { return last.Room() && last.Room()->properties.contains(last.Offer()); }));
    }
    room.Join(app);
    DriveWithOthers();
    app.Run(0.1f);  // the game starts in the garage, with another car
    auto* manager = (new SceneObject("Rooms"))->Add<VKX_PhotonManager>();
    VKX_PhotonManager::MyID = "ann";
    const std::string own = MeetOthers(room);

    EXPECT_TRUE((manager->*search)(false));
    const Json& properties = room.rooms.Room()->properties;
    const bool takes = room.Until(app, [&] { return properties.value(waiting[0]->Offer(), "") == "ann"; }, 5);
    EXPECT_EQ(properties.contains(own), !takes) << "a player who accepts an offer has to withdraw their own";
    if (takes) {
      EXPECT_TRUE(room.Until(app, [&] { return properties.contains(own); })) << "the host doesn't answer";
      EXPECT_EQ(CarManager::Instance()->currentCar->liveRaceTrackId, track) << "whoever joins at once expects this one";
      EXPECT_TRUE(room.Until(app, [&] { return !properties.contains(own); })) << "the offer is still there";
    }
    Waiting& last = *waiting.back();
    EXPECT_TRUE(room.Until(app, [&] { return properties.value(last.Offer(), "") == "ann"; }))
        << "one stranger who doesn't answer would keep all others from meeting";
    last.SetProperties({{last.Offer(), nullptr}});
    EXPECT_TRUE(room.Until(app, [&] { return properties.contains(own); }, 5)) << "it's gone, so they offer one again";
    if (takes) {  // the city's first player claims it and doesn't come, then claims it again and leaves for good
      waiting[0]->SetProperties({{own, "other 0"}});
      EXPECT_TRUE(room.Until(app, [&] { return properties.value(own, "") == "other 0"; }, 5));
      EXPECT_TRUE(room.Until(app, [&] { return properties.value(own, "") != "other 0"; })) << "nobody else could join";
      waiting[0]->SetProperties({{own, "other 0"}});
      waiting[0]->LeaveRoom();
      EXPECT_FALSE(room.Until(app, [&] { return !properties.contains(own); }, 2)) << "nobody could join any more";
      EXPECT_EQ(properties.value(own, "removed"), VKX_PhotonManager::UNCLAIMED_RACE);
      room.rooms.SetProperties({{own, nullptr}});  // as the master does if this game was minimised meanwhile
      EXPECT_TRUE(room.Until(app, [&] { return !properties.contains(own); }, 5));
      EXPECT_TRUE(room.Until(app, [&] { return properties.contains(own); })) << "nobody could join any more";
    }
    manager->CanceCreateLiveEvent();
    EXPECT_TRUE(room.Until(app, [&] { return !properties.contains(own); }, 5));
    return takes;
  }
};

}  // namespace

TEST_F(LiveOffers, TwoWaitingPlayersAreMatched) { EXPECT_TRUE(TakesTheFirst(1)); }
TEST_F(LiveOffers, APlayerWhoFindsOneTakenOffersAnother) {
  EXPECT_TRUE(TakesTheFirst(1, &VKX_PhotonManager::TryJoinRaceBackupCreate));
}
TEST_F(LiveOffers, AThirdPlayersOfferStaysOpen) { EXPECT_FALSE(TakesTheFirst(2)); }

TEST_F(LiveOffers, AFailedRaceOnlyCountsDuringTheSameSearch) {
  LiveRoom room;
  room.ConnectAnn(app);
  DriveWithOthers();
  app.Run(0.1f);
  auto* manager = (new SceneObject("Rooms"))->Add<VKX_PhotonManager>();
  VKX_PhotonManager::MyID = "ann";
  for (const char* host : {"bob", "cid"}) {  // the first player of each city, so their cars have the same number
    Waiting waiting(room.Service(host), true);
    ASSERT_TRUE(
        room.Until(app, [&] { return waiting.Room() && waiting.Room()->properties.contains(waiting.Offer()); }));
    room.rooms.JoinRoom("QRST");
    ASSERT_TRUE(room.Until(app, [&] { return room.rooms.Room(); }));
    const std::string own = MeetOthers(room);
    const Json& properties = room.rooms.Room()->properties;
    for (int search = 0; search < 2; ++search) {
      waiting.SetProperties({{waiting.Offer(), VKX_PhotonManager::UNCLAIMED_RACE}});
      EXPECT_TRUE(room.Until(app, [&] { return properties.contains(waiting.Offer()); }, 5));
      EXPECT_TRUE(manager->TryCreateLiveEvent(false));
      EXPECT_TRUE(room.Until(app, [&] { return properties.value(waiting.Offer(), "") == "ann"; }, 5)) << host << search;
      waiting.SetProperties({{waiting.Offer(), nullptr}});
      EXPECT_TRUE(room.Until(app, [&] { return properties.contains(own); }, 5));
      manager->CanceCreateLiveEvent();
      EXPECT_TRUE(room.Until(app, [&] { return !properties.contains(own); }, 5));
    }
    room.rooms.LeaveRoom();
    EXPECT_TRUE(room.Until(app, [&] { return room.rooms.Ready() && !room.rooms.Room(); }));
  }
}

// On a tablet and on an upright phone, the notices have little room between the map and the buttons.
TEST_F(LiveOffers, CoverNoButtons) {
  auto* canvas = CopyObject(Template::Load("ui/canvas"))->Get<CanvasManager>();
  app.Run(0.1f);  // the game starts in the garage
  canvas->SwitchToGameplay();
  const SceneObject& hud = *canvas->inGameUI;
  hud.Child("Live")->SetActive(true);
  for (const auto& [device, held] :
       {std::pair("tablet", ScreenOrientation::LandscapeLeft), {"phone", ScreenOrientation::Portrait}}) {
    Screen::ShowDevice(device, held);
    for (const char* notice : {"LiveRaceOffer/Offer", "Searching"}) {
      canvas->object->Child(notice)->SetActive(true);
      app.Run(0.5f);
      for (const char* button : {"Pause", "View", "Reset", "Live"}) {
        const vec2 middle = canvas->Get<Canvas>()->ToPixels(Rect::Of(hud.Child(button))->Middle());
        EXPECT_TRUE(Within(BelowPointer(middle), hud.Child(button)))
            << device << ": " << notice << " covers " << button;
      }
      canvas->object->Child(notice)->SetActive(false);
    }
  }
}

TEST_F(LiveOffers, ManyFitIntoTheirList) {
  const auto& list = *Canvas::Show(Template::Load("ui/live_races"))->GetInChildren<LiveEventsScreen>(Inactive::Include);
  list.object->SetActive(true);
  for (int i = 0; i < 6; ++i) Copy(list.liveEventListItemPrefab.Get(), list.liveEventListGO.Get());
  app.Run(0.5f);
  for (const std::string& fault : ScreenFaults()) ADD_FAILURE() << fault;
}

TEST_F(LiveOffers, ShowTheCarInItsPaint) {
  player->object->Add<AssetManager>();
  VKX_PhotonNetwork* bob = CopyOfAnother(vec3(0));
  bob->networkCarId = 1;
  bob->selectedSkinGUID = "skitter-bee";
  auto* offer = Canvas::Show(Template::Load("ui/live_race_offer"))->GetInChildren<LiveEventListItem>(Inactive::Include);
  offer->SetLiveEventInfo(bob, {}, {});
  EXPECT_EQ(offer->carIconImage->picture, AssetManager::GetSprite("Playable Cars/Thumbnails/skitter-bee"));
}

namespace {

// The player drives through the city in which bob offers a race.
struct OnlineCity : LiveOffers {
  LiveRoom room;
  std::unique_ptr<Waiting> other;    // bob's client
  VKX_PhotonNetwork* bob = nullptr;  // bob's car
  CanvasManager* canvas = nullptr;
  LiveEventsScreen* list = nullptr;
  LiveRaceNotification* notification = nullptr;

  void SetUp() override {
    LiveOffers::SetUp();
    player->userData->playerTutorialLevel = FirstSteps::Done;
    canvas = CopyObject(Template::Load("ui/canvas"))->Get<CanvasManager>();
    canvas->object->SetActive(false);  // until the client is in a room
    other = std::make_unique<Waiting>(room.Service("bob"), true);
    ASSERT_TRUE(room.Until(app, [&] { return other->Room() && other->Room()->properties.contains(other->Offer()); }));
    DriveWithOthers()->mType = MissionType::FreeRoam;
    room.Join(app);
    Manager() = (new SceneObject)->Add<VKX_PhotonManager>();
    VKX_PhotonManager::MyID = "ann";
    canvas->object->SetActive(true);
    app.Run(0.1f);
    CarManager::Instance()->ReplaceCar(0, vec3(0), quat(1, 0, 0, 0));
    canvas->SwitchToGameplay();
    app.Run(0.1f);
    list = canvas->object->GetInChildren<LiveEventsScreen>(Inactive::Include);
    notification = canvas->object->GetInChildren<LiveRaceNotification>(Inactive::Include);
    for (const NetView* view : room.rooms.Views())
      if (!view->IsMine()) bob = view->object->Get<VKX_PhotonNetwork>();
    ASSERT_TRUE(bob);
    bob->raceStatus = LiveRaceStatus::Searching;
  }
  static Ref<VKX_PhotonManager>& Manager() { return GameplayManager::Instance()->photonManager; }
  static VKX_CarControllerV3& Own() { return *CarManager::Instance()->currentCar; }
  const SceneObject& Notice() const { return *notification->liveEventListItem->object; }
  void Announce() { Manager()->OnNewRaceAvailable.Raise(bob->carController.Get()); }
  void TakeOffer() { other->SetProperties({{other->Offer(), nullptr}}); }  // as if somebody else had joined bob
  void OfferAgain() { other->SetProperties({{other->Offer(), VKX_PhotonManager::UNCLAIMED_RACE}}); }
};

}  // namespace

// An offer that stayed on the screen would hide all later ones.
TEST_F(OnlineCity, OffersDisappearOnceTaken) {
  const Json& properties = room.rooms.Room()->properties;
  for (int time = 0; time < 2; ++time) {
    Announce();
    app.Run(0.1f);
    EXPECT_TRUE(Notice().Active()) << time;
    Announce();  // queued behind the first one
    EXPECT_EQ(notification->liveEventListItem->usernameTitleText->Words(), "bob");
    TakeOffer();
    EXPECT_TRUE(room.Until(app, [&] { return !Notice().Active(); }, 5));
    app.Step();
    EXPECT_FALSE(Notice().Active()) << "the offer must not appear again";
    OfferAgain();
    EXPECT_TRUE(room.Until(app, [&] { return properties.contains(other->Offer()); }, 5));
  }
}

TEST_F(OnlineCity, ARepeatedOfferHidesNoOthers) {
  for (const float later : {0.f, 0.1f, 0.1f}) {  // before and while it is shown
    Announce();
    app.Run(later);
  }
  notification->Dismiss();
  app.Run(0.1f);
  EXPECT_FALSE(Notice().Active());
  TakeOffer();
  EXPECT_TRUE(room.Until(app, [&] { return !room.rooms.Room()->properties.contains(other->Offer()); }, 5));
  OfferAgain();
  EXPECT_TRUE(room.Until(app, [&] { return room.rooms.Room()->properties.contains(other->Offer()); }, 5));
  Announce();
  app.Run(0.1f);
  EXPECT_FALSE(Notice().Active()) << "bob's next offers only appear in the list";
}

TEST_F(OnlineCity, OffersAreListedUntilTaken) {
  const auto listed = [&] {
    list->UpdateSetActive(true);
    app.Step();
    std::string names;
    for (const auto* row : list->liveEventListGO->AllInChildren<LiveEventListItem>())
      names += row->usernameTitleText->Words();
    EXPECT_EQ(list->nobody->Active(), names.empty());
    list->Close();
    return names;
  };
  for (int time = 0; time < 2; ++time) {
    EXPECT_EQ(listed(), "bob");
    TakeOffer();
    EXPECT_TRUE(room.Until(app, [&] { return listed().empty(); }, 5));
    list->UpdateSetActive(true);  // bob offers the next race while the player looks at the list
    OfferAgain();
    EXPECT_TRUE(room.Until(app, [&] { return !list->nobody->Active(); }, 5));
    list->Close();
  }
}

// Without gas, the player is offered some, and bob's race stays open.
TEST_F(OnlineCity, RacesNeedGas) {
  player->userData->freeGasGiven = true;  // otherwise the first tank is a gift
  player->SpendResource({ResourceType::Gas, 10});
  const std::function<void()> joins = [&] { list->JoinRace(bob); }, offers = [&] { list->CreateLiveEvent(); };
  for (const auto& race : {joins, offers}) {
    race();
    EXPECT_TRUE(canvas->popupAskGas->object->Active());
    EXPECT_EQ(Manager()->JoinState(), VKX_PhotonManager::RaceJoinState::None);
    EXPECT_EQ(Own().liveRaceStatus, LiveRaceStatus::None);
    canvas->popupAskGas->object->SetActive(false);
  }
  player->AddReward(ResourceType::Gas, 10);
  list->JoinRace(bob);
  EXPECT_EQ(Manager()->JoinState(), VKX_PhotonManager::RaceJoinState::ClaimPending);
}

TEST_F(OnlineCity, ARaceEndsWhenTheOpponentLeaves) {
  list->JoinRace(bob);
  EXPECT_TRUE(
      room.Until(app, [&] { return Manager()->JoinState() == VKX_PhotonManager::RaceJoinState::WaitingForHost; }, 5));
  Own().Get<VKX_PhotonNetwork>()->LocalSpawnVehicle(bob, 0, &Own());
  EXPECT_EQ(Own().liveRaceStatus, LiveRaceStatus::Matched);
  other->Disconnect();
  EXPECT_TRUE(room.Until(app, [&] { return Own().liveRaceStatus == LiveRaceStatus::None; }, 10));
}

TEST_F(OnlineCity, PlayersReturnToTheirPlaceAfterALostConnection) {
  VKX_PhotonManager::CurrentState.CarLoaded = false;
  VKX_PhotonNetwork::isReconnect = true;
  VKX_PhotonNetwork::lastKnownPlayerPos = {40, 0, 9};
  CarManager::Instance()->ReplaceCar(0, vec3(0), quat(1, 0, 0, 0));
  app.Run(0.1f);
  const vec3 position = Own().transform->WorldPosition();
  EXPECT_LT(glm::distance(vec2(position.x, position.z), vec2(40, 9)), 1);
}

TEST_F(OnlineCity, ItsNameDisappearsWithTheConnection) {
  const SceneObject& name = *canvas->DrivingHUD()->roomPlace->Child("RoomInfo_CompactPill");
  EXPECT_TRUE(name.Active());
  room.rooms.Disconnect();
  app.Run(0.5f);
  EXPECT_FALSE(name.Active()) << "an empty pill";
}

TEST_F(PlayerFixture, TheVersusScreenShowsBothCars) {
  player->object->Add<AssetManager>();
  auto* versus = CopyObject(Template::Load("Online/versus_stage"))->Get<LiveRaceVersusScreen>();
  versus->liveRaceVersusScreenRoot = Canvas::Show(Template::Load("ui/live_versus"));
  versus->myCarPicture = versus->liveRaceVersusScreenRoot->Child("Mine/Car")->Get<Image>();
  CarDataManager::Instance();
  app.Step();
  const std::pair<int, std::string> cars[] = {{0, "pipkin-sundown"}, {1, "skitter-bee"}};
  const MeshData longest = MeshData::Parse(Content::ReadOrThrow("meshes/cars/van_0.mesh"));
  for (const int mine : {0, 1}) {
    Window::Resize(mine ? ivec2(720, 1600) : ivec2(1280, 720));
    const auto& [id, skin] = cars[mine];
    const auto& [otherId, otherSkin] = cars[1 - mine];
    VKX_PhotonNetwork::OnLiveRaceMatched.Raise({id, 3, skin, "Ann"}, {otherId, 12, otherSkin, "Bob"});
    app.Run(1);
    EXPECT_TRUE(versus->liveRaceVersusScreenRoot->Active());
    const auto sees = [](const SceneObject& place, const std::string& guid) {
      ASSERT_EQ(place.Children().size(), 1u) << guid;
      EXPECT_EQ(place.GetInChildren<CarSkinMaterialSwapper>()->paint,
                Skins::SkinDb::Instance()->GetSkinByGuid(guid)->material)
          << guid;
    };
    sees(*versus->myCarRoot, skin);
    sees(*versus->opponentCarRoot, otherSkin);
    EXPECT_NE(versus->myCarRoot->Children()[0]->name, versus->opponentCarRoot->Children()[0]->name);
    const vec2 half = versus->myCamera->picture->Size();
    const Frustum frustum = versus->myCamera->GetFrustum(half.x / half.y);
    const auto isInside = [&](const Vertex& vertex) {
      const vec4 seenAt = frustum.view * vec4(versus->myCarRoot->transform->ToWorld(vertex.position), 1);
      return std::abs(seenAt.x) < seenAt.w;
    };
    EXPECT_TRUE(std::ranges::all_of(longest.vertices, isInside)) << "the longest car is cut off";
    app.Run(VKX_PhotonManager::LiveRaceVersusScreenDuration);
    EXPECT_FALSE(versus->liveRaceVersusScreenRoot->Active()) << "the screen has to close when the race begins";
  }
}

TEST_F(PlayerFixture, TheLiveRaceBarShowsWinsAndRemainingTime) {
  Time::SetFakeUtc(DateTime(2026, 6, 1, 20, 30, 0).Ticks());
  (new SceneObject)->Add<LiveRaceRewardsSystem>();
  auto* bar = Canvas::Show(Template::Load("ui/live_race_wins"))->Get<LiveRaceProgressBar>();
  const struct {
    int wins;
    float width;
    const char* done;
  } cases[] = {{0, 0, ""}, {2, 0.22f, ""}, {3, 0.33f, "First"}, {8, 0.66f, "FirstSecond"}, {15, 1, "FirstSecondThird"}};
  int won = 0;
  for (const auto& c : cases) {
    for (; won < c.wins; ++won) GameplayManager::OnLiveRaceComplete.Raise(true);
    GameplayManager::OnLiveRaceComplete.Raise(false);
    bar->UpdateProgress();
    app.Step();
    EXPECT_EQ(bar->fullProgressText->Words(), fmt::format("Live Race Wins: <color=#55EC53>{}</color>/15", c.wins));
    EXPECT_NEAR(bar->progressBar->AnchorMax().x, c.width, 0.01f) << c.wins;
    std::string done;
    for (const char* goal : {"First", "Second", "Third"}) {
      const SceneObject* mark = bar->object->Child(goal);
      if (mark->Child("Done")->Active()) done += goal;
      EXPECT_NE(mark->Child("Done")->Active(), mark->Child("Pay")->Active()) << goal;
    }
    EXPECT_EQ(done, c.done);
  }
  EXPECT_EQ(bar->timeUntilResetText->Words(), "3h 29m");
}

TEST_F(RaceFixture, LiveRacesStartSideBySide) {
  Begin(Mission(10));
  const auto place = [&](int player) { return game->racingMode->GetOnlineStartPosition(Player(), player).first; };
  EXPECT_GT(glm::distance(place(0), place(1)), 2) << "the cars must not touch";
  game->currentCar = Player();
  game->SetOnlineCarPositions(*game->racingMode, /*onRightSide*/ true);
  EXPECT_LT(Player()->transform->WorldPosition().y, place(1).y - 1) << "both players would see the cars fall";
}

namespace {

// The player enters the online city, where bob offers a race. His game is minimised, so it sends no updates.
struct LiveCity : RaceFixture {
  CanvasManager* canvas = nullptr;
  LiveRoom room;
  std::unique_ptr<Waiting> bob;

  void SetUp() override {
    RaceFixture::SetUp();
    (new SceneObject)->Add<CarAndroidBBHandler>();
    canvas = CopyObject(Template::Load("ui/canvas"))->Get<CanvasManager>();
    game = GameplayManager::Instance();
    app.Step();
    VKX_PhotonManager::CurrentState = {.ConnectAttempted = true};
    game->photonManager = (new SceneObject)->Add<VKX_PhotonManager>();
    game->currentMissionData = FreeRide();
    game->currentMissionData->IsMultiplayer = true;
    game->gameState = GameState::GAME_LOADING;
  }
  void Run(float seconds) {
    room.Until(app, [] { return false; }, double(seconds));
  }
  void Enter() {
    room.Open(app);
    EXPECT_TRUE(room.Until(app, [&] { return game->gameState == GameState::IN_PLAYING; }));
    bob = std::make_unique<Waiting>(room.Service("bob"), false);
    EXPECT_TRUE(room.Until(app, [&] { return room.rooms.Room()->properties.contains(bob->Offer()); }));
    app.Step();
  }
  void Reconnect() {
    VKX_PhotonManager::CurrentState.CarLoaded = false;
    VKX_PhotonManager::CurrentState.ReconnectingFromDisconnect = true;
    room.rooms.joined.Raise();
  }
  VKX_PhotonNetwork* Rival() { return room.rooms.View(bob->Car())->object->Get<VKX_PhotonNetwork>(); }
  LiveRaceStatus Status() { return Player()->liveRaceStatus; }
  // Accepts a race that bob offers, and waits until it has begun or been called off.
  void Race(int trackId) {
    bob->SetProperties({{bob->Offer(), VKX_PhotonManager::UNCLAIMED_RACE}});
    Run(0.2f);
    room.rooms.SetProperties({{bob->Offer(), VKX_PhotonManager::MyID}});
    Run(0.2f);
    Player()->liveRaceTrackId = trackId;
    Player()->Get<VKX_PhotonNetwork>()->LocalSpawnVehicle(Rival(), 0, Player());
    EXPECT_EQ(Status(), LiveRaceStatus::Matched);
    EXPECT_TRUE(room.Until(app, [&] { return Status() != LiveRaceStatus::Matched; }));
  }
};

constexpr int liveTrack = VKX_PhotonNetwork::LiveRaceTrackId[0];

}  // namespace

TEST_F(LiveCity, OnlyItsCodeLeadsToAPrivateCity) {
  room.ConnectAnn(app);
  ASSERT_TRUE(room.Until(app, [] { return VKX_PhotonManager::CurrentState.RoomListReceived; }));
  Random::Restart();
  std::string taken;  // the name that the game chooses first
  for (int i = 0; i < VKX_PhotonManager::roomNameLength; ++i) taken += char('A' + Random::Range(0, 26));
  RoomClient neighbour;
  neighbour.connected.Add([&] { neighbour.CreateRoom({.name = taken}); });
  neighbour.Connect(room.Service("neighbour"));
  ASSERT_TRUE(room.Until(app, [&] { return neighbour.Room(); }));
  Random::Restart();
  game->photonManager->ConnectToServer(true, VKX_PhotonManager::OWN_ROOM);
  ASSERT_TRUE(room.Until(app, [] { return VKX_PhotonManager::InRoom(); }));
  VKX_PhotonManager::ConnectionState seen;
  RoomClient stranger;
  stranger.connected.Add([&] { stranger.EnterLobby(); });
  stranger.roomsListed.Add([&](const RoomList& list) {
    VKX_PhotonManager::UpdateAvailableRooms(list.rooms, seen, AssetManager::BundleVersion());
  });
  stranger.Connect(room.Service("stranger"));
  EXPECT_TRUE(room.Until(app, [&] { return Contains(seen.AvailableRooms, room.rooms.Room()->name); }, 5));
  EXPECT_EQ(seen.BestRoomCode, "");
}

TEST_F(LiveCity, PlayersAreNotLedIntoHugeCities) {
  VKX_PhotonManager::ConnectionState seen;
  const Json properties{{VKX_PhotonManager::ASSET_BUNDLE_VERSION_KEY, AssetManager::BundleVersion()}};
  std::vector<RoomInfo> rooms{{.name = "usual", .players = 3, .maxPlayers = 16, .properties = properties},
                              {.name = "huge", .players = 200, .maxPlayers = 255, .properties = properties}};
  VKX_PhotonManager::UpdateAvailableRooms(rooms, seen, AssetManager::BundleVersion());
  EXPECT_EQ(seen.BestRoomCode, "usual");
}

// The service limits how much the room's master may send, which includes the updates of their car.
TEST_F(LiveCity, PlayersWhoComeAndGoCostTheMasterLittle) {
  Enter();
  const auto isListed = [&] { return VKX_PhotonManager::CheckPlayerInRoom("bob", room.rooms.Room()->properties); };
  bob->SetProperties({{LiveRaceService::requestPrefix + std::string("bob"), bob->Car()}});
  ASSERT_TRUE(room.Until(app, isListed));
  Visitor stranger(room.Service("stranger"));
  ASSERT_TRUE(room.Until(app, [&] { return stranger.Room(); }));
  stranger.SetProperties({{bob->Offer(), "stranger"}});
  stranger.LeaveRoom();
  ASSERT_TRUE(room.Until(app, [&] { return stranger.Ready() && !room.rooms.Room()->Player("stranger"); }));
  int changes = 0;
  room.rooms.answered.Add([&](const Answer& answer) { changes += answer.operation == RoomRequest::SetProperties; });
  for (int i = 0; i < 50; ++i) room.rooms.playerLeft.Raise(RoomPlayer{.number = 100 + i, .user = "stranger"});
  EXPECT_TRUE(room.Until(app, [&] { return !room.rooms.Room()->properties.contains(bob->Offer()); }));
  bob->LeaveRoom();
  EXPECT_TRUE(room.Until(app, [&] { return !isListed(); }));
  EXPECT_LE(changes, 4);
}

TEST_F(LiveCity, ThePlayerCanPauseAndLeaveDuringTheCountdown) {
  room.Open(app);
  EXPECT_TRUE(room.Until(app, [&] { return game->countdownStarted; }));
  Input::back.Raise();
  EXPECT_EQ(game->gameState, GameState::GAME_PAUSE);
  canvas->CloseDialogs();
  Run(0.5f);
  VKX_PhotonManager::FailedToConnect();
  canvas->popupMessage->okButton->Press();
  Run(5);
  EXPECT_EQ(game->gameState, GameState::IN_MISSION_SCREEN);
  EXPECT_FALSE(game->currentCar);
}

TEST_F(LiveCity, APlayerWithoutACarLeavesTheRoom) {
  game->currentMissionData->conditions[ConditionType::PlayerCarId] = 9999;
  room.Open(app);
  canvas->popupMessage->okButton->Press();
  EXPECT_EQ(game->gameState, GameState::IN_MISSION_SCREEN);
  EXPECT_TRUE(room.Until(app, [] { return !VKX_PhotonManager::InRoom(); }, 5)) << "no other mission could start";
}

// A winner reports it for a moment only. A player who missed it would drive on and be paid, too.
TEST_F(LiveCity, ARaceCanBeLostDuringAPause) {
  Enter();
  player->SetDiamond(100);
  const auto buyRewind = [&] {
    canvas->ShowRewindPopup();
    canvas->popupAskRewind->Get<RacePrompt>()->Purchase();
    ASSERT_EQ(Time::scale, 0) << "the message about the rewind pauses the game";
  };
  buyRewind();
  Race(liveTrack);
  EXPECT_EQ(player->Diamond(), 100) << "a rewind would lead back from the grid";
  ASSERT_EQ(Status(), LiveRaceStatus::InRace);
  buyRewind();
  const float clock = game->gameTime;
  CarUpdate update = UpdateOf(*Rival());
  update.raceStatus = LiveRaceStatus::Won;
  Rival()->ReadStream(update.Write(), VKX_PhotonManager::Rooms().Time());
  EXPECT_EQ(Status(), LiveRaceStatus::Lost);
  EXPECT_EQ(Time::scale, 1);
  EXPECT_EQ(game->gameTime, clock) << "a rewind would add time";
  EXPECT_EQ(player->Diamond(), 100) << "the rewind came too late";

  EXPECT_TRUE(room.Until(app, [] { return Sound::CountPlaying("lost") > 0; }, 2)) << "a defeat has its own sound";
  Run(2);
  canvas->liveRaceFailPopUp->OnReturnToFreeRoamClick();
  Race(liveTrack);
  Run(1);
  EXPECT_TRUE(game->RewindGame());
  update.raceStatus = LiveRaceStatus::InRace;
  Rival()->ReadStream(update.Write(), VKX_PhotonManager::Rooms().Time());
  update.raceStatus = LiveRaceStatus::Won;
  Rival()->ReadStream(update.Write(), VKX_PhotonManager::Rooms().Time());
  Run(4);
  EXPECT_FALSE(Player()->Enabled()) << "the countdown after the rewind starts the car behind the result";
  EXPECT_EQ(game->gameState, GameState::IN_PLAYING);
}

TEST_F(LiveCity, AnOpponentWhoDoesNotComeBackHasLeft) {
  Enter();
  Race(liveTrack);
  const Text& notice = *canvas->genericInfoManager->genericTextMessage->infoText;
  bob->Disconnect();
  EXPECT_FALSE(room.Until(app, [&] { return !notice.Words().empty(); }, 8)) << "he may return";
  const auto hasLeft = [&] { return notice.Words() == "bob has left the race"; };
  EXPECT_TRUE(room.Until(app, hasLeft, 10));
  SetText(canvas->genericInfoManager->genericTextMessage->infoText, "");
  Destroy(Rival()->object);  // as if he had left by himself
  Reconnect();
  EXPECT_TRUE(room.Until(app, hasLeft, 10)) << "the player was disconnected when he left";
}

// Live races have no line on the road.
TEST_F(LiveCity, TheWholeCourseIsShownAndHasToBeDriven) {
  const SceneObject* arrow = (new SceneObject)->Add<GuideArrowControl>()->object;
  Enter();
  MapController& map = *MapController::Instance();
  map.SetCustomGpsPin({-260, 85, 300});
  map.maxmizing();
  Run(0.1f);
  EXPECT_TRUE(arrow->Active() && map.IsOpen());
  Race(liveTrack);
  EXPECT_FALSE(map.IsOpen()) << "the race starts behind the map";
  const Text& notice = *canvas->genericInfoManager->genericTextMessage->infoText;
  room.rooms.playerLeft.Raise(room.rooms.Room()->players.at(bob->Number()));  // only his connection is lost
  bob->SetNickname("<b>bob");
  bob->RemoveCar();
  bob->LeaveRoom(/*forGood*/ false);
  EXPECT_TRUE(room.Until(app, [&] { return !notice.Words().empty(); }, 5));
  EXPECT_EQ(notice.Words(), "b>bob has left the race");
  Run(1);
  EXPECT_TRUE(arrow->Active());
  track = game->CurrentTrack();
  Cross(Player());
  Run(2.5f);  // otherwise the next crossing would count as the same one
  ASSERT_EQ(Status(), LiveRaceStatus::InRace) << "the player has taken a short cut";
  PassWaypoints();
  Cross(Player());
  Run(0.5f);
  EXPECT_EQ(Status(), LiveRaceStatus::Won);
  EXPECT_FALSE(arrow->Active());
  EXPECT_FALSE(Player()->canControl) << "the car drives on behind the result";
}

TEST_F(LiveCity, ARaceAndTheLineToThePinContinueAfterReconnecting) {
  Preferences::SetInt("experiment-USEGUIDELINE-lastValue", 1);
  QvGameManager* start = (new SceneObject("Start"))->Add<QvGameManager>();
  start->SetEnabled(false);
  start->IsOfflineMode = true;
  Enter();
  MapController::Instance()->SetCustomGpsPin({-260, 85, 300});
  const Ref<VKX_CarControllerV3> before = Player();
  Reconnect();
  ASSERT_TRUE(room.Until(app, [&] { return !before && game->currentCar; }));
  EXPECT_TRUE(Player()->object->GetInChildren<LineRenderer>()->Enabled());

  Race(999);
  EXPECT_EQ(Status(), LiveRaceStatus::None) << "only a modified game offers a race on a track that doesn't exist";
  Race(liveTrack);
  ASSERT_EQ(Status(), LiveRaceStatus::InRace);
  Player()->Get<WayPointTracker>()->ResumeFrom(2);
  Reconnect();
  EXPECT_TRUE(room.Until(app, [&] { return Status() == LiveRaceStatus::InRace; }));
  EXPECT_TRUE(game->RewindGame());
  Run(5);
  EXPECT_EQ(Player()->Get<WayPointTracker>()->currentWaypoint(), 2) << "the player would have to start again";
  EXPECT_EQ(Status(), LiveRaceStatus::InRace) << "an opponent who sends nothing may still be racing";
  CarUpdate update = UpdateOf(*Rival());
  update.raceStatus = LiveRaceStatus::None;  // back in the city
  Rival()->ReadStream(update.Write(), VKX_PhotonManager::Rooms().Time());
  app.Step(0.001f);  // without a step of the physics, which updates the opponent's car
  Run(0.1f);
  EXPECT_EQ(Status(), LiveRaceStatus::Lost) << "the opponent has won before the player was back";
}

TEST_F(PlayerFixture, DoesNotReconnectToARoomThatWasNeverJoined) {
  (new SceneObject)->Add<VKX_PhotonManager>();
  DriveWithOthers();
  VKX_PhotonManager::Rooms().disconnected.Raise(false);
  EXPECT_FALSE(VKX_PhotonManager::CurrentState.ReconnectingFromDisconnect) << "the player would wait for minutes";
}
