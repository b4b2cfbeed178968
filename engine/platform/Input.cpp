#include "engine/platform/Input.h"

#include <SDL.h>

#include <set>

#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

struct Pointer {
  vec2 position{0}, newest{0};  // in this frame, and where it is by now
  bool held = false, pressed = false, released = false;
  // Where it was pressed and released since. Each frame reports one of these changes, so that no quick click is lost.
  std::vector<vec2> changes;

  bool HeldNow() const { return held != (changes.size() % 2 != 0); }  // after all `changes`
};

// Names with "Next" collect what has happened since the last frame, and count in the next one.
std::set<std::string> held, pressed, pressedNext;
std::set<std::string> lateRelease, lateReleaseNext;  // pressed and released within a frame: stay held for one frame
std::set<std::string> handled;                       // ignored until they are pressed again
Pointer allPointers[Input::maxPointers];
std::map<SDL_FingerID, int> fingers;
std::map<int, SDL_JoystickID> lastPad;  // by axis: the gamepad that moved it last
float scrolled = 0, scrolledNext = 0, idle = 0;
bool padPressed = false;

// In the order of SDL_GameControllerButton.
constexpr const char* padButtons[] = {"Pad A",     "Pad B",     "Pad X",    "Pad Y",    "Pad Back",
                                      "Pad Guide", "Pad Start", "Pad LS",   "Pad RS",   "Pad LB",
                                      "Pad RB",    "Pad Up",    "Pad Down", "Pad Left", "Pad Right"};
static_assert(std::size(padButtons) == SDL_CONTROLLER_BUTTON_DPAD_RIGHT + 1);
// Keys that count as pressed when a stick or a trigger is moved far enough.
constexpr const char* padPushes[] = {"Pad Stick Left", "Pad Stick Right", "Pad Stick Up",
                                     "Pad Stick Down", "Pad LT",          "Pad RT"};

// Keys that close a window. Only the first two raise `Input::back`, which leads out of the game if no window is open.
constexpr const char* backKeys[] = {"Escape", "AC Back", "Pad B"};

// Keys are named after their letter on any keyboard layout. W, A, S and D are named after their position instead, and
// so are all keys with letters of non-Latin scripts.
const char* NameOf(const SDL_Keysym& key) {
  const auto steers = [](std::string_view name) {
    return name.size() == 1 && std::string_view("WASD").find(name) != std::string_view::npos;
  };
  const char *letter = SDL_GetKeyName(key.sym), *place = SDL_GetScancodeName(key.scancode);
  const bool latin = key.sym < 0x80 || key.sym & SDLK_SCANCODE_MASK;
  const bool byPosition = !latin || steers(letter) || steers(place);
  return byPosition && *place ? place : letter;
}

// The position of a gamepad axis. Throws if the name is misspelt, since such an axis would never move.
float& PadAxisNamed(const std::string& axis) {
  static std::map<std::string, float> axes{{"Horizontal", 0}, {"Vertical", 0}, {"Tilt", 0}};
  if (const auto known = axes.find(axis); known != axes.end()) return known->second;
  throw std::invalid_argument("there is no axis " + axis);
}

bool IsPointer(int pointer, bool Pointer::* state) {
  return pointer == Input::anyPointer ? std::ranges::any_of(allPointers, state) : allPointers[pointer].*state;
}

vec2 FromTopLeft(float x, float y) { return {x, float(Window::Size().y) - y}; }

void HandleFinger(const SDL_TouchFingerEvent& finger) {
  if (!fingers.count(finger.fingerId)) {
    int pointer = 1;  // 0 is the mouse
    // A pointer that was lifted in this frame isn't free yet: its release has still to be reported.
    while (pointer < Input::maxPointers - 1 && (allPointers[pointer].held || !allPointers[pointer].changes.empty()))
      ++pointer;
    fingers[finger.fingerId] = pointer;
  }
  const vec2 size = Window::Size();
  const bool lifted = finger.type == SDL_FINGERUP;
  Input::SetPointer(fingers[finger.fingerId], FromTopLeft(finger.x * size.x, finger.y * size.y), !lifted);
  if (lifted) fingers.erase(finger.fingerId);
}

