#include "engine/platform/Input.h"

#include <SDL.h>

#include <set>

#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

struct Pointer {
  vec2 position{0};
  bool held = false, before = false, pressed = false, released = false;
  bool letGo = false;  // before the press was seen: it ends a frame later
};

std::set<std::string> held, pressed, pressedNext;
std::set<std::string> letGo, letGoNext;  // in the frame of their press: they stay held until it was seen
std::set<std::string> taken;             // answered already: they count again at their next press
Pointer all[Input::pointers];
std::map<SDL_FingerID, int> fingers;
std::map<int, SDL_JoystickID> pushedBy;  // by axis: the pad that has moved it last
float scrolled = 0, scrolledNext = 0, idle = 0;
bool padPressed = false;

// In the order of SDL_GameControllerButton.
constexpr const char* padButtons[] = {"Pad A",     "Pad B",     "Pad X",    "Pad Y",    "Pad Back",
                                      "Pad Guide", "Pad Start", "Pad LS",   "Pad RS",   "Pad LB",
                                      "Pad RB",    "Pad Up",    "Pad Down", "Pad Left", "Pad Right"};
static_assert(std::size(padButtons) == SDL_CONTROLLER_BUTTON_DPAD_RIGHT + 1);
// What its stick and triggers press when they are moved far.
constexpr const char* padPushes[] = {"Pad Stick Left", "Pad Stick Right", "Pad Stick Up",
                                     "Pad Stick Down", "Pad LT",          "Pad RT"};

// They close a window. `Input::back` is raised by the first two only: with nothing open it leads out of the game.
constexpr const char* backKeys[] = {"Escape", "AC Back", "Pad B"};

// A key is called by its letter, on every keyboard. W A S D are meant by their place, and so is all that a keyboard
// writes in another script than the Latin one.
const char* NameOf(const SDL_Keysym& key) {
  const auto steers = [](std::string_view name) {
    return name.size() == 1 && std::string_view("WASD").find(name) != std::string_view::npos;
  };
  const char *letter = SDL_GetKeyName(key.sym), *place = SDL_GetScancodeName(key.scancode);
  const bool latin = key.sym < 0x80 || key.sym & SDLK_SCANCODE_MASK;
  return *place && (!latin || steers(letter) || steers(place)) ? place : letter;
}

// How far a pad pushes an axis. A misspelt name throws: it would never move.
float& PadAxisNamed(const std::string& axis) {
  static std::map<std::string, float> axes{{"Horizontal", 0}, {"Vertical", 0}, {"Tilt", 0}};
  if (const auto known = axes.find(axis); known != axes.end()) return known->second;
  throw std::invalid_argument("there is no axis " + axis);
}

vec2 FromTopLeft(float x, float y) { return {x, float(Window::Size().y) - y}; }

