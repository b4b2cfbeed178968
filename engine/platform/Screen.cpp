#include "engine/platform/Screen.h"

#include "engine/platform/Device.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

using enum ScreenOrientation;

constexpr float longestWindow = 1600;     // pixels; larger screens of devices are scaled down
constexpr float aspectTolerance = 0.02f;  // largest difference between equal aspect ratios, as a fraction

struct State {
  ScreenOrientation deviceOrientation = Unknown, requested = AutoRotation, shown = LandscapeLeft;
  Screen::Permissions allowed;
  bool operator==(const State&) const = default;
};
State state;

bool IsUpright(ScreenOrientation orientation) { return orientation == Portrait || orientation == PortraitUpsideDown; }

float LongSide(vec2 size) { return std::max(size.x, size.y); }
float AspectRatio(vec2 size) { return LongSide(size) / std::max(std::min(size.x, size.y), 1.f); }

bool ShowsDevice() {
  const float aspect = AspectRatio(Device::Profile().screen);
  return Device::Profile().dotsPerInch > 0 && std::abs(AspectRatio(Screen::Size()) - aspect) < aspect * aspectTolerance;
}

bool MayShow(ScreenOrientation orientation) {
  const Screen::Permissions& allowed = state.allowed;
  return (orientation == Portrait && allowed.portrait) ||
         (orientation == PortraitUpsideDown && allowed.portraitUpsideDown) ||
         (orientation == LandscapeLeft && allowed.landscapeLeft) ||
         (orientation == LandscapeRight && allowed.landscapeRight);
}

ScreenOrientation Wanted() {
  if (state.requested != AutoRotation) return state.requested;
  if (MayShow(state.deviceOrientation)) return state.deviceOrientation;
  if (MayShow(state.shown)) return state.shown;
  for (const ScreenOrientation other : {LandscapeLeft, LandscapeRight, Portrait, PortraitUpsideDown})
    if (MayShow(other)) return other;
  return state.shown;
}

// Turns the picture as requested. A desktop window keeps its shape.
void TurnPicture() {
  if (state.deviceOrientation == Unknown) return;
  state.shown = Wanted();
  const ivec2 size = Screen::Size();
  if (IsUpright(state.shown) != Screen::IsPortrait()) Window::Resize({size.y, size.x});
}

const AtFrame watch(FramePhase::Begin, [] {
  struct Facts {
    ivec2 size;
    ScreenArea safe;
    float dotsPerInch, refreshRate;
    State state;
    bool operator==(const Facts&) const = default;
  };
  static std::optional<Facts> known;
  const Facts now{Screen::Size(), Screen::SafeArea(), Screen::DotsPerInch(), Screen::RefreshRate(), state};
  if (known == now) return;
  const bool first = !known;
  known = now;
  if (!first) Screen::changed.Raise();
});

}  // namespace

Event<> Screen::changed;

ivec2 Screen::Size() { return Window::Size(); }

// The profile contains the safe area for LandscapeLeft. When the device is upright, its top is what was on the left.
ScreenArea Screen::SafeArea() {
  const vec2 size = Size();
  if (!ShowsDevice()) return {vec2(0), size};
  const vec4 landscapeArea = Device::Profile().safeArea;  // left, bottom, right, top
  vec4 area = landscapeArea;
  if (IsPortrait()) area = {landscapeArea.y, 1 - landscapeArea.z, landscapeArea.w, 1 - landscapeArea.x};
  const bool turnedOver = state.shown == LandscapeRight || state.shown == PortraitUpsideDown;
  if (turnedOver) area = {1 - area.z, 1 - area.w, 1 - area.x, 1 - area.y};
  const vec2 low = glm::round(vec2(area.x, area.y) * size), high = glm::round(vec2(area.z, area.w) * size);
  return {low, high - low};
}

float Screen::DotsPerInch() {
  if (!ShowsDevice()) return 0;
  return Device::Profile().dotsPerInch * LongSide(Size()) / LongSide(Device::Profile().screen);
}
float Screen::RefreshRate() { return Device::Profile().refreshRate; }

ScreenOrientation Screen::Orientation() {
  if (IsUpright(state.shown) == IsPortrait()) return state.shown;
  return IsPortrait() ? Portrait : LandscapeLeft;  // the window has another shape
}
ScreenOrientation Screen::DeviceOrientation() { return state.deviceOrientation; }
void Screen::RequestOrientation(ScreenOrientation wanted) {
  state.requested = wanted;
  TurnPicture();
}
Screen::Permissions Screen::Allowed() { return state.allowed; }
void Screen::Allow(Permissions permissions) {
  state.allowed = permissions;
  TurnPicture();
}

bool Screen::ShowDevice(std::string_view name, ScreenOrientation held) {
  if (!Device::Use(name)) return false;
  const vec2 screen = Device::Profile().screen;
  Window::Resize(glm::round(screen * std::min(1.f, longestWindow / LongSide(screen))));
  state.shown = LandscapeLeft;
  TurnDevice(held);
  return true;
}
void Screen::TurnDevice(ScreenOrientation held) {
  state.deviceOrientation = held;
  TurnPicture();
}

}  // namespace engine
