// A load test of the online service. Two friends play while strangers attack it from eight addresses of this machine.
// Prints the friends' longest wait and the service's memory and file size. Fails if one of them is too high, or if the
// friends can't play.
//
//   bench/run strangers [seconds per attack, 120 by default] [part of an attack's name]
#include "tests/game/driving/liverace/Strangers.h"

#include <enet/enet.h>
#include <sys/wait.h>

#include <csignal>
#include <fstream>
#include <iostream>
#include <thread>

#include "engine/base/Time.h"
#include "engine/platform/Files.h"
#include "game/cards/online/SocialService.h"
#include "game/shared/online/LiveRaceService.h"
#include "services/rooms/RoomLink.h"
#include "services/rooms/RoomServer.h"

using namespace strangers;

namespace {

constexpr int strangersAtOnce = 8;
constexpr size_t maxConnections = 600;               // more than any attack opens from one address
constexpr double turnLength = 0.1;                   // seconds from one turn of a stranger to the next
constexpr double maxWait = 1;                        // seconds that a friend may wait at most
constexpr size_t maxMemory = 100, maxFileSize = 20;  // MB

uint16_t port = 0;

void Sleep(double seconds) { std::this_thread::sleep_for(std::chrono::duration<double>(seconds)); }

// The connections of one thread, all from one address.
struct Network {
  ENetHost* host;
  explicit Network(const std::string& address) {
    ENetAddress localAddress{};
    enet_address_set_host_ip(&localAddress, address.c_str());
    host = enet_host_create(&localAddress, maxConnections, linkChannels, 0, 0);
    if (!host) throw std::runtime_error("no network at " + address);
    host->maximumPacketSize = maxAnswerSize;
  }
  ~Network() { enet_host_destroy(host); }
  void Receive(uint32_t timeout);
};

struct NetLine : Line {
  std::shared_ptr<Network> network;
  ENetPeer* peer = nullptr;
  bool open = false;
  std::vector<std::string> received;

  explicit NetLine(std::shared_ptr<Network> all) : network(std::move(all)) {
    ENetAddress service{};
    enet_address_set_host_ip(&service, "127.0.0.1");
    service.port = port;
    peer = enet_host_connect(network->host, &service, linkChannels, 0);
    if (!peer) return;
    peer->data = this;
    open = true;
  }
  ~NetLine() override {
    if (!open) return;
    enet_host_flush(network->host);
    enet_peer_disconnect_now(peer, 0);
  }
  void Send(const std::string& bytes) override {
    if (open) SendPacket(peer, bytes, true);
    enet_host_flush(network->host);
  }
  std::vector<std::string> Fetch() override {
    network->Receive(received.empty() ? 2 : 0);
    return std::exchange(received, {});
  }
  bool IsOpen() const override { return open; }
  double Now() const override { return engine::Time::RealNow(); }
};

void Network::Receive(uint32_t timeout) {
  ENetEvent event;
  for (int found = enet_host_service(host, &event, timeout); found > 0; found = enet_host_service(host, &event, 0)) {
    auto* line = static_cast<NetLine*>(event.peer->data);
    if (event.type == ENET_EVENT_TYPE_DISCONNECT && line) line->open = false;
    if (event.type != ENET_EVENT_TYPE_RECEIVE) continue;
    if (line) line->received.emplace_back(reinterpret_cast<const char*>(event.packet->data), event.packet->dataLength);
    enet_packet_destroy(event.packet);
  }
}

Dial DialFrom(const std::string& address) {
  return [network = std::make_shared<Network>(address)] { return std::make_unique<NetLine>(network); };
}

// The service runs in a separate process, as it does in the game.
class Service {
 public:
  Service() {
    port = RoomServer({}).Port();  // a temporary server finds a free port
    process = fork();
    if (process == 0) _exit(LiveRaceService::Serve(std::to_string(port), SocialService::Rules()));
  }
  ~Service() {
    kill(process, SIGKILL);
    waitpid(process, nullptr, 0);
  }
  size_t Memory() const {  // MB, at its peak
    std::ifstream status(fmt::format("/proc/{}/status", process));
    for (std::string line; std::getline(status, line);)
      if (line.starts_with("VmHWM:")) return size_t(std::atol(line.c_str() + 6)) >> 10;
    return 0;
  }
  static size_t FileSize() {  // MB, with its journal
    size_t bytes = 0;
    for (const auto& entry : std::filesystem::directory_iterator(engine::Files::SharedFolder()))
      if (entry.is_regular_file()) bytes += entry.file_size();
    return bytes >> 20;
  }

 private:
  pid_t process = 0;
};

void RunAttack(const Attack& attack, int number, const std::atomic<bool>& stopped) {
  Stranger stranger{.dial = DialFrom(fmt::format("127.0.0.{}", 2 + number)), .number = number};
  while (!stopped) {
    const double began = engine::Time::RealNow();
    attack.act(stranger);
    ++stranger.turn;
    Sleep(std::max(0.0, turnLength - (engine::Time::RealNow() - began)));
  }
}

// Runs one attack. Returns whether the friends could play as usual, and the service stayed small.
bool Withstands(const Attack& attack, double seconds) {
  setenv("XDG_DATA_HOME", (std::filesystem::temp_directory_path() / fmt::format("strangers-{}", getpid())).c_str(), 1);
  std::filesystem::remove_all(engine::Files::SharedFolder());
  const Service service;
  Sleep(0.5);
  const Dial home = DialFrom("127.0.0.1");
  Player ann(home, "ann"), ben(home, "ben");
  std::atomic<bool> stopped = false;
  std::vector<std::thread> all;
  for (int i = 0; i < strangersAtOnce; ++i) all.emplace_back([&, i] { RunAttack(attack, i, stopped); });
  std::string error;
  int rounds = 0;
  for (const double end = engine::Time::RealNow() + seconds; engine::Time::RealNow() < end && error.empty(); ++rounds) {
    error = MeetAndPlay(ann, ben, rounds);
    Sleep(turnLength * 5);
  }
  if (!error.empty() && !(ann.isIn && ben.isIn)) error += ", whose line is lost";
  const double longestWait = std::max(ann.longest, ben.longest);
  const size_t memory = service.Memory(), file = Service::FileSize();
  stopped = true;
  for (std::thread& one : all) one.join();
  std::filesystem::remove_all(engine::Files::SharedFolder());
  fmt::print("{:40} {:4} rounds, longest wait {:.2f} s, memory {:3} MB, file {:2} MB {}\n", attack.name, rounds,
             longestWait, memory, file, error);
  std::cout.flush();
  return error.empty() && longestWait < maxWait && memory < maxMemory && file < maxFileSize;
}

}  // namespace

int main(int count, char** arguments) {
  const double seconds = count > 1 ? std::atof(arguments[1]) : 120;
  const std::string nameFilter = count > 2 ? arguments[2] : "";
  StartTransport();
  int tried = 0, withstood = 0;
  for (const Attack& attack : attacks)
    if (std::string_view(attack.name).find(nameFilter) != std::string_view::npos) {
      ++tried;
      withstood += Withstands(attack, seconds);
    }
  if (!tried || seconds <= 0) fmt::print(stderr, "use: bench/run strangers [SECONDS] [part of an attack's name]\n");
  return tried && seconds > 0 && withstood == tried ? 0 : 1;
}
