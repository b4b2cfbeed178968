#include "engine/platform/Window.h"

#include <SDL.h>
#include <gtest/gtest.h>

using namespace engine;

TEST(Window, FillsTheScreenAndComesBack) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  if (!Window::Open("test", 320, 176)) GTEST_SKIP() << "no OpenGL here";
  for (const bool full : {true, false, true, false}) {
    Window::SwitchFullScreen();
    EXPECT_EQ((SDL_GetWindowFlags(SDL_GL_GetCurrentWindow()) & SDL_WINDOW_FULLSCREEN) != 0, full);
  }
  Window::Close();
}