void Handle(const SDL_Event& e) {
  const vec2 size = Window::Size();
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
        Input::SetPointer(0, FromTopLeft(float(e.motion.x), float(e.motion.y)), all[0].held && !all[0].letGo);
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
    case SDL_FINGERUP: {
      if (!fingers.count(e.tfinger.fingerId)) {
        int place = 1;  // 0 is the mouse
        while (place < Input::pointers - 1 && all[place].held) ++place;
        fingers[e.tfinger.fingerId] = place;
      }
      Input::SetPointer(fingers[e.tfinger.fingerId], FromTopLeft(e.tfinger.x * size.x, e.tfinger.y * size.y),
                        e.type != SDL_FINGERUP);
      if (e.type == SDL_FINGERUP) fingers.erase(e.tfinger.fingerId);
      return;
    }
    case SDL_CONTROLLERDEVICEADDED:
      SDL_GameControllerOpen(e.cdevice.which);  // all of them: he may take another one
      return;
    case SDL_CONTROLLERDEVICEREMOVED:
      SDL_GameControllerClose(SDL_GameControllerFromInstanceID(e.cdevice.which));
      return;
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
      if (e.cbutton.button < std::size(padButtons))
        Input::SetKey(padButtons[e.cbutton.button], e.type == SDL_CONTROLLERBUTTONDOWN);
      return;
    case SDL_CONTROLLERAXISMOTION: {
      constexpr float atRest = 0.12f;               // a stick that nobody touches may show as much
      constexpr float pulled = 0.3f;                // a trigger counts as pressed from here on
      constexpr float pushed = 0.6f, freed = 0.4f;  // a stick counts as a key from the first on, until the second
      const float value = float(e.caxis.value) / 32767, quiet = std::abs(value) < atRest ? 0 : value;
      if (quiet != 0) pushedBy[e.caxis.axis] = e.caxis.which;
      if (pushedBy[e.caxis.axis] != e.caxis.which) return;  // another pad lies there, and is never quite still
      // A stick pushed far also counts as a key, for menus.
      const auto push = [](const char* key, float by) { Input::SetKey(key, by > (Input::Held(key) ? freed : pushed)); };
      if (e.caxis.axis == SDL_CONTROLLER_AXIS_LEFTX) {
        Input::SetAxis("Horizontal", quiet);
        push("Pad Stick Left", -quiet);
        push("Pad Stick Right", quiet);
      }
      if (e.caxis.axis == SDL_CONTROLLER_AXIS_LEFTY) {
        Input::SetAxis("Vertical", -quiet);
        push("Pad Stick Up", -quiet);
        push("Pad Stick Down", quiet);
      }
      if (e.caxis.axis == SDL_CONTROLLER_AXIS_TRIGGERLEFT) Input::SetKey("Pad LT", value > pulled);
      if (e.caxis.axis == SDL_CONTROLLER_AXIS_TRIGGERRIGHT) Input::SetKey("Pad RT", value > pulled);
      return;
    }
    default:
      return;
  }
}

// Presses count for the whole frame after they came.
const AtFrame turn(
    FramePhase::Input,
    [] {
      for (const std::string& key : letGo) held.erase(key);
      letGo = std::exchange(letGoNext, {});
      pressed = std::exchange(pressedNext, {});
      scrolled = std::exchange(scrolledNext, 0.f);
      idle = held.empty() ? idle + Time::unscaledDelta : 0;
      for (Pointer& p : all) {
        if (p.letGo && p.before) p.held = p.letGo = false;
        p.pressed = p.held && !p.before;
        p.released = !p.held && p.before;
        p.before = p.held;
      }
      if (pressed.count("Escape") || pressed.count("AC Back")) Input::back.Raise();
    },
    -200);  // before all that asks for them

}  // namespace

Event<> Input::back;
Event<const std::string&> Input::typed;

bool Input::Held(const std::string& key) { return held.count(key) && !taken.count(key); }
bool Input::Pressed(const std::string& key) { return pressed.count(key) && !taken.count(key); }
bool Input::BackPressed() { return std::any_of(std::begin(backKeys), std::end(backKeys), Pressed); }

void Input::TakeBack(bool take) {
  taken.clear();
  if (take) taken.insert(std::begin(backKeys), std::end(backKeys));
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
bool Input::PointerHeld(int p) { return all[p].held; }
bool Input::PointerPressed(int p) { return all[p].pressed; }
bool Input::PointerReleased(int p) { return all[p].released; }
vec2 Input::PointerPosition(int p) { return all[p].position; }
float Input::Scroll() { return scrolled; }
float Input::Idle() { return idle; }
bool Input::ByPad() { return padPressed; }

void Input::SetKey(const std::string& key, bool down) {
  if (down) {
    padPressed = key.starts_with("Pad ");
    letGo.erase(key);
    letGoNext.erase(key);
    if (!held.insert(key).second) return;
    pressedNext.insert(key);
    taken.erase(key);
  } else if (pressedNext.count(key))
    letGoNext.insert(key);
  else
    held.erase(key);
}
void Input::SetAxis(const std::string& name, float value) { PadAxisNamed(name) = value; }
void Input::SetPointer(int pointer, vec2 position, bool down) {
  Pointer& p = all[pointer];
  p.position = position;
  idle = 0;
  p.letGo = !down && p.held && !p.before;
  if (!p.letGo) p.held = down;
}
void Input::AddScroll(float steps) { scrolledNext += steps; }

void Input::ReadWindow() {
  SDL_Event e;
  while (SDL_PollEvent(&e)) Handle(e);
}

}  // namespace engine
