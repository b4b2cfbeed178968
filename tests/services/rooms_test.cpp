#include <enet/enet.h>
#include <gtest/gtest.h>

#include "engine/base/Crypto.h"
#include "engine/base/LogFilter.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/scene/App.h"
#include "services/rooms/NetView.h"
#include "services/rooms/RoomServer.h"
#include "tests/services/RoomTests.h"

using namespace engine;
using namespace services::rooms;

namespace {

// A car, reduced to what is sent over the network.
class Ghost : public Component, public Streamed {
 public:
  int place = 0, honks = 0;
  std::string honker;

  void Honk(int times, const RemoteCall& from) {
    honks += times;
    honker = from.sender.nickname;
  }
  void Private() { honks = 1000; }
  Json WriteStream() override { return place; }
  void ReadStream(const Json& values, double) override { place = values.get<int>(); }
  MEMBERS(Ghost, Component)
};
REGISTER(Ghost)
REMOTE(Ghost, Honk)

struct GhostPool : ViewPool {
  SceneObject* Instantiate(const std::string& id, vec3, quat) override {
    auto* object = new SceneObject(id);
    object->SetActive(false);
    auto* ghost = object->Add<Ghost>();
    object->Add<NetView>()->Observe(ghost);
    return object;
  }
  void Destroy(SceneObject* object) override { engine::Destroy(object); }
};

class Rooms : public testing::Test {
 protected:
  struct Player : RoomClient {
    std::vector<Refusal> answers;
    std::vector<RoomInfo> rooms;
    int left = 0;
    Player() {
      pool = std::make_unique<GhostPool>();
      answered.Add([this](const Answer& answer) { answers.push_back(answer.refusal); });
      roomsListed.Add([this](const RoomList& list) { rooms = list.rooms; });
      RoomClient::left.Add([this] { ++left; });
    }
  };

  // Steps the game and the server until `done` returns true. Returns false after `patience` seconds.
  bool Until(const std::function<bool()>& done, float patience = 10) {
    for (const double end = Time::RealNow() + patience; !done();) {
      if (Time::RealNow() > end) return false;
      server.Step(0.001f);
      app.Step();
    }
    return true;
  }
  void Wait(double seconds) {
    Until([end = Time::RealNow() + seconds] { return Time::RealNow() > end; });
  }
  std::unique_ptr<Player> ConnectPlayer(const std::string& name, const std::string& key = NewSigningKey()) {
    auto player = std::make_unique<Player>();
    player->Connect({"127.0.0.1", server.Port(), "v1", name, name, key});
    EXPECT_TRUE(Until([&] { return player->GetState() == RoomClient::State::Connected; }));
    return player;
  }
  void Create(Player& player, const std::string& name) {
    player.CreateRoom({.name = name,
                       .maxPlayers = 4,
                       .playerTtl = 60'000,
                       .emptyTtl = 60'000,
                       .lobbyProperties = {"C0"},
                       .properties = {{"C0", 900}, {"secret", 1}}});
    EXPECT_TRUE(Until([&] { return player.Room() != nullptr; }));
  }
  void Enter(Player& player, const std::string& name) {
    player.JoinRoom(name);
    EXPECT_TRUE(Until([&] { return player.Room() != nullptr; }));
  }
  Refusal Set(Player& player, const Json& properties, const Json& expected = Json::object()) {
    player.answers.clear();
    player.SetProperties(properties, expected);
    EXPECT_TRUE(Until([&] { return !player.answers.empty(); }));
    return player.answers.empty() ? Refusal::None : player.answers[0];
  }
  static Ghost* GhostOf(RoomClient& client, int view) {
    NetView* found = client.View(view);
    return found ? found->object->Get<Ghost>() : nullptr;
  }

  TestApp app;
  RoomServer server{{.rules = roomRules}};
};

}  // namespace

