#include "engine/platform/Input.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include "engine/platform/Window.h"
#include "engine/scene/App.h"

using namespace engine;

namespace {

// Sends events as the window does. Presses, releases and scrolling are reported in the next frame.
struct WindowInput : testing::Test {
  TestApp app;
  void SetUp() override { ASSERT_EQ(SDL_Init(SDL_INIT_EVENTS), 0); }
  void Send(SDL_Event event) {
    ASSERT_EQ(SDL_PushEvent(&event), 1);
    Input::ReadWindow();
  }
  void MoveAxis(Uint8 axis, Sint16 value, SDL_JoystickID pad = 0) {
    SDL_Event event{};
    event.caxis.type = SDL_CONTROLLERAXISMOTION;
    event.caxis.which = pad;
    event.caxis.axis = axis;
    event.caxis.value = value;
    Send(event);
  }
  void Touch(Uint32 type, SDL_FingerID finger, float x, float y) {
    SDL_Event event{};
    event.tfinger.type = type;
    event.tfinger.fingerId = finger;
    event.tfinger.x = x;
    event.tfinger.y = y;
    Send(event);
  }
};

}  // namespace

TEST_F(WindowInput, AClickWithinOneFrameIsReleasedInTheNext) {
  for (const Uint32 type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP, SDL_MOUSEMOTION}) {
    SDL_Event event{};
    event.type = type;
    if (type == SDL_MOUSEMOTION)
      event.motion.x = 50;
    else
      event.button.button = SDL_BUTTON_LEFT;
    ASSERT_EQ(SDL_PushEvent(&event), 1);
  }
  Input::ReadWindow();
  app.Step();
  EXPECT_TRUE(Input::PointerPressed());
  app.Step();
  EXPECT_TRUE(Input::PointerReleased());
  EXPECT_FALSE(Input::PointerHeld());
  EXPECT_EQ(Input::PointerPosition().x, 0) << "where the button was pressed";
  app.Step();
  EXPECT_EQ(Input::PointerPosition().x, 50);
}

TEST_F(WindowInput, QuickClicksCountOnASlowComputer) {
  int clicks = 0;
  const auto run = [&](std::initializer_list<bool> changes) {
    for (const bool down : changes) Input::SetPointer(0, vec2(0), down);
    for (int frame = 0; frame < 4; ++frame) {
      app.Step();
      clicks += Input::PointerReleased();
    }
    return std::exchange(clicks, 0);
  };
  EXPECT_EQ(run({true}), 0);
  EXPECT_EQ(run({false, true, false}), 2) << "the second click began and ended within a frame";
  EXPECT_EQ(run({true, false, true, false, true, false}), 1) << "clicks while the program hangs";
}

TEST_F(WindowInput, DrivingKeysGoByPositionAndOthersByLetter) {
  struct Case {
    SDL_Scancode position;
    SDL_Keycode letter;
    const char* name;
  };
  constexpr SDL_Keycode cyrillicS = 0x441;
  const Case cases[] = {{SDL_SCANCODE_W, SDLK_z, "W"},          // French
                        {SDL_SCANCODE_SEMICOLON, SDLK_m, "M"},  // French
                        {SDL_SCANCODE_Z, SDLK_w, "Z"},          // French
                        {SDL_SCANCODE_C, cyrillicS, "C"},
                        {SDL_SCANCODE_LEFT, SDLK_LEFT, "Left"}};
  for (const Case& each : cases) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym = {.scancode = each.position, .sym = each.letter};
    Send(event);
    EXPECT_TRUE(Input::Held(each.name)) << each.name;
  }
}

