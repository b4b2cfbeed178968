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
constexpr int maxScriptPlayers = 4000;                       // all from this machine
constexpr float stepTimeout = 0.02f;                         // seconds that a service waits for a message
constexpr const char* scriptPortVariable = "ROVANTA_ROOMS";  // in the environment: port of the script's service

LiveRaceService ParseAddress(const std::string& text) {
  const size_t colon = text.rfind(':');
  const std::string port = colon == std::string::npos ? text : text.substr(colon + 1);
  const int64_t number = ParseInteger(port).value_or(0);
  if (number <= 0 || number > 65535) throw std::runtime_error("no address of a room service: " + text);
  const std::string host = colon == std::string::npos ? thisMachine : text.substr(0, colon);
  return {host == "localhost" ? thisMachine : host, uint16_t(number)};
}

// Command line options, see game/main.cpp. Such a service ends by itself, or when somebody starts one by hand.
std::vector<std::string> GameServiceArguments(uint16_t port) {
  return {"--rooms", std::to_string(port), "--idle", "end"};
}

// A service that was started by hand keeps this file locked.
std::filesystem::path LockPath(uint16_t port) { return Files::SharedFolder() / fmt::format("rooms-{}.lock", port); }

void ServeUntilIdle(const RoomServer::Settings& settings) {
  constexpr double maxIdleTime = 240;  // seconds
  // Whether a service that was started by hand takes over. Services like this one may check that at the same time.
  const auto isReplaced = [&] {
    return !FileLock(LockPath(settings.port), FileLock::Wait::No, FileLock::Share::Yes).Held();
  };
  if (isReplaced()) return;
  RoomServer server(settings);
  while (server.EmptyFor() < maxIdleTime && !isReplaced()) server.Step(stepTimeout);
}

// Retries for up to five seconds. A service that was started by a game ends in that time.
void Retry(const std::function<void()>& work) {
  constexpr double timeout = 5;  // seconds
  const double end = Time::RealNow() + timeout;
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
  Retry([&] {
    lock.emplace(LockPath(settings.port), FileLock::Wait::No);
    if (!lock->Held()) throw std::runtime_error(fmt::format("another service runs at port {} already", settings.port));
  });
  std::optional<RoomServer> server;
  Retry([&] { server.emplace(settings); });
  Log("[LiveRaceService] serves rooms at {}:{} until you press Ctrl+C", settings.address, settings.port);
  while (true) server->Step(stepTimeout);
}

std::unique_ptr<Program>& ScriptProcess() {
  static std::unique_ptr<Program> service;
  return service;
}

// Each script has a service of its own, which ends with it, because several scripts can run on one machine. The
// environment variable `scriptPortVariable` must exist; it is empty until the service is started.
LiveRaceService ScriptService() {
  static bool ownsService = false;  // the script's other programs only use the service
  std::unique_ptr<Program>& service = ScriptProcess();
  const std::string knownPort = std::getenv(scriptPortVariable);
  // A temporary server finds a free port, and is gone before the service starts there.
  const uint16_t port = knownPort.empty() ? RoomServer({}).Port() : ParseAddress(knownPort).port;
  if (knownPort.empty()) ownsService = true;
  if (ownsService && (!service || service->Ended())) service = std::make_unique<Program>(GameServiceArguments(port));
  ::setenv(scriptPortVariable, std::to_string(port).c_str(), 1);
  return {thisMachine, port};
}

}  // namespace

LiveRaceService LiveRaceService::GetOrStart(const std::string& region) {
  if (std::getenv(scriptPortVariable)) return ScriptService();
  const LiveRaceService service = ParseAddress(services::Settings::RequiredText("rooms.regions." + region));
  // If one is already running, it keeps the port, and the new one ends immediately.
  if (service.host == thisMachine) Program::StartDetached(GameServiceArguments(service.port));
  return service;
}

void LiveRaceService::KeepPrivate() { ::setenv(scriptPortVariable, "", /*overwrite*/ 0); }
void LiveRaceService::KillLocal() { ScriptProcess().reset(); }

// All other properties of a room can only be set by its master client.
std::vector<services::rooms::PropertyRule> LiveRaceService::Rules() {
  using Right = services::rooms::PropertyRule::Right;
  return {{requestPrefix, Right::OwnName}, {racePrefix, Right::ClaimOfView}};
}

int LiveRaceService::Serve(const std::string& address, std::vector<services::rooms::DataRule> dataRules,
                           bool forGames) {
  try {
    const LiveRaceService endpoint = ParseAddress(address);
    const std::filesystem::path dataFile = Files::SharedFolder() / fmt::format("social-{}.db", endpoint.port);
    RoomServer::Settings settings{endpoint.host, endpoint.port, Rules(), std::move(dataRules), dataFile};
    settings.mostOfAddress = services::Settings::Get("rooms.mostOfAddress", settings.mostOfAddress);
    if (std::getenv(scriptPortVariable)) settings.mostOfAddress = maxScriptPlayers;
    if (!forGames) ServeUntilKilled(settings);  // doesn't return
    ServeUntilIdle(settings);
    return 0;
  } catch (const std::exception& error) {
    LogError("[LiveRaceService] {}", error.what());
    return 1;
  }
}
