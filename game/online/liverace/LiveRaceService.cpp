#include "game/online/liverace/LiveRaceService.h"

#include "engine/platform/Files.h"
#include "engine/platform/Program.h"
#include "engine/scene/App.h"
#include "game/Game.h"
#include "game/online/social/SocialService.h"
#include "services/Settings.h"

namespace {

constexpr const char* thisMachine = "127.0.0.1";
constexpr int playersOfScripts = 4000;                  // all from this machine
constexpr const char* portOfScripts = "ROVANTA_ROOMS";  // told to the programs that a script starts

LiveRaceService ReadAddress(const std::string& text) {
  const size_t colon = text.rfind(':');
  const std::string port = colon == std::string::npos ? text : text.substr(colon + 1);
  const int number = std::atoi(port.c_str());
  if (number <= 0 || number > 65535) throw std::runtime_error("no address of a room service: " + text);
  return {colon == std::string::npos ? thisMachine : text.substr(0, colon), uint16_t(number)};
}

std::unique_ptr<Program>& ServiceOfThisScript() {
  static std::unique_ptr<Program> service;
  return service;
}

// Several scripts may run on one machine: each has a service of its own, which ends with it.
LiveRaceService OfThisScript() {
  static bool startsIt = false;  // the script's other programs only use it
  std::unique_ptr<Program>& service = ServiceOfThisScript();
  const std::string known = std::getenv(portOfScripts);
  const uint16_t port = known.empty() ? services::rooms::RoomServer({}).Port() : ReadAddress(known).port;
  startsIt = startsIt || known.empty();
  if (startsIt && (!service || service->Ended()))
    service = std::make_unique<Program>(std::vector<std::string>{"--rooms", std::to_string(port)});
  ::setenv(portOfScripts, std::to_string(port).c_str(), 1);
  return {thisMachine, port};
}

}  // namespace

LiveRaceService LiveRaceService::Need(const std::string& region) {
  if (std::getenv(portOfScripts)) return OfThisScript();
  const LiveRaceService service = ReadAddress(services::Settings::Need("rooms.regions." + region));
  // One that runs already keeps the port, and the new one ends at once.
  if (service.host == thisMachine) Program::StartAlone({"--rooms", std::to_string(service.port)});
  return service;
}

void LiveRaceService::ServeOnlyThisRun() { ::setenv(portOfScripts, "", 0); }
void LiveRaceService::EndOfThisRun() { ServiceOfThisScript().reset(); }

std::vector<services::rooms::PropertyRule> LiveRaceService::Rules() {
  using Right = services::rooms::PropertyRule::Right;
  return {{"newUser-", Right::OwnName}, {"race_", Right::ClaimOfView}};
}

int LiveRaceService::Serve(const std::string& address) {
  try {
    const LiveRaceService at = ReadAddress(address);
    const std::filesystem::path data = Files::SharedFolder() / fmt::format("social-{}.db", at.port);
    services::rooms::RoomServer::Settings settings{at.host, at.port, Rules(), SocialService::Rules(), data};
    settings.mostOfAddress = services::Settings::Get("rooms.mostOfAddress", settings.mostOfAddress);
    if (std::getenv(portOfScripts)) settings.mostOfAddress = playersOfScripts;
    return services::rooms::ServeRooms(settings);
  } catch (const std::exception& error) {
    LogError("[LiveRaceService] {}", error.what());
    return 1;
  }
}
