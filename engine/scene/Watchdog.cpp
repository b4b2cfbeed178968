#include "engine/scene/Watchdog.h"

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

constexpr int maxStackFrames = 48;
constexpr auto frameCheckInterval = std::chrono::milliseconds(50), stackTimeout = std::chrono::milliseconds(200);
static_assert(frameCheckInterval < stackTimeout, "no stack would ever be logged");

std::atomic<double> lastFrame = 0;  // real seconds; 0: none yet
std::atomic<float> threshold = 0;   // seconds
std::atomic<int> activePauses = 0;
pthread_t mainThread;

void* stackFrames[maxStackFrames];
std::atomic<int> stackFrameCount = 0;

// A signal handler that interrupts the main thread anywhere, so it may only record addresses.
void RecordStack(int) { stackFrameCount = ::backtrace(stackFrames, maxStackFrames); }

std::string MainThreadStack() {
  stackFrameCount = 0;
  ::pthread_kill(mainThread, SIGURG);  // not used for anything else, and ignored by default
  for (auto waited = frameCheckInterval; !stackFrameCount && waited < stackTimeout; waited += frameCheckInterval)
    std::this_thread::sleep_for(frameCheckInterval);
  return NamesOfFrames({stackFrames, size_t(stackFrameCount)});
}

bool HasDebugger() {
  constexpr std::string_view tracer = "TracerPid:";  // followed by 0 if there is no debugger
  std::ifstream status("/proc/self/status");
  for (std::string line; std::getline(status, line);)
    if (line.starts_with(tracer)) return std::atoi(line.c_str() + tracer.size()) != 0;
  return false;
}

void Watch() {
  for (bool reported = false;; std::this_thread::sleep_for(frameCheckInterval)) {
    const double since = lastFrame;
    const bool isStalled = since > 0 && !activePauses && Time::RealNow() - since > double(threshold);
    if (isStalled && !reported && !HasDebugger())
      LogError("[Watchdog] no frame for {:.1f} s. The main thread is in\n{}", float(threshold), MainThreadStack());
    reported = isStalled;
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
  const bool alreadyRunning = threshold.exchange(seconds) > 0;
  if (alreadyRunning) return;
  mainThread = ::pthread_self();
  void* first[1];
  ::backtrace(first, 1);  // loads a library on the first call, which a signal handler must not do
  struct sigaction action{};
  action.sa_handler = RecordStack;
  action.sa_flags = SA_RESTART;
  ::sigaction(SIGURG, &action, nullptr);
  App::pausing.Add([](bool paused) {
    static std::optional<Pause> pause;
    if (paused)
      pause.emplace();
    else
      pause.reset();
  });
  std::thread(Watch).detach();
}

Watchdog::Pause::Pause() { ++activePauses; }
// Time spent inside doesn't count as a stall.
Watchdog::Pause::~Pause() {
  lastFrame = Time::RealNow();  // before `activePauses` changes, otherwise the other thread would see an old frame
  --activePauses;
}

}  // namespace engine
