#include "engine/platform/Input.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include "engine/scene/App.h"

using namespace engine;

TEST(Input, AClickWithinOneFrameEndsThoughTheMouseMovesOn) {
  TestApp app;
  ASSERT_EQ(SDL_Init(SDL_INIT_EVENTS), 0);
  for (const Uint32 type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP, SDL_MOUSEMOTION}) {
    SDL_Event event{};
    event.type = type;
    if (type != SDL_MOUSEMOTION) event.button.button = SDL_BUTTON_LEFT;
    ASSERT_EQ(SDL_PushEvent(&event), 1);
  }
  Input::ReadWindow();
  app.Step();
  EXPECT_TRUE(Input::PointerPressed());
  app.Step();
  EXPECT_TRUE(Input::PointerReleased());
  EXPECT_FALSE(Input::PointerHeld());
}

TEST(Input, KeysThatSteerAreMeantByTheirPlaceAndOthersByTheirLetter) {
  struct Case {
    SDL_Scancode place;
    SDL_Keycode letter;
    const char* name;
  };
  constexpr SDL_Keycode cyrillicS = 0x441;
  const Case cases[] = {{SDL_SCANCODE_W, SDLK_z, "W"},          // French
                        {SDL_SCANCODE_SEMICOLON, SDLK_m, "M"},  // French
                        {SDL_SCANCODE_Z, SDLK_w, "Z"},          // French
                        {SDL_SCANCODE_C, cyrillicS, "C"},
                        {SDL_SCANCODE_LEFT, SDLK_LEFT, "Left"}};
  TestApp app;
  ASSERT_EQ(SDL_Init(SDL_INIT_EVENTS), 0);
  for (const Case& each : cases) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym = {.scancode = each.place, .sym = each.letter};
    ASSERT_EQ(SDL_PushEvent(&event), 1);
    Input::ReadWindow();
    EXPECT_TRUE(Input::Held(each.name)) << each.name;
  }
}