TEST_F(WindowInput, GamepadsSteerAndNavigateMenus) {
  constexpr Sint16 fullDeflection = 32767;
  const struct {
    Uint8 axis;
    Sint16 value;
    const char *key, *axisName;
    float expected;
  } cases[] = {{SDL_CONTROLLER_AXIS_LEFTX, fullDeflection, "Pad Stick Right", "Horizontal", 1},
               {SDL_CONTROLLER_AXIS_LEFTX, -fullDeflection, "Pad Stick Left", "Horizontal", -1},
               {SDL_CONTROLLER_AXIS_LEFTY, -fullDeflection, "Pad Stick Up", "Vertical", 1},
               {SDL_CONTROLLER_AXIS_LEFTY, fullDeflection, "Pad Stick Down", "Vertical", -1},
               {SDL_CONTROLLER_AXIS_TRIGGERLEFT, fullDeflection, "Pad LT", "Vertical", 0},
               {SDL_CONTROLLER_AXIS_TRIGGERRIGHT, fullDeflection, "Pad RT", "Vertical", 0}};
  for (const auto& c : cases) {
    MoveAxis(c.axis, c.value);
    app.Step();
    MoveAxis(c.axis, fullDeflection / 20, 1);  // a second gamepad that nobody uses
    EXPECT_TRUE(Input::Held(c.key)) << c.key;
    EXPECT_NEAR(Input::Axis(c.axisName), c.expected, 0.01f) << c.key;
    MoveAxis(c.axis, fullDeflection / 20);  // a released stick never returns exactly to its centre
    app.Step();
    app.Step();
    EXPECT_FALSE(Input::Held(c.key)) << c.key;
    EXPECT_EQ(Input::Axis(c.axisName), 0) << c.key;
  }
  for (const auto& [button, key] : {std::pair(SDL_CONTROLLER_BUTTON_A, "Pad A"),
                                    {SDL_CONTROLLER_BUTTON_START, "Pad Start"},
                                    {SDL_CONTROLLER_BUTTON_RIGHTSHOULDER, "Pad RB"},
                                    {SDL_CONTROLLER_BUTTON_DPAD_LEFT, "Pad Left"}}) {
    SDL_Event event{};
    event.cbutton.type = SDL_CONTROLLERBUTTONDOWN;
    event.cbutton.button = Uint8(button);
    Send(event);
    EXPECT_TRUE(Input::Held(key)) << key;
  }
}

TEST_F(WindowInput, TracksEachFingerSeparately) {
  const vec2 size = Window::Size();
  Touch(SDL_FINGERDOWN, 70, 0.25f, 0.25f);
  Touch(SDL_FINGERDOWN, 90, 0.75f, 0.5f);
  app.Step();
  EXPECT_TRUE(Input::PointerPressed(1) && Input::PointerPressed(2));
  EXPECT_EQ(Input::PointerPosition(1), size * vec2(0.25f, 0.75f));
  EXPECT_EQ(Input::PointerPosition(2), size * vec2(0.75f, 0.5f));
  Touch(SDL_FINGERUP, 70, 0.25f, 0.25f);
  Touch(SDL_FINGERMOTION, 90, 0.5f, 0.5f);
  app.Step();
  EXPECT_TRUE(Input::PointerReleased(1) && Input::PointerHeld(2));
  EXPECT_EQ(Input::PointerPosition(2), size * 0.5f);
  Touch(SDL_FINGERDOWN, 95, 0, 0);
  app.Step();
  EXPECT_TRUE(Input::PointerHeld(1)) << "the pointer of the lifted finger can be reused";
  Touch(SDL_FINGERUP, 95, 0, 0);
  Touch(SDL_FINGERDOWN, 96, 0.5f, 0);
  app.Step();
  EXPECT_TRUE(Input::PointerReleased(1) && Input::PointerPressed(3)) << "but not in the same frame";
}

TEST_F(WindowInput, HandlesScrollingTheBackKeyAndMinimising) {
  SDL_Event wheel{};
  wheel.wheel.type = SDL_MOUSEWHEEL;
  wheel.wheel.preciseY = -2;
  Send(wheel);
  app.Step();
  EXPECT_EQ(Input::Scroll(), -2);
  int back = 0;
  Input::back.Add([&] { ++back; });
  Input::SetKey("Escape", true);
  for (int frame = 0; frame < 3; ++frame) app.Step();
  EXPECT_EQ(back, 1) << "raised once per press";
  EXPECT_EQ(Input::Scroll(), 0);
  SDL_Event window{};
  window.window.type = SDL_WINDOWEVENT;
  for (const auto& [event, paused] : {std::pair(SDL_WINDOWEVENT_MINIMIZED, true), {SDL_WINDOWEVENT_RESTORED, false}}) {
    window.window.event = Uint8(event);
    Send(window);
    EXPECT_EQ(App::Paused(), paused);
  }
}