TEST_F(Rooms, TwoPlayersMeetAndSeeEachOther) {
  const auto ann = ConnectPlayer("ann"), bob = ConnectPlayer("bob");
  Create(*ann, "QRST");
  bob->EnterLobby();
  ASSERT_TRUE(Until([&] { return !bob->rooms.empty(); }));
  EXPECT_EQ(bob->rooms[0].name, "QRST");
  EXPECT_EQ(bob->rooms[0].properties, Json({{"C0", 900}})) << "only lobby properties are visible";
  ann->Instantiate("ghost", vec3(0), quat(1, 0, 0, 0));
  const int car = ann->Views()[0]->id;
  Enter(*bob, "QRST");
  EXPECT_TRUE(ann->IsMaster());
  ASSERT_TRUE(Until([&] { return ann->Room()->players.size() == 2 && GhostOf(*bob, car); }));
  EXPECT_FALSE(bob->View(car)->IsMine());
  EXPECT_EQ(bob->View(car)->Owner()->nickname, "ann");

  GhostOf(*ann, car)->place = 77;
  EXPECT_TRUE(Until([&] { return GhostOf(*bob, car)->place == 77; }));
  ann->View(car)->Call("Honk", To::Others, 3);
  EXPECT_TRUE(Until([&] { return GhostOf(*bob, car)->honks == 3; }));
  EXPECT_EQ(GhostOf(*bob, car)->honker, "ann");
  ann->View(car)->Call("Private", To::Others);
  ann->View(car)->Call("Honk", To::Others, 1);
  EXPECT_TRUE(Until([&] { return GhostOf(*bob, car)->honks == 4; })) << "only what REMOTE lists can be called";
  ann->Destroy(ann->View(car)->object);
  EXPECT_TRUE(Until([&] { return !bob->View(car); }));
  EXPECT_TRUE(Until([&] { return std::abs(ann->Time() - bob->Time()) < 0.05; })) << "their clocks agree";
}

// Players with a ping of more than 100 ms get no opponent, so slow frames must not increase it.
TEST_F(Rooms, SlowFramesDoNotIncreaseThePing) {
  const auto ann = ConnectPlayer("ann");
  int ping = 1000;
  for (int frame = 0; frame < 8; ++frame) {
    for (int i = 0; i < 50; ++i) server.Step(0.002f);  // the response arrives long before the next frame
    app.Step(0.3f);
    if (frame > 2) ping = std::min(ping, ann->Ping());
  }
  EXPECT_LT(ping, 100);
}

TEST_F(Rooms, APlayerCanRejoinAfterALostConnection) {
  const std::string key = NewSigningKey();
  const auto ann = ConnectPlayer("ann"), bob = ConnectPlayer("bob", key);
  Create(*ann, "QRST");
  Enter(*bob, "QRST");
  bob->Instantiate("ghost", vec3(0), quat(1, 0, 0, 0));
  const int car = bob->Views()[0]->id, number = bob->Number();
  ASSERT_TRUE(Until([&] { return ann->View(car) != nullptr; }));
  // The same player connects from elsewhere: the old connection is closed, but the slot is kept.
  const auto again = ConnectPlayer("bob", key);
  ASSERT_TRUE(Until([&] { return ann->Room()->players.at(number).inactive; }));
  EXPECT_TRUE(ann->View(car)) << "the car stays until the player returns";
  again->JoinRoom("QRST");
  ASSERT_TRUE(Until([&] { return !again->answers.empty(); }));
  EXPECT_EQ(again->answers[0], Refusal::MustRejoin);
  again->RejoinRoom("QRST");
  ASSERT_TRUE(Until([&] { return again->Room() != nullptr; }));
  EXPECT_EQ(again->Number(), number);
  EXPECT_EQ(again->Room()->players.size(), 2u);
  EXPECT_TRUE(Until([&] { return !ann->View(car); })) << "the old car is removed after rejoining";

  again->Instantiate("ghost", vec3(0), quat(1, 0, 0, 0));
  EXPECT_TRUE(Until([&] { return ann->Views().size() == 1; }));
  again->LeaveRoom(false);
  EXPECT_TRUE(Until([&] { return ann->Room()->players.at(number).inactive && again->left == 1; }));
  EXPECT_TRUE(Until([&] { return ann->Views().empty(); })) << "leaving on purpose removes the car";
  again->RejoinRoom("QRST");
  ASSERT_TRUE(Until([&] { return again->Room() != nullptr; }));

  ann->LeaveRoom();
  EXPECT_TRUE(Until([&] { return again->IsMaster() && ann->left == 1; }));
  EXPECT_EQ(again->Room()->players.size(), 1u);
}

