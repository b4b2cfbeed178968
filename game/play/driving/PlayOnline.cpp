// Steps for play scripts with several players:
//   beside FILE          starts another player, who plays that script in real time, as if on another machine
//   ready                that player reports that its script has come this far …
//   beside ready [60s]   … and this player waits for it
//   ready both [60s]     also waits until this player has come to `beside ready`, so that both go on at the same time,
//                        however slow the machine is
//   beside code          types the code of the match or city in which the other player was at its last `ready`
//   beside kill          kills the program of the player that was started last
//   beside done [60s]    waits until all other players have finished, and fails if one of them has failed
//   line delay 0.15 jitter 0.05 loss 0.05    worsens this player's connection; seconds, and a fraction
//   line cut 10s         interrupts the connection; each `line` resets what earlier ones have set
//   service restarts 3s  kills the room service that all players use, and restarts it after 3 s
#include <fstream>

#include "engine/platform/Files.h"
#include "engine/platform/Input.h"
#include "engine/platform/Program.h"
#include "engine/play/PlayScript.h"
#include "game/Game.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/shared/online/LiveRaceService.h"
#include "services/rooms/RoomClient.h"
#include "services/rooms/RoomLink.h"

namespace {

struct OtherPlayer {
  std::unique_ptr<Program> program;
  std::string folder;
  int timesReady = 0;  // `ready` steps that this player has waited for
};
std::vector<OtherPlayer> others;

std::string ReadyFile(const std::string& folder, int times) { return fmt::format("{}/ready{}", folder, times); }
std::string AnswerTo(const std::string& readyFile) { return readyFile + "-seen"; }

void StartBeside(const std::string& script) {
  LiveRaceService::GetOrStart("");  // one service for all players
  const std::string folder = Files::DataFolder().string() + "-beside" + std::to_string(others.size() + 1);
  const std::string shared = folder + "-machine";  // its XDG_DATA_HOME, which players on the same machine share
  std::filesystem::remove_all(folder);
  std::filesystem::remove_all(shared);
  const std::string seed = std::to_string(others.size() + 2);  // this player uses 1
  const char* dataHome = std::getenv("XDG_DATA_HOME");
  const std::string ownDataHome = dataHome ? dataHome : "";
  ::setenv("XDG_DATA_HOME", shared.c_str(), 1);
  others.push_back({std::make_unique<Program>(std::vector<std::string>{"--data", folder, "--script", script, "--pace",
                                                                       "real", "--picture", "none", "--seed", seed}),
                    folder});
  if (dataHome)
    ::setenv("XDG_DATA_HOME", ownDataHome.c_str(), 1);
  else
    ::unsetenv("XDG_DATA_HOME");
}

// Once all other players are ready, answers them and returns true.
bool MeetOthers() {
  const auto isReady = [](const OtherPlayer& other) {
    return std::filesystem::exists(ReadyFile(other.folder, other.timesReady));
  };
  if (!std::all_of(others.begin(), others.end(), isReady)) return false;
  for (OtherPlayer& other : others) {
    std::ofstream(AnswerTo(ReadyFile(other.folder, other.timesReady)));
    ++other.timesReady;
  }
  return true;
}

bool OthersAreDone() {
  bool done = true;
  for (const auto& other : others) {
    const std::optional<int> exitCode = other.program->Ended();
    if (exitCode.value_or(0) != 0) throw std::runtime_error("another player could not go on");
    done = done && exitCode;
  }
  return done;
}

const PlayVerb besideVerb("beside", [](PlayStep& step) {
  const std::string& what = step.Argument(1);
  if (what == "done") return step.WaitFor(OthersAreDone(), step.Seconds().value_or(60));
  if (what == "ready") return step.WaitFor(MeetOthers(), step.Seconds().value_or(60));
  if (what == "kill") {
    others.pop_back();  // ~Program() kills it
    return true;
  }
  if (what == "code") {
    const OtherPlayer& last = others.at(others.size() - 1);
    Input::typed.Raise(Files::Read(ReadyFile(last.folder, last.timesReady - 1)).value());
    return true;
  }
  StartBeside(what);
  return true;
});

const PlayVerb readyVerb("ready", [](PlayStep& step) {
  static int times = 0;
  const std::string file = ReadyFile(Files::DataFolder().string(), times);
  if (step.frame == 0) {
    step.frame = 1;
    const auto* room = VKX_PhotonManager::Rooms().Room();
    if (!room && QvPhotonManager::Instance) room = QvPhotonManager::Instance->Rooms().Room();
    std::ofstream(file + "~") << (room ? room->name : "");
    std::filesystem::rename(file + "~", file);  // so that it is complete once it exists
  }
  const bool both = step.words.size() > 1 && step.words[1] == "both";
  if (both && !step.WaitFor(std::filesystem::exists(AnswerTo(file)), step.Seconds().value_or(60))) return false;
  ++times;
  return true;
});

const PlayVerb serviceVerb("service", [](PlayStep& step) {
  if (step.Argument(1) != "restarts") throw std::runtime_error("a service can only restart");
  LiveRaceService::KillLocal();  // in every frame, because the game starts a new service as soon as it reconnects
  if (step.spent < step.Seconds().value_or(0)) return false;
  LiveRaceService::GetOrStart("");
  return true;
});

const PlayVerb lineVerb("line", [](PlayStep& step) {
  services::rooms::RoomLink::Conditions conditions;
  if (step.Argument(1) == "cut")
    conditions.cutUntil = Time::RealNow() + double(step.Seconds().value_or(10));
  else
    for (size_t i = 1; i < step.words.size(); i += 2) {
      const double value = std::stod(step.Argument(i + 1));
      if (step.words[i] == "delay")
        conditions.delay = value;
      else if (step.words[i] == "jitter")
        conditions.jitter = value;
      else if (step.words[i] == "loss")
        conditions.loss = value;
      else
        throw std::runtime_error("a line has no " + step.words[i]);
    }
  services::rooms::RoomLink::SimulateConditions(conditions);
  return true;
});

}  // namespace
