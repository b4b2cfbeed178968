#include "engine/platform/Watchdog.h"

#include <dlfcn.h>
#include <execinfo.h>
#include <pthread.h>
#include <signal.h>

#include <atomic>
#include <fstream>
#include <optional>

#include "engine/base/LogFilter.h"
#include "engine/base/Time.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

constexpr int mostFrames = 48;
constexpr auto watchEvery = std::chrono::milliseconds(50), answerWithin = std::chrono::milliseconds(200);
static_assert(watchEvery < answerWithin, "no stack would ever be logged");

std::atomic<double> lastFrame = 0;  // real seconds; 0: none yet
std::atomic<float> threshold = 0;   // seconds
std::atomic<int> resting = 0;
pthread_t mainThread;

void* frames[mostFrames];
std::atomic<int> frameCount = 0;

// Runs on the main thread, wherever that is: it may only note the addresses.
void NoteFrames(int) { frameCount = ::backtrace(frames, mostFrames); }

std::string MainThreadStack() {
  frameCount = 0;
  ::pthread_kill(mainThread, SIGURG);  // nobody else uses it, and by itself it does no harm
  for (auto waited = watchEvery; !frameCount && waited < answerWithin; waited += watchEvery)
    std::this_thread::sleep_for(watchEvery);
  return NamesOfFrames({frames, size_t(frameCount)});
}

bool BelowDebugger() {
  constexpr std::string_view tracer = "TracerPid:";  // followed by 0 where there is none
  std::ifstream status("/proc/self/status");
  for (std::string line; std::getline(status, line);)
    if (line.starts_with(tracer)) return std::atoi(line.c_str() + tracer.size()) != 0;
  return false;
}

void Watch() {
  for (bool told = false;; std::this_thread::sleep_for(watchEvery)) {
    const double since = lastFrame;
    const bool stands = since > 0 && !resting && Time::RealNow() - since > double(threshold);
    if (stands && !told && !BelowDebugger())
      LogError("[Watchdog] no frame for {:.1f} s. The main thread is in\n{}", float(threshold), MainThreadStack());
    told = stands;
  }
}

const AtFrame frame(FramePhase::Begin, [] {
  const double now = Time::RealNow(), before = lastFrame.exchange(now);
  const float took = float(now - before);
  if (threshold > 0 && before > 0 && took > threshold) Watchdog::stalled.Raise(took);
});

}  // namespace

Event<float> Watchdog::stalled;

void Watchdog::Start(float seconds) {
  if (threshold.exchange(seconds) > 0) return;
  mainThread = ::pthread_self();
  void* first[1];
  ::backtrace(first, 1);  // loads what it needs, which a signal handler may not
  struct sigaction action{};
  action.sa_handler = NoteFrames;
  action.sa_flags = SA_RESTART;
  ::sigaction(SIGURG, &action, nullptr);
  App::pausing.Add([](bool paused) {
    static std::optional<Rest> pause;
    if (paused)
      pause.emplace();
    else
      pause.reset();
  });
  std::thread(Watch).detach();
}

Watchdog::Rest::Rest() { ++resting; }
// What took long inside is no stall.
Watchdog::Rest::~Rest() {
  lastFrame = Time::RealNow();  // first: the watching thread would see a frame that is long past
  --resting;
}

}  // namespace engine