TEST_F(Rooms, PlayersWhoAreGoneLeaveNoCarBehind) {
  const std::string key = NewSigningKey();
  const auto ann = ConnectPlayer("ann"), bob = ConnectPlayer("bob", key);
  ann->CreateRoom({.name = "QRST"});  // doesn't keep any slots
  ASSERT_TRUE(Until([&] { return ann->Room() != nullptr; }));
  Enter(*bob, "QRST");
  bob->Instantiate("ghost", vec3(0), quat(1, 0, 0, 0));
  ASSERT_TRUE(Until([&] { return ann->Views().size() == 1; }));
  const auto elsewhere = ConnectPlayer("bob", key);
  EXPECT_TRUE(Until([&] { return ann->Views().empty(); }));
}

TEST_F(Rooms, APlayerIsReadyAgainAfterAMatchWithALostConnection) {
  const auto ann = ConnectPlayer("ann"), bob = ConnectPlayer("bob");
  bob->EnterLobby("duels");
  Create(*ann, "QRST");
  Enter(*bob, "QRST");
  bob->Disconnect();
  bob->Reconnect();
  ASSERT_TRUE(Until([&] { return bob->GetState() == RoomClient::State::Connected; }));
  bob->RejoinRoom("QRST");
  ASSERT_TRUE(Until([&] { return bob->Room() != nullptr; }));
  bob->LeaveRoom();
  EXPECT_TRUE(Until([&] { return bob->Ready(); }));
}

TEST_F(Rooms, AShortInterruptionOnlyDelaysReliableMessages) {
  const auto ann = ConnectPlayer("ann");
  Create(*ann, "QRST");
  RoomLink::SimulateConditions({.cutUntil = Time::RealNow() + 1});
  EXPECT_EQ(Set(*ann, {{"C0", 5}}), Refusal::None);
  RoomLink::SimulateConditions({});
}

TEST_F(Rooms, ALateAnswerIsNotTakenForTheNextOne) {
  const auto bob = ConnectPlayer("bob");
  Create(*bob, "QRST");
  const std::string key = NewSigningKey();
  for (const bool cancels : {false, true}) {
    const auto ann = ConnectPlayer("ann", key);
    ann->EnterLobby("city");
    ASSERT_TRUE(Until([&] { return ann->GetState() == RoomClient::State::Lobby; }));
    ann->answered.Add([&] { ann->JoinRoom("QRST"); });  // tries again at once, as the game does
    RoomLink::SimulateConditions({.delay = 4.5});
    ann->JoinRoom("QRST");
    ASSERT_TRUE(Until([&] { return !ann->answers.empty(); }, 20));
    if (cancels) {
      ann->LeaveRoom();
      ann->roomsListed.Add([&] { ann->JoinRoom("QRST"); });  // the player searches again
    }
    RoomLink::SimulateConditions({});
    Wait(10);
    ASSERT_TRUE(ann->Room() && bob->Room()->Player("ann")) << cancels;
    EXPECT_EQ(ann->Number(), bob->Room()->Player("ann")->number) << cancels;
    ann->LeaveRoom();
    Wait(0.1);
  }
}

