#pragma once
#include "engine/assets/Picture.h"
#include "engine/base/Math.h"

namespace engine {

// The window and its OpenGL context. With SDL_VIDEODRIVER=offscreen it is invisible, but its frames can be read.
class Window {
 public:
  static bool Open(const char* title, int width, int height);  // false, and logged, if that fails
  static void Close();
  // Reports why the game can't start: in the terminal, and in a message box for players who started it by its icon.
  static void ShowStartError(const std::string& trouble);
  static bool IsOpen();
  static bool SoftwareRenderer();  // whether there is no GPU; available on any thread
  static ivec2 Size();             // in pixels
  // The size while there is no window
  static inline ivec2 defaultSize{1280, 720};
  static void Resize(ivec2 size);     // also works before the window is open
  static void LockPortrait(bool on);  // for phones: portrait only, instead of auto-rotation
  static void SetVSync(bool on);      // vertical sync, which is on by default
  static void KeepScreenOn(bool on);  // if false, the system may turn it off
  static void Present();              // shows the finished frame
  static void ToggleFullScreen();
  static Picture Read();  // the frame as it would be shown
};

}  // namespace engine
