#include "engine/platform/Screen.h"

#include "engine/platform/Device.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

struct Facts {
  ivec2 size;
  ScreenArea safe;
  float dotsPerInch, refreshRate;
  bool operator==(const Facts&) const = default;
};

const AtFrame watch(FramePhase::Begin, [] {
  static std::optional<Facts> known;
  const Facts now{Screen::Size(), Screen::SafeArea(), Screen::DotsPerInch(), Screen::RefreshRate()};
  if (known == now) return;
  const bool first = !known;
  known = now;
  if (!first) Screen::changed.Raise();
});

}  // namespace

Event<> Screen::changed;

ivec2 Screen::Size() { return Window::Size(); }

ScreenArea Screen::SafeArea() {
  const vec4 shares = Device::Profile().safeArea;  // left, bottom, right, top
  const vec2 low(shares.x, shares.y), high(shares.z, shares.w), size = Size();
  return {low * size, (high - low) * size};
}

float Screen::DotsPerInch() { return Device::Profile().dotsPerInch; }
float Screen::RefreshRate() { return Device::Profile().refreshRate; }

ScreenOrientation Screen::Orientation() {
  return Size().x < Size().y ? ScreenOrientation::Portrait : ScreenOrientation::LandscapeLeft;
}

}  // namespace engine
