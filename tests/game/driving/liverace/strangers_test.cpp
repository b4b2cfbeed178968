#include "tests/game/driving/liverace/Strangers.h"

#include <gtest/gtest.h>

#include "engine/base/LogFilter.h"
#include "engine/scene/App.h"
#include "game/cards/online/SocialService.h"
#include "game/shared/online/LiveRaceService.h"
#include "services/rooms/RoomHall.h"

using namespace strangers;

namespace {

// A service in this program, with its own clock.
struct Service {
  RoomHall hall{LiveRaceService::Rules()};
  std::map<RoomHall::Peer, std::vector<std::string>> told;  // messages to each connected client
  RoomHall::Peer last = 0;
  double now = 0;

  Service() {
    hall.data = std::make_unique<SharedData>(SocialService::Rules(), "");
    hall.send = [this](RoomHall::Peer to, std::string_view bytes, RoomHall::Delivery) {
      if (told.contains(to)) told[to].emplace_back(bytes);
    };
    hall.drop = [this](RoomHall::Peer peer) { told.erase(peer); };
    hall.processorTime = [] { return std::clock_t(0); };  // otherwise players would have to wait on a busy machine
  }
  void Pass(double seconds) { hall.Step(now += seconds); }
};

struct HallLine : Line {
  Service& service;
  const RoomHall::Peer peer;
  HallLine(Service& service, RoomHall::Address address) : service(service), peer(++service.last) {
    service.told[peer];
    service.hall.Connected(peer, address);
  }
  ~HallLine() override {
    service.told.erase(peer);
    service.hall.Disconnected(peer);
  }
  void Send(const std::string& bytes) override {
    if (IsOpen()) service.hall.Received(peer, bytes);
  }
  std::vector<std::string> Fetch() override {
    if (IsOpen() && service.told[peer].empty()) service.Pass(0.02);
    return IsOpen() ? std::exchange(service.told[peer], {}) : std::vector<std::string>();
  }
  bool IsOpen() const override { return service.told.contains(peer); }
  double Now() const override { return service.now; }
};

}  // namespace

// bench/strangers does the same for longer, over the network.
TEST(Strangers, CannotDisturbOtherPlayers) {
  engine::SetMinLogLevel(engine::LogLevel::Error);  // the service logs why it drops each stranger
  constexpr int turns = 30;
  for (const Attack& attack : attacks) {
    SCOPED_TRACE(attack.name);
    const engine::TestApp app;
    Service service;
    const auto from = [&](RoomHall::Address address) {
      return [&service, address] { return std::make_unique<HallLine>(service, address); };
    };
    Player ann(from(1), "ann"), ben(from(1), "ben");
    std::vector<Stranger> all;
    for (int i = 0; i < 8; ++i) all.push_back({.dial = from(RoomHall::Address(2 + i)), .number = i});
    for (int turn = 0; turn < turns && !HasFailure(); ++turn) {
      for (Stranger& stranger : all) {
        stranger.turn = turn;
        attack.act(stranger);
      }
      service.Pass(0.1);
      if (turn % 10 == 9) EXPECT_EQ(MeetAndPlay(ann, ben, turn), "");
    }
    EXPECT_LT(std::max(ann.longest, ben.longest), 1);
  }
}
