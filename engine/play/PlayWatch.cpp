#include "engine/play/PlayWatch.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <stdexcept>
#include <utility>
#include <vector>

namespace engine {

namespace {

struct Fault {
  std::string text;
  float patience;
};

struct Watcher {
  PlayWatch::Options options;
  void (*check)(float passed);
  float passed = 0;                             // seconds since the last check
  std::map<std::string, float> faultDurations;  // in seconds, by fault
  std::map<std::string, Fault> faults{};        // found by this check
};

std::vector<Watcher>& Watchers() {
  static std::vector<Watcher> watchers;
  return watchers;
}
Watcher* current = nullptr;

void Note(const std::string& what, const std::string& fault, float patience) {
  current->faults[what] = {fault, patience == PlayWatch::defaultPatience ? current->options.patience : patience};
}

}  // namespace

PlayWatch::PlayWatch(Options options, void (*check)(float passed)) { Watchers().push_back({options, check}); }

void PlayWatch::CheckAll(float seconds) {
  // Longer frames count as this many seconds: on a slow machine, too, a fault has to last for several frames.
  constexpr float longestCounted = 1 / 30.f;
  for (Watcher& watcher : Watchers()) {
    watcher.passed += std::min(seconds, longestCounted);
    if (off || watcher.passed < watcher.options.every) continue;
    const float passed = std::exchange(watcher.passed, 0.f);
    current = &watcher;
    watcher.faults.clear();
    watcher.check(passed);
    std::erase_if(watcher.faultDurations, [&](const auto& entry) { return !watcher.faults.contains(entry.first); });
    std::string report;
    for (const auto& [what, fault] : watcher.faults) {
      float& duration = watcher.faultDurations[what];
      duration += passed;
      if (duration > fault.patience) report += (report.empty() ? "" : "; ") + fault.text;
    }
    if (!report.empty()) throw std::runtime_error(report);
  }
}

void ReportFault(const std::string& fault, float patience) { Note(fault, fault, patience); }

void Expect(const std::string& what, const std::string& shown, const std::string& expected, float patience) {
  if (shown != expected)
    Note(what, fmt::format("{}: the player sees \"{}\" for \"{}\"", what, shown, expected), patience);
}
void Expect(const std::string& what, bool shown, bool expected, float patience) {
  Expect(what, std::string(shown ? "yes" : "no"), std::string(expected ? "yes" : "no"), patience);
}
void Expect(const std::string& what, int shown, int expected, float patience) {
  Expect(what, std::to_string(shown), std::to_string(expected), patience);
}

}  // namespace engine
