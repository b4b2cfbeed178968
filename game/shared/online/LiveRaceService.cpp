#include "game/shared/online/LiveRaceService.h"

#include <thread>

#include "engine/base/Format.h"
#include "engine/platform/Files.h"
#include "engine/platform/Program.h"
#include "engine/scene/App.h"
#include "game/Game.h"
#include "services/Settings.h"

using services::rooms::RoomServer;

namespace {

constexpr const char* thisMachine = "127.0.0.1";
constexpr int playersOfScripts = 4000;                  // all from this machine
constexpr float stepPatience = 0.02f;                   // seconds that a service waits for a message
constexpr const char* portOfScripts = "ROVANTA_ROOMS";  // told to the programs that a script starts

LiveRaceService ReadAddress(const std::string& text) {
  const size_t colon = text.rfind(':');
  const std::string port = colon == std::string::npos ? text : text.substr(colon + 1);
  const int64_t number = ParseWhole(port).value_or(0);
  if (number <= 0 || number > 65535) throw std::runtime_error("no address of a room service: " + text);
  const std::string host = colon == std::string::npos ? thisMachine : text.substr(0, colon);
  return {host == "localhost" ? thisMachine : host, uint16_t(number)};
}

// Options of game/main.cpp. Such a service ends by itself, and gives way to one that somebody starts by hand.
std::vector<std::string> ForGames(uint16_t port) { return {"--rooms", std::to_string(port), "--idle", "end"}; }

// A service that was started by hand keeps this file locked.
std::filesystem::path LockPlace(uint16_t port) { return Files::SharedFolder() / fmt::format("rooms-{}.lock", port); }

void ServeGames(const RoomServer::Settings& settings) {
  constexpr double keptWhileEmpty = 240;  // seconds; the help in game/main.cpp tells players
  // Other services of games ask the same at the same time, and none may take them for one that was started by hand.
  const auto isFree = [&] {
    return FileLock(LockPlace(settings.port), FileLock::Wait::No, FileLock::Share::Yes).Held();
  };
  if (!isFree()) return;
  RoomServer server(settings);
  while (server.EmptyFor() < keptWhileEmpty && isFree()) server.Step(stepPatience);
}

// Tries again for some seconds, in which a service of games gives way.
void Insist(const std::function<void()>& work) {
  constexpr double patience = 5;
  const double end = Time::RealNow() + patience;
  while (true) {
    try {
      return work();
    } catch (const std::exception&) {
      if (Time::RealNow() > end) throw;
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
  }
}

[[noreturn]] void ServeUntilKilled(const RoomServer::Settings& settings) {
  std::optional<FileLock> lock;
  Insist([&] {
    lock.emplace(LockPlace(settings.port), FileLock::Wait::No);
    if (!lock->Held()) throw std::runtime_error(fmt::format("another service runs at port {} already", settings.port));
  });
  std::optional<RoomServer> server;
  Insist([&] { server.emplace(settings); });
  Log("[LiveRaceService] serves rooms at {}:{} until you press Ctrl+C", settings.address, settings.port);
  while (true) server->Step(stepPatience);
}

std::unique_ptr<Program>& ServiceOfThisScript() {
  static std::unique_ptr<Program> service;
  return service;
}

// Several scripts may run on one machine: each has a service of its own, which ends with it. Only for programs that
// have the variable `portOfScripts`; it is empty until the first service is started.
LiveRaceService OfThisScript() {
  static bool startsIt = false;  // the script's other programs only use it
  std::unique_ptr<Program>& service = ServiceOfThisScript();
  const std::string known = std::getenv(portOfScripts);
  // A passing server finds a free port; it is gone before the service starts there.
  const uint16_t port = known.empty() ? RoomServer({}).Port() : ReadAddress(known).port;
  startsIt = startsIt || known.empty();
  if (startsIt && (!service || service->Ended())) service = std::make_unique<Program>(ForGames(port));
  ::setenv(portOfScripts, std::to_string(port).c_str(), 1);
  return {thisMachine, port};
}

}  // namespace

LiveRaceService LiveRaceService::Need(const std::string& region) {
  if (std::getenv(portOfScripts)) return OfThisScript();
  const LiveRaceService service = ReadAddress(services::Settings::Need("rooms.regions." + region));
  // One that runs already keeps the port, and the new one ends at once.
  if (service.host == thisMachine) Program::StartAlone(ForGames(service.port));
  return service;
}

void LiveRaceService::ServeOnlyThisRun() { ::setenv(portOfScripts, "", 0); }
void LiveRaceService::EndOfThisRun() { ServiceOfThisScript().reset(); }

// All other properties of a room can only be set by its master.
std::vector<services::rooms::PropertyRule> LiveRaceService::Rules() {
  using Right = services::rooms::PropertyRule::Right;
  return {{requestPrefix, Right::OwnName}, {racePrefix, Right::ClaimOfView}};
}

int LiveRaceService::Serve(const std::string& address, std::vector<services::rooms::DataRule> rules, bool forGames) {
  try {
    const LiveRaceService at = ReadAddress(address);
    const std::filesystem::path data = Files::SharedFolder() / fmt::format("social-{}.db", at.port);
    RoomServer::Settings settings{at.host, at.port, Rules(), std::move(rules), data};
    settings.mostOfAddress = services::Settings::Get("rooms.mostOfAddress", settings.mostOfAddress);
    if (std::getenv(portOfScripts)) settings.mostOfAddress = playersOfScripts;
    if (!forGames) ServeUntilKilled(settings);
    ServeGames(settings);
    return 0;
  } catch (const std::exception& error) {
    LogError("[LiveRaceService] {}", error.what());
    return 1;
  }
}