void HandleAxis(const SDL_ControllerAxisEvent& e) {
  constexpr float deadZone = 0.12f;         // sticks report up to this much when nobody touches them
  constexpr float triggerPressedAt = 0.3f;  // from here on, a trigger counts as pressed
  // For menus, a stick also counts as a key. The key is released later than it is pressed, so that it doesn't flicker.
  constexpr float stickPressedAt = 0.6f, stickReleasedAt = 0.4f;
  const float value = float(e.value) / 32767, deflection = std::abs(value) < deadZone ? 0 : value;
  if (deflection != 0) lastPad[e.axis] = e.which;
  if (lastPad[e.axis] != e.which) return;  // ignores a gamepad that isn't in use, and whose sticks drift
  const auto push = [](const char* key, float by) {
    Input::SetKey(key, by > (Input::Held(key) ? stickReleasedAt : stickPressedAt));
  };
  if (e.axis == SDL_CONTROLLER_AXIS_LEFTX) {
    Input::SetAxis("Horizontal", deflection);
    push("Pad Stick Left", -deflection);
    push("Pad Stick Right", deflection);
  }
  if (e.axis == SDL_CONTROLLER_AXIS_LEFTY) {
    Input::SetAxis("Vertical", -deflection);
    push("Pad Stick Up", -deflection);
    push("Pad Stick Down", deflection);
  }
  if (e.axis == SDL_CONTROLLER_AXIS_TRIGGERLEFT) Input::SetKey("Pad LT", value > triggerPressedAt);
  if (e.axis == SDL_CONTROLLER_AXIS_TRIGGERRIGHT) Input::SetKey("Pad RT", value > triggerPressedAt);
}

void Handle(const SDL_Event& e) {
  switch (e.type) {
    case SDL_QUIT:
      return App::Quit();
    case SDL_APP_LOWMEMORY:
      return App::lowMemory.Raise();
    case SDL_WINDOWEVENT:
      if (e.window.event == SDL_WINDOWEVENT_MINIMIZED || e.window.event == SDL_WINDOWEVENT_HIDDEN) App::SetPaused(true);
      if (e.window.event == SDL_WINDOWEVENT_RESTORED || e.window.event == SDL_WINDOWEVENT_SHOWN) App::SetPaused(false);
      if (e.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) App::SetFocused(true);
      if (e.window.event == SDL_WINDOWEVENT_FOCUS_LOST) App::SetFocused(false);
      return;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
      if (!e.key.repeat) Input::SetKey(NameOf(e.key.keysym), e.type == SDL_KEYDOWN);
      return;
    case SDL_TEXTINPUT:
      return Input::typed.Raise(e.text.text);
    case SDL_MOUSEMOTION:
      if (e.motion.which != SDL_TOUCH_MOUSEID)
        Input::SetPointer(0, FromTopLeft(float(e.motion.x), float(e.motion.y)), allPointers[0].HeldNow());
      return;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      if (e.button.which != SDL_TOUCH_MOUSEID && e.button.button == SDL_BUTTON_LEFT)
        Input::SetPointer(0, FromTopLeft(float(e.button.x), float(e.button.y)), e.type == SDL_MOUSEBUTTONDOWN);
      return;
    case SDL_MOUSEWHEEL:
      return Input::AddScroll(e.wheel.preciseY);
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
      return HandleFinger(e.tfinger);
    case SDL_CONTROLLERDEVICEADDED:
      SDL_GameControllerOpen(e.cdevice.which);  // all of them, since the player may switch to another one
      return;
    case SDL_CONTROLLERDEVICEREMOVED:
      SDL_GameControllerClose(SDL_GameControllerFromInstanceID(e.cdevice.which));
      return;
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
      if (e.cbutton.button < std::size(padButtons))
        Input::SetKey(padButtons[e.cbutton.button], e.type == SDL_CONTROLLERBUTTONDOWN);
      return;
    case SDL_CONTROLLERAXISMOTION:
      return HandleAxis(e.caxis);
    default:
      return;
  }
}

