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
