#include "engine/platform/Window.h"

#include <SDL.h>
#include <gtest/gtest.h>
#include <pthread.h>

using namespace engine;

TEST(Window, SwitchesToFullScreenAndBack) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  if (!Window::Open("test", 320, 176)) GTEST_SKIP() << "no OpenGL here";
  for (const bool full : {true, false, true, false}) {
    Window::ToggleFullScreen();
    EXPECT_EQ((SDL_GetWindowFlags(SDL_GL_GetCurrentWindow()) & SDL_WINDOW_FULLSCREEN) != 0, full);
  }
  Window::Close();
}

TEST(SoftwareRenderer, WaitsForALockBeforeDestroyingIt) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
  if (!Window::Open("test", 320, 176) || !Window::SoftwareRenderer()) GTEST_SKIP() << "no software renderer here";
  pthread_mutex_t lock = PTHREAD_MUTEX_INITIALIZER;
  std::atomic<bool> held = false, opened = false;
  std::thread other([&] {
    pthread_mutex_lock(&lock);
    held = true;
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    opened = true;
    pthread_mutex_unlock(&lock);
  });
  while (!held) std::this_thread::yield();
  EXPECT_EQ(pthread_mutex_destroy(&lock), 0);
  EXPECT_TRUE(opened);
  other.join();
  Window::Close();
}