TEST_F(Rooms, AfterAPauseALostRequestIsStillRepeated) {
  server.Step(0);
  enet_time_set(enet_time_get() + 60'000);  // as if a minute had passed
  const uint16_t port = RoomServer({}).Port();
  RoomLink link("127.0.0.1", port);
  std::this_thread::sleep_for(std::chrono::milliseconds(100));  // the first request arrives nowhere
  RoomServer late({.port = port});
  for (int i = 0; i < 200 && link.GetState() == RoomLink::State::Connecting; ++i) late.Step(0.01f);
  EXPECT_EQ(link.GetState(), RoomLink::State::Open);
}

TEST_F(Rooms, LeavingCancelsAPendingJoin) {
  const auto ann = ConnectPlayer("ann"), bob = ConnectPlayer("bob");
  int joined = 0;
  ann->joined.Add([&] { ++joined; });
  const auto isBack = [&] {
    return ann->GetState() == RoomClient::State::Lobby || ann->GetState() == RoomClient::State::Connected;
  };
  ann->CreateRoom({.name = "QRST"});
  EXPECT_TRUE(ann->LeaveRoom());
  EXPECT_TRUE(Until(isBack));
  bob->JoinRoom("QRST");
  EXPECT_TRUE(Until([&] { return !bob->answers.empty(); })) << "the cancelled room must not exist";
  ann->EnterLobby("city");
  ASSERT_TRUE(Until([&] { return ann->GetState() == RoomClient::State::Lobby; }));
  int lists = 0;
  for (Player* player : {ann.get(), bob.get()}) {  // bob isn't in a lobby
    lists = 0;
    player->roomsListed.Add([&](const RoomList& list) { lists += list.whole; });  // not changes of the list
    player->left = 0;
    player->answers.clear();
    player->JoinRoom("none");
    player->LeaveRoom();
    EXPECT_TRUE(Until([&] { return lists == 1; })) << "the game waits for it before it joins the next room";
    EXPECT_EQ(player->left, 1);
    EXPECT_EQ(player->GetState(), RoomClient::State::Lobby);
    Wait(0.1);
    EXPECT_TRUE(player->answers.empty()) << "a cancelled request must not report an answer";
  }
  EXPECT_EQ(joined, 0);
  bob->EnterLobby();
  Create(*ann, "ABCD");
  EXPECT_EQ(joined, 1);
  ASSERT_TRUE(Until([&] { return !bob->rooms.empty(); }));
  ann->LeaveRoom();
  EXPECT_TRUE(Until([&] { return bob->rooms[0].removed; })) << "an empty room is removed from the list";
}

TEST_F(Rooms, PlayersCanChangeOnlyTheirOwnProperties) {
  const auto ann = ConnectPlayer("ann"), bob = ConnectPlayer("bob"), cid = ConnectPlayer("cid");
  Create(*ann, "QRST");
  Enter(*bob, "QRST");
  Enter(*cid, "QRST");
  bob->Instantiate("ghost", vec3(0), quat(1, 0, 0, 0));
  const int car = bob->Views()[0]->id;
  ann->Instantiate("ghost", vec3(0), quat(1, 0, 0, 0));
  const std::string race = "race_" + std::to_string(car), another = "race_" + std::to_string(ann->Views()[0]->id);
  const struct {
    Player* who;
    Json change, expected;
    Refusal answer;
    const char* why;
  } cases[] = {
      {ann.get(), {{"C0", 5}}, {{"C0", 900}}, Refusal::None, "the master"},
      {bob.get(), {{"C0", 6}}, Json::object(), Refusal::NotAllowed, "not the master"},
      {bob.get(), {{"newUser-bob", 1001}}, Json::object(), Refusal::None, "the player's own name"},
      {bob.get(), {{"newUser-cid", 1001}}, Json::object(), Refusal::NotAllowed, "another's name"},
      {cid.get(), {{race, ""}}, Json::object(), Refusal::NotAllowed, "offers with another's car"},
      {bob.get(), {{race, ""}}, Json::object(), Refusal::None, "offers with the player's own car"},
      {cid.get(), {{race, "bob"}}, {{race, ""}}, Refusal::NotAllowed, "claims for somebody else"},
      {cid.get(), {{race, "cid"}}, {{race, ""}}, Refusal::None, "claims"},
      {ann.get(), {{race, "ann"}}, {{race, ""}}, Refusal::NotAsExpected, "comes second"},
      {ann.get(), {{race, nullptr}}, Json::object(), Refusal::NotAllowed, "deletes another's claim"},
      {cid.get(), {{race, ""}}, {{race, "cid"}}, Refusal::None, "gives it back"},
      {cid.get(), {{race, "cid"}}, {{race, ""}}, Refusal::None, "claims it once more"},
      {cid.get(), {{race, nullptr}}, {{race, "cid"}}, Refusal::None, "deletes the claim, but not the race"},
      {ann.get(), {{another, ""}}, Json::object(), Refusal::None, "offers, too"},
      {cid.get(), {{race, "cid"}}, {{race, ""}}, Refusal::None, "claims again"},
      {cid.get(), {{another, "cid"}}, {{another, ""}}, Refusal::None, "claims another"},
      {ann.get(), {{"C0", 7}}, {{race, ""}, {another, "cid"}}, Refusal::None, "players have one claim at a time"},
      {bob.get(), {{race, nullptr}}, Json::object(), Refusal::None, "withdraws"},
  };
  for (const auto& c : cases) EXPECT_EQ(Set(*c.who, c.change, c.expected), c.answer) << c.why;
  EXPECT_TRUE(Until([&] { return cid->Room()->properties == ann->Room()->properties; }));

  const auto dan = ConnectPlayer("dan");
  Enter(*dan, "QRST");
  Set(*bob, {{race, ""}});
  Set(*dan, {{race, "dan"}});
  dan->LeaveRoom();
  EXPECT_TRUE(Until([&] { return !cid->Room()->Player("dan"); }));
  EXPECT_EQ(Set(*cid, {{race, nullptr}}), Refusal::NotAllowed) << "bob still waits, and will reopen his race";
  EXPECT_EQ(Set(*ann, {{race, nullptr}}), Refusal::None) << "the master removes what is left over";

  cid->View(car)->Call("Honk", To::Others, 1);  // refused: on another player's car, only its owner can be called
  cid->View(car)->Call("Honk", To::Owner, 1);
  EXPECT_TRUE(Until([&] { return GhostOf(*bob, car)->honks == 1; }));
  EXPECT_EQ(GhostOf(*ann, car)->honks, 0);
}

TEST_F(Rooms, OnlyOneOfTwoSimultaneousClaimsSucceeds) {
  const auto ann = ConnectPlayer("ann"), bob = ConnectPlayer("bob"), cid = ConnectPlayer("cid");
  Create(*ann, "QRST");
  Enter(*bob, "QRST");
  Enter(*cid, "QRST");
  ann->Instantiate("ghost", vec3(0), quat(1, 0, 0, 0));
  const std::string race = "race_" + std::to_string(ann->Views()[0]->id);
  for (int i = 0; i < 60; ++i) {
    Set(*ann, {{race, ""}});
    ASSERT_TRUE(
        Until([&] { return bob->Room()->properties.contains(race) && cid->Room()->properties.contains(race); }));
    for (const auto& player : {bob.get(), cid.get()}) {
      player->answers.clear();
      player->SetProperties({{race, player->Service().user}}, {{race, ""}});
    }
    ASSERT_TRUE(Until([&] { return bob->answers.size() + cid->answers.size() == 2; }));
    const bool bobFirst = bob->answers[0] == Refusal::None;
    EXPECT_EQ((bobFirst ? cid : bob)->answers[0], Refusal::NotAsExpected);
    ASSERT_TRUE(Until([&] { return ann->Room()->properties[race] == (bobFirst ? "bob" : "cid"); }));
    Set(*ann, {{race, nullptr}});
    Wait(0.04);  // otherwise a player sends more messages per second than RoomHall allows
  }
}

TEST_F(Rooms, AnIdBelongsToItsFirstKey) {
  const auto ann = ConnectPlayer("ann");
  Create(*ann, "QRST");
  Player thief;
  bool lost = false;
  thief.disconnected.Add([&](bool) { lost = true; });
  thief.Connect({"127.0.0.1", server.Port(), "v1", "ann", "ann", NewSigningKey()});
  EXPECT_TRUE(Until([&] { return lost; }));
  EXPECT_EQ(thief.answers, std::vector{Refusal::AnotherKey});
  EXPECT_TRUE(ann->Room());
}

TEST(RoomSearch, ComparesWholeNumbersOnly) {
  const Json room{{"C0", 900}, {"C1", 2}, {"name", "a"}};
  const struct {
    const char* filter;
    bool fits;
  } cases[] = {{"C0 >= 850 AND C0 <= 1150", true}, {"1=1", true},          {"C0 > 900", false}, {"C1 <> 3", true},
               {"C0 >= 850 AND C1 = 3", false},    {"C9 = 0", false},      {"name = 1", false}, {"", false},
               {"C0 = 900; DROP TABLE", false},    {"C0 = 900 AND", false}};
  for (const auto& c : cases) EXPECT_EQ(Fits(room, c.filter), c.fits) << c.filter;
}

// A fake service that sends any message to the player who connects.
class FakeService {
 public:
  FakeService() {
    StartTransport();
    ENetAddress address{ENET_HOST_ANY, 0};
    enet_address_set_host_ip(&address, "127.0.0.1");
    host = enet_host_create(&address, 1, linkChannels, 0, 0);
  }
  ~FakeService() { enet_host_destroy(host); }
  uint16_t Port() const {
    ENetAddress address{};
    enet_socket_get_address(host->socket, &address);
    return address.port;
  }
  // Returns false while no player is connected.
  bool Send(std::string_view bytes) {
    if (player) SendPacket(player, bytes, true);
    return player;
  }
  void Step() {
    ENetEvent event;
    while (enet_host_service(host, &event, 0) > 0) {
      if (event.type == ENET_EVENT_TYPE_CONNECT) player = event.peer;
      if (event.type == ENET_EVENT_TYPE_DISCONNECT) player = nullptr;
      if (event.type == ENET_EVENT_TYPE_RECEIVE) enet_packet_destroy(event.packet);
    }
  }

 private:
  ENetHost* host;
  ENetPeer* player = nullptr;
};

TEST_F(Rooms, AReturnedCarIsVisibleAfterAPause) {
  const RoomView car{2001, 2, "ghost"};
  FakeService service;
  Player ann;
  const auto until = [&](const std::function<bool()>& done) {
    return Until([&] {
      service.Step();
      return done();
    });
  };
  ann.Connect({"127.0.0.1", service.Port(), "v1", "ann", "Ann", NewSigningKey()});
  ASSERT_TRUE(until([&] { return service.Send(Pack(Welcome{"local"})); }));
  ASSERT_TRUE(until([&] { return ann.GetState() == RoomClient::State::Connected; }));
  ann.JoinRoom("QRST");
  service.Send(
      Pack(Joined{.name = "QRST", .number = 1, .master = 1, .players = {{1, "ann"}, {2, "bob"}}, .views = {car}}));
  ASSERT_TRUE(until([&] { return ann.View(car.id) != nullptr; }));
  service.Send(Pack(RemoveView{car.id}));
  service.Send(Pack(MakeView{car}));
  using namespace std::chrono;  // real time: Ann's window is minimised, so the game's clock has stopped
  for (const auto end = steady_clock::now() + milliseconds(200); steady_clock::now() < end;) service.Step();
  app.Step();
  app.Step();
  ASSERT_TRUE(ann.View(car.id));
  int place = 0;
  for (const uint32_t number : {1000u, UINT32_MAX, 0u}) service.Send(Pack(Stream{car.id, number, 0, {++place}}));
  EXPECT_TRUE(until([&] { return GhostOf(ann, car.id)->place == place; })) << "the highest number isn't the last";
}

TEST_F(Rooms, TheClientSurvivesAnyMessage) {
  SetMinLogLevel(LogLevel::Error);
  const RoomPlayer ann{1, "ann", "Ann"}, bob{2, "bob", "Bob"};
  const RoomView car{2001, 2, "ghost"};
  Babble babble({Pack(Challenge{"x"}), Pack(Welcome{"local"}), Pack(Answer{RoomRequest::Join, Refusal::Full}),
                 Pack(RoomList{.whole = true, .more = true, .rooms = {{"QRST", 1, 16}}}),
                 Pack(Joined{.name = "QRST", .number = 1, .master = 1, .players = {ann, bob}, .views = {car}}),
                 Pack(Left{"QRST"}), Pack(PlayerJoined{bob}), Pack(PlayerLeft{2, 1, false}),
                 Pack(PropertiesChanged{{{"a", 1}}}), Pack(PlayerChanged{2, "B", {{"a", 1}}}), Pack(TimeReply{0, 5, 2}),
                 Pack(RoomEvent{1, {}, To::All}), Pack(MakeView{car}), Pack(RemoveView{2001}),
                 Pack(Call{2001, "Honk", {1}, To::All, 2}), Pack(Stream{2001, 1, 0, {1}}),
                 Pack(DataReply{{{1, true, {{"a", 1}}}}})});
  FakeService fakeService;
  Player player;
  const auto connect = [&](uint16_t port) { player.Connect({"127.0.0.1", port, "v1", "ann", "Ann", NewSigningKey()}); };
  connect(fakeService.Port());
  for (int said = 0; said < 100'000; fakeService.Step(), app.Step()) {
    player.JoinRoom("QRST");  // clients only enter a room that they have asked for
    for (int i = 0; i < 500 && fakeService.Send(babble.Next()); ++i) ++said;
    if (player.GetState() == RoomClient::State::Offline) connect(fakeService.Port());
  }
  EXPECT_LT(player.Views().size(), 3000u) << "invented cars have to disappear with their room";
  connect(server.Port());
  ASSERT_TRUE(Until([&] { return player.GetState() == RoomClient::State::Connected; }));
  Create(player, "QRST");
}

// The transport keeps messages for which an earlier one is missing, and reserves memory for all fragments that a
// message claims to have.
TEST_F(Rooms, StrangersCannotFillTheMemory) {
  const std::unique_ptr<ENetHost, decltype(&enet_host_destroy)> host(enet_host_create(nullptr, 2, linkChannels, 0, 0),
                                                                     enet_host_destroy);
  ENetAddress address{0, server.Port()};
  enet_address_set_host_ip(&address, "127.0.0.1");
  ENetEvent event;
  const auto happens = [&](ENetEventType type) {
    return Until([&] { return enet_host_service(host.get(), &event, 0) > 0 && event.type == type; }, 4);
  };
  ENetPeer* stranger = enet_host_connect(host.get(), &address, linkChannels, 0);
  ASSERT_TRUE(happens(ENET_EVENT_TYPE_CONNECT));
  const int before = SystemReadings::Now().usedMemoryMiB;
  ENetProtocol claim{};
  claim.header.command = uint8_t(ENET_PROTOCOL_COMMAND_SEND_FRAGMENT) | ENET_PROTOCOL_COMMAND_FLAG_ACKNOWLEDGE;
  claim.sendFragment.dataLength = ENET_HOST_TO_NET_16(1);
  claim.sendFragment.totalLength = ENET_HOST_TO_NET_32(1);
  claim.sendFragment.fragmentCount = ENET_HOST_TO_NET_32(ENET_PROTOCOL_MAXIMUM_FRAGMENT_COUNT);
  ENetPacket* letter = enet_packet_create("x", 1, ENET_PACKET_FLAG_RELIABLE);
  for (uint16_t message = 1; message <= 1000; ++message) {
    claim.sendFragment.startSequenceNumber = ENET_HOST_TO_NET_16(message);
    enet_peer_queue_outgoing_command(stranger, &claim, letter, 0, 1);
  }
  enet_host_flush(host.get());
  Wait(0.5);
  EXPECT_LT(SystemReadings::Now().usedMemoryMiB, before + 50);

  stranger = enet_host_connect(host.get(), &address, linkChannels, 0);
  ASSERT_TRUE(happens(ENET_EVENT_TYPE_CONNECT));
  ++stranger->channels[0].outgoingReliableSequenceNumber;  // the first message never comes
  for (int i = 0; i < 3000; ++i) SendPacket(stranger, "x", true);
  EXPECT_TRUE(happens(ENET_EVENT_TYPE_DISCONNECT));
}

// Whoever forges the sender of a packet can't confirm the connection that it asks for.
TEST_F(Rooms, UnconfirmedConnectionsKeepNobodyOut) {
  constexpr size_t fromEach = 400;
  ENetAddress address{0, server.Port()};
  enet_address_set_host_ip(&address, "127.0.0.1");
  for (int i = 13; i > 0; --i) {  // the last one is also the player's own address
    ENetAddress sender{};
    enet_address_set_host_ip(&sender, fmt::format("127.0.0.{}", i).c_str());
    const std::unique_ptr<ENetHost, decltype(&enet_host_destroy)> host(
        enet_host_create(&sender, fromEach, linkChannels, 0, 0), enet_host_destroy);
    for (size_t k = 0; k < fromEach; ++k) {
      enet_host_connect(host.get(), &address, linkChannels, 0);
      if (k % 100 != 99) continue;
      enet_host_flush(host.get());
      Wait(0.01);
    }
  }
  ConnectPlayer("ann");
}

// The transport stops reading at an empty packet.
TEST_F(Rooms, EmptyPacketsKeepNobodyOut) {
  const std::unique_ptr<ENetHost, decltype(&enet_host_destroy)> host(enet_host_create(nullptr, 1, linkChannels, 0, 0),
                                                                     enet_host_destroy);
  ENetAddress address{0, server.Port()};
  enet_address_set_host_ip(&address, "127.0.0.1");
  const ENetBuffer nothing{};
  for (int i = 0; i < 100; ++i) enet_socket_send(host->socket, &address, &nothing, 1);
  enet_host_connect(host.get(), &address, linkChannels, 0);
  enet_host_flush(host.get());
  server.Step(0.1f);
  ENetEvent event;
  EXPECT_GT(enet_host_service(host.get(), &event, 100), 0);
}

TEST_F(Rooms, AServiceThatCannotStartFreesItsPort) {
  const uint16_t port = RoomServer({}).Port();
  EXPECT_ANY_THROW(RoomServer({.port = port, .dataRules = {{.path = "notes/*"}}, .dataFile = Files::DataFolder()}));
  EXPECT_NO_THROW(RoomServer({.port = port}));
}

// A message may claim more bytes than it brings. What is behind them would be sent back to the stranger.
TEST_F(Rooms, StrangersCannotReadTheMemory) {
  const std::string zeros(1000, '\0');
  const std::unique_ptr<ENetPacket, decltype(&enet_packet_destroy)> packet(
      enet_packet_create(nullptr, zeros.size(), ENET_PACKET_FLAG_RELIABLE), enet_packet_destroy);
  EXPECT_EQ(std::string(reinterpret_cast<const char*>(packet->data), packet->dataLength), zeros);
}

TEST_F(Rooms, SplitRoomListsArriveAsOne) {
  std::vector<std::unique_ptr<Player>> makers;
  for (int i = 0; i < 3; ++i) {
    makers.push_back(ConnectPlayer("maker" + std::to_string(i)));
    makers.back()->CreateRoom(
        {.maxPlayers = 255, .lobbyProperties = {"x"}, .properties = {{"x", std::string(14'000, 'x')}}});
    ASSERT_TRUE(Until([&] { return makers.back()->Room() != nullptr; }));
  }
  const auto bob = ConnectPlayer("bob");
  std::optional<size_t> whole;  // size of the complete list; an update about the last room may come before or after it
  bob->roomsListed.Add([&](const RoomList& list) {
    if (list.whole) whole = list.rooms.size();
  });
  bob->EnterLobby();
  EXPECT_TRUE(Until([&] { return whole.has_value(); }));
  EXPECT_EQ(whole, 3u);
}
