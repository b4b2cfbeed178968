#include "engine/play/PlayScript.h"

#include <fstream>

#include "engine/base/DateTime.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/platform/Window.h"
#include "engine/play/PlayWatch.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

using VerbFunction = bool (*)(PlayStep&);
std::map<std::string, VerbFunction>& Verbs() {
  static std::map<std::string, VerbFunction> verbs;
  return verbs;
}

std::vector<std::string> Split(const std::string& text) {
  std::vector<std::string> words;
  size_t start = text.find_first_not_of(' ');
  while (start != std::string::npos) {
    const char closing = text[start] == '"' ? '"' : ' ';
    const size_t end = std::min(text.find(closing, start + 1), text.size());
    words.push_back(text.substr(start, end - start));
    start = text.find_first_not_of(' ', end + 1);
  }
  return words;
}

// A '#' inside quotes doesn't begin a comment.
std::string WithoutComment(const std::string& line) {
  bool quoted = false;
  for (size_t i = 0; i < line.size(); ++i) {
    if (line[i] == '"') quoted = !quoted;
    if (line[i] == '#' && !quoted) return line.substr(0, i);
  }
  return line;
}

// NAME.2.play starts an hour after NAME.play.
DateTime StartTime(const std::filesystem::path& file) {
  const std::string runSuffix = file.stem().extension().string();  // ".2"
  const int runsBefore = runSuffix.size() > 1 ? std::max(std::atoi(runSuffix.c_str() + 1) - 1, 0) : 0;
  return DateTime(2026, 1, 5, 12, 0, 0).AddHours(runsBefore);
}

}  // namespace

std::string WithoutQuote(const std::string& word) { return word.starts_with('"') ? word.substr(1) : word; }

PlayVerb::PlayVerb(const char* verb, bool (*function)(PlayStep&)) {
  if (!Verbs().emplace(verb, function).second) throw std::logic_error(fmt::format("two steps are called \"{}\"", verb));
}

PlayStep::PlayStep(int number, std::string line) : number(number), text(std::move(line)), words(Split(text)) {}

const std::string& PlayStep::Argument(size_t word) const {
  if (words.size() <= word) throw std::runtime_error("something is missing");
  return words[word];
}

std::optional<float> PlayStep::Seconds() const {
  float value;
  char unit, more;
  if (std::sscanf(words.back().c_str(), "%f%c%c", &value, &unit, &more) == 2 && unit == 's') return value;
  return std::nullopt;
}

// Real time must have run out, too: some things take the same time however fast the frames run.
bool PlayStep::WaitFor(bool done, float timeout) const {
  using namespace std::chrono;
  if (!done && spent > timeout && steady_clock::now() - began > duration<float>(timeout))
    throw std::runtime_error("waited in vain");
  return done;
}

PlayScript::PlayScript(const std::filesystem::path& file, std::filesystem::path shots) : shots(std::move(shots)) {
  playing = true;
  std::ifstream in(file);
  if (!in) throw std::runtime_error("cannot read " + file.string());
  int number = 0;
  for (std::string text; std::getline(in, text);) {
    PlayStep step(++number, WithoutComment(text));
    if (!step.words.empty()) steps.push_back(std::move(step));
  }
  Time::SetFakeUtc(StartTime(file).Ticks());
  while (!steps.empty() && steps[0].words[0] == "day") {
    Verbs().at("day")(steps[0]);
    steps.pop_front();
  }
  if (!steps.empty() && steps[0].words[0] == "show") App::firstScene = "";
}

void PlayScript::Fail(const std::exception& fault) {
  LogError("[Play] line {}: {}: {}", steps.front().number, steps.front().text, fault.what());
  picture = "failed.png";
  failed = true;
  steps.clear();
}

bool PlayScript::Step(float seconds) {
  // A deterministic run has a fake clock, which advances the date by itself.
  if (!App::deterministic) Time::SetFakeUtc(Time::UtcNow() + TimeSpan::Seconds(double(seconds)).ticks);
  try {
    if (!steps.empty()) PlayWatch::CheckAll(seconds);
  } catch (const std::exception& fault) {
    Fail(fault);
  }
  while (picture.empty() && !steps.empty()) {
    PlayStep& step = steps.front();
    try {
      const auto verb = Verbs().find(step.words[0]);
      if (verb == Verbs().end()) throw std::runtime_error("unknown step");
      if (step.began == std::chrono::steady_clock::time_point()) step.began = std::chrono::steady_clock::now();
      const bool finished = verb->second(step);
      if (!finished) {
        // Capped like the game's own time, so that animations have time to finish
        step.spent += std::min(seconds, Time::maxFrameTime);
        return true;
      }
    } catch (const std::exception& fault) {
      Fail(fault);
      return true;
    }
    Log("[Play] {}", step.text);
    picture = step.picture;
    steps.pop_front();
  }
  return !steps.empty() || !picture.empty();
}

// One frame in 15 is always drawn, for pictures that are built up over several frames.
bool PlayScript::NeedsDrawing() const {
  constexpr int drawnInterval = 15;
  return !onlyPictures || !picture.empty() || Time::frame % drawnInterval == 0;
}

void PlayScript::AfterFrame() {
  if (picture.empty()) return;
  std::filesystem::create_directories(shots);
  const Picture frame = Window::Read();
  const std::string file = picture.ends_with(".jpg") ? frame.Jpg(85) : frame.Png();
  std::ofstream out(shots / picture, std::ios::binary);
  picture.clear();
  if (!out.write(file.data(), std::streamsize(file.size())).flush()) {
    LogError("[Play] cannot write to {}", shots.string());
    failed = true;
  }
}

}  // namespace engine