// Keys that were pressed since the last frame count as Pressed() throughout this one.
const AtFrame updateInput(
    FramePhase::Input,
    [] {
      for (const std::string& key : lateRelease) held.erase(key);
      lateRelease = std::exchange(lateReleaseNext, {});
      pressed = std::exchange(pressedNext, {});
      scrolled = std::exchange(scrolledNext, 0.f);
      idle = held.empty() ? idle + Time::unscaledDelta : 0;
      for (Pointer& p : allPointers) {
        const bool changed = !p.changes.empty();
        p.position = changed ? p.changes.front() : p.newest;
        if (changed) {
          p.changes.erase(p.changes.begin());
          p.held = !p.held;
        }
        p.pressed = changed && p.held;
        p.released = changed && !p.held;
      }
      if (pressed.count("Escape") || pressed.count("AC Back")) Input::back.Raise();
    },
    -200);  // before all code that reads input

}  // namespace

Event<> Input::back;
Event<const std::string&> Input::typed;

bool Input::Held(const std::string& key) { return held.count(key) && !handled.count(key); }
bool Input::Pressed(const std::string& key) { return pressed.count(key) && !handled.count(key); }
bool Input::BackPressed() { return std::any_of(std::begin(backKeys), std::end(backKeys), Pressed); }

void Input::ConsumeBack(bool consume) {
  handled.clear();
  if (consume) handled.insert(std::begin(backKeys), std::end(backKeys));
}

bool Input::IsKey(const std::string& name) {
  return Contains(padButtons, name) || Contains(padPushes, name) || SDL_GetKeyFromName(name.c_str()) != SDLK_UNKNOWN;
}

float Input::Axis(const std::string& name) {
  const bool across = name == "Horizontal";
  const auto any = [](const char* a, const char* b, const char* c) {
    return Held(a) || Held(b) || Held(c) ? 1.f : 0.f;
  };
  const float keys = across ? any("Right", "D", "Pad Right") - any("Left", "A", "Pad Left")
                            : any("Up", "W", "Pad Up") - any("Down", "S", "Pad Down");
  return glm::clamp(keys + PadAxis(name), -1.f, 1.f);
}

float Input::PadAxis(const std::string& name) { return PadAxisNamed(name); }

vec3 Input::Tilt() { return {PadAxis("Tilt"), 0, 0}; }

bool Input::HasTouch() { return SDL_GetNumTouchDevices() > 0; }
bool Input::PointerHeld(int p) { return IsPointer(p, &Pointer::held); }
bool Input::PointerPressed(int p) { return IsPointer(p, &Pointer::pressed); }
bool Input::PointerReleased(int p) { return IsPointer(p, &Pointer::released); }
vec2 Input::PointerPosition(int p) { return allPointers[p].position; }
float Input::Scroll() { return scrolled; }
float Input::Idle() { return idle; }
bool Input::LastKeyWasGamepad() { return padPressed; }

void Input::SetKey(const std::string& key, bool down) {
  if (down) {
    padPressed = key.starts_with("Pad ");
    const bool releaseWasDue = lateRelease.erase(key) + lateReleaseNext.erase(key) > 0;
    const bool wasHeld = !held.insert(key).second;
    if (wasHeld && !releaseWasDue) return;
    pressedNext.insert(key);
    handled.erase(key);
  } else if (pressedNext.count(key))
    lateReleaseNext.insert(key);
  else
    held.erase(key);
}
void Input::SetAxis(const std::string& name, float value) { PadAxisNamed(name) = value; }
void Input::SetPointer(int pointer, vec2 position, bool down) {
  Pointer& p = allPointers[pointer];
  p.newest = position;
  idle = 0;
  if (down == p.HeldNow()) return;
  constexpr size_t maxChanges = 3;  // a release and another click: many clicks while the program hangs count as one
  if (p.changes.size() < maxChanges)
    p.changes.push_back(position);
  else
    p.changes.pop_back();  // has the same effect, as two changes cancel each other out
}
void Input::AddScroll(float steps) { scrolledNext += steps; }

void Input::ReadWindow() {
  SDL_Event e;
  while (SDL_PollEvent(&e)) Handle(e);
}

}  // namespace engine
