#include "engine/platform/Window.h"

#include <SDL.h>
#include <epoxy/gl.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <iostream>
#include <thread>

#include "engine/assets/Content.h"
#include "engine/base/Log.h"

namespace engine {
namespace {

SDL_Window* window = nullptr;
SDL_GLContext context = nullptr;
std::atomic<bool> software = false;

// A software renderer uses every core, and then waits for the slowest one, which also runs the game. Frames are shorter
// if one core is left to the game. A number that the user has set is kept.
void LeaveOneCoreFree() {
  const int renderThreads = std::max(int(std::thread::hardware_concurrency()) - 1, 2);
  setenv("LP_NUM_THREADS", std::to_string(renderThreads).c_str(), 0);
}

// Closing the terminal ends the game like closing its window. SDL only does this for SIGINT and SIGTERM.
void QuitWithTerminal() {
  const auto previous = std::signal(SIGHUP, [](int) { std::raise(SIGTERM); });
  if (previous == SIG_IGN) std::signal(SIGHUP, SIG_IGN);  // a game that was started with "nohup" keeps running
}

// Sets the window's icon, for title bars and task bars. Only needed where no desktop entry provides one.
void ShowIcon() {
  Picture icon = Picture::Parse(Content::ReadOrThrow("pictures/icon.png"));
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(icon.pixels.data(), icon.width, icon.height, 32,
                                                            icon.width * 4, SDL_PIXELFORMAT_RGBA32);
  SDL_SetWindowIcon(window, surface);
  SDL_FreeSurface(surface);
}

// The window's screen may have been switched off. SDL may still list that screen, but without a usable area.
void MoveToVisibleScreen() {
  SDL_Rect place, screen;
  SDL_GetWindowPosition(window, &place.x, &place.y);
  SDL_GetWindowSize(window, &place.w, &place.h);
  int other = -1;
  for (int i = 0; i < SDL_GetNumVideoDisplays(); ++i) {
    if (SDL_GetDisplayUsableBounds(i, &screen) || SDL_RectEmpty(&screen)) continue;
    if (SDL_HasIntersection(&place, &screen)) return;
    other = i;
  }
  if (other < 0) return;
  const int centred = int(SDL_WINDOWPOS_CENTERED_DISPLAY(other));
  SDL_SetWindowPosition(window, centred, centred);
}

}  // namespace

bool Window::Open(const char* title, int width, int height) {
  if (SDL_Init(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER)) {
    LogError("[Window] {}", SDL_GetError());
    return false;
  }
  // Without a display, SDL may choose a driver that shows nothing. That is only wanted if it was asked for.
  if (std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen" && !std::getenv("SDL_VIDEODRIVER")) {
    LogError("[Window] no display");
    Close();
    return false;
  }
  QuitWithTerminal();
  LeaveOneCoreFree();  // before the context is created, which reads it only once
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);  // the world is drawn into a Target, which has its own depth buffer
  window = SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                            SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE);
  context = window ? SDL_GL_CreateContext(window) : nullptr;
  if (!context) {
    LogError("[Window] {}", SDL_GetError());
    Close();
    return false;
  }
  Guard("[Window]", ShowIcon);
  const char* renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
  software = std::string_view(renderer).find("llvmpipe") != std::string_view::npos;
  SetVSync(true);
  Log("[Window] {}x{} on {}", width, height, renderer);
  return true;
}

void Window::Close() {
  if (context) SDL_GL_DeleteContext(context);
  if (window) SDL_DestroyWindow(window);
  context = nullptr;
  window = nullptr;
  SDL_Quit();
}

void Window::ShowStartError(const std::string& trouble) {
  std::cerr << trouble << "\n";
  const bool fromTerminal = isatty(STDERR_FILENO) || std::getenv("SDL_VIDEODRIVER");
  if (!fromTerminal) SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Rovanta", trouble.c_str(), nullptr);
}

bool Window::IsOpen() { return context; }
bool Window::SoftwareRenderer() { return software; }

ivec2 Window::Size() {
  ivec2 size = defaultSize;
  if (window) SDL_GL_GetDrawableSize(window, &size.x, &size.y);
  return size;
}

// An offscreen window can't be resized. Another one with the same context replaces it.
void Window::Resize(ivec2 size) {
  defaultSize = size;
  if (!window || size == Size()) return;
  if (std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen") return SDL_SetWindowSize(window, size.x, size.y);
  SDL_Window* other = SDL_CreateWindow(SDL_GetWindowTitle(window), 0, 0, size.x, size.y, SDL_GetWindowFlags(window));
  const bool usable = other && SDL_GL_MakeCurrent(other, context) == 0;
  if (!usable) {
    if (other) SDL_DestroyWindow(other);
    return LogError("[Window] {}", SDL_GetError());
  }
  SDL_DestroyWindow(std::exchange(window, other));
  SDL_PumpEvents();
  SDL_FlushEvent(SDL_WINDOWEVENT);  // otherwise hiding the old window would pause the game
}

void Window::LockPortrait(bool on) { SDL_SetHint(SDL_HINT_ORIENTATIONS, on ? "Portrait" : ""); }

// A software renderer has no time to wait for the screen.
void Window::SetVSync(bool on) {
  if (context) SDL_GL_SetSwapInterval(on && !software ? 1 : 0);
}

void Window::KeepScreenOn(bool on) {
  if (on)
    SDL_DisableScreenSaver();
  else
    SDL_EnableScreenSaver();
}

// Without the flush, an offscreen window would only be drawn when its picture is needed.
void Window::Present() {
  glFlush();
  SDL_GL_SwapWindow(window);
}

void Window::ToggleFullScreen() {
  const bool full = SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN;
  SDL_SetWindowFullscreen(window, full ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
  if (full) MoveToVisibleScreen();
}

Picture Window::Read() {
  const ivec2 size = Size();
  Picture flipped(size.x, size.y), picture(size.x, size.y);
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
  glReadPixels(0, 0, size.x, size.y, GL_RGBA, GL_UNSIGNED_BYTE, flipped.pixels.data());
  for (int y = 0; y < size.y; ++y) std::copy_n(flipped.At(0, size.y - 1 - y), size.x * 4, picture.At(0, y));
  for (size_t i = 3; i < picture.pixels.size(); i += 4) picture.pixels[i] = 255;  // opaque
  return picture;
}

}  // namespace engine
