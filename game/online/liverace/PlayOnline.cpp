// Steps for scripts that several players play together:
//   beside FILE          another player, in a program of his own, plays that script in real time
//   beside done [60s]    waits until all of them have ended, and fails when one of them did
//   line delay 0.15 jitter 0.05 loss 0.05    worsens this player's connection; seconds, and a share
//   line cut 10s
#include "engine/platform/Files.h"
#include "engine/platform/Program.h"
#include "engine/play/PlayScript.h"
#include "game/Game.h"
#include "game/online/liverace/LiveRaceService.h"
#include "services/rooms/RoomLink.h"

namespace {

std::vector<std::unique_ptr<Program>> others;

void StartBeside(const std::string& script) {
  LiveRaceService::Need("");  // one for all of them
  const std::string folder = Files::DataFolder().string() + "-beside" + std::to_string(others.size() + 1);
  std::filesystem::remove_all(folder);
  others.push_back(std::make_unique<Program>(std::vector<std::string>{"--data", folder, "--script", script, "--pace",
                                                                      "real", "--picture", "none", "--seed",
                                                                      std::to_string(others.size() + 2)}));
}

bool OthersAreDone() {
  bool done = true;
  for (const auto& other : others) {
    const std::optional<int> result = other->Ended();
    if (result.value_or(0) != 0) throw std::runtime_error("another player could not go on");
    done = done && result;
  }
  return done;
}

const PlayVerb besideVerb("beside", [](PlayStep& step) {
  if (step.Need(1) == "done") return step.OrGiveUp(OthersAreDone(), step.Seconds().value_or(60));
  StartBeside(step.Need(1));
  return true;
});

const PlayVerb lineVerb("line", [](PlayStep& step) {
  services::rooms::RoomLink::Weather weather;
  if (step.Need(1) == "cut")
    weather.cutUntil = Time::RealNow() + double(step.Seconds().value_or(10));
  else
    for (size_t i = 1; i + 1 < step.words.size(); i += 2) {
      const double value = std::stod(step.words[i + 1]);
      if (step.words[i] == "delay") weather.delay = value;
      if (step.words[i] == "jitter") weather.jitter = value;
      if (step.words[i] == "loss") weather.loss = value;
    }
  services::rooms::RoomLink::SetWeather(weather);
  return true;
});

}  // namespace
