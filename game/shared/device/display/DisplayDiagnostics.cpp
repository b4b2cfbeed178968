#include "game/shared/device/display/DisplayDiagnostics.h"

#include "engine/base/Format.h"
#include "game/shared/device/display/DisplayContextService.h"

namespace StandardModules::UI::Orientation {
namespace {

constexpr double settleDelay = 0.5;      // seconds without a change
constexpr double resizeLogPause = 0.15;  // seconds, at least, between log lines for changes of the size alone

}  // namespace

void DisplayDiagnostics::SetEnabled(bool on) {
  enabled = on;
  previous.reset();
  settling = false;
}

void DisplayDiagnostics::Reset() {
  SetEnabled(false);
  sequence = 0;
}

int DisplayDiagnostics::AutoFlags() {
  const Screen::Permissions allowed = Screen::Allowed();
  return int(allowed.portrait) | int(allowed.portraitUpsideDown) << 1 | int(allowed.landscapeLeft) << 2 |
         int(allowed.landscapeRight) << 3;
}

void DisplayDiagnostics::Log(std::string_view source, const std::string& detail) {
  if (!enabled) return;
  using Service = DisplayContextService;
  const auto size = [](vec2 v) { return fmt::format("{}x{}", v.x, v.y); };
  const ScreenArea safe = Screen::SafeArea();
  const Scene* scene = Scene::Active();
  engine::Log(
      "{}",
      Format("[DisplayDiag] seq={0} t={1:F3} frame={2} source={3}", ++sequence, Time::RealNow(), Time::frame, source) +
          " kind=event scene=" + (scene ? scene->name : "") + " " +
          Format("context={0} foldable={1} ", Service::Current, Service::IsFoldable) +
          Format("expanded={0} sensor={1} ", Service::UseExpandedLayout, HeldOrientation()) +
          Format("engineOrientation={0} interface={1} ", Screen::Orientation(), Service::InterfaceOrientation) +
          Format("engineView={0} nativeView={1} ", size(Screen::Size()), size(Service::NativeViewSize)) +
          Format("safe={0} autoFlags={1}(P=1,PU=2,LL=4,LR=8) {2}",
                 fmt::format("({}, {}, {}, {})", safe.at.x, safe.at.y, safe.size.x, safe.size.y), AutoFlags(), detail));
}

void DisplayDiagnostics::Observe(bool geometryChanged) {
  if (!enabled || !DisplayContextService::IsFoldable) return;
  const Observation now{HeldOrientation(), Screen::Orientation(), AutoFlags()};
  const Observation before = previous.value_or(Observation{});
  const bool same = previous == now;
  const double time = Time::RealNow();
  previous = now;
  if (same && !geometryChanged) {
    if (!settling || time < settleAt) return;
    settling = false;
    return Log("settled", fmt::format("No observed display/sensor/rotation-setting changes for {}s", settleDelay));
  }
  settling = true;
  settleAt = time + settleDelay;
  if (same && time - lastObservation < resizeLogPause) return;
  Log("observed",
      Format("geometryChanged={0} previousSensor={1} ", geometryChanged, before.sensor) +
          Format("previousScreen={0} previousAutoFlags={1} nativeRevision={2}", before.screen, before.flags, 0));
  lastObservation = time;
}

}  // namespace StandardModules::UI::Orientation
