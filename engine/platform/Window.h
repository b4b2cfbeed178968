#pragma once
#include "engine/assets/Picture.h"
#include "engine/base/Math.h"

namespace engine {

// The window and its OpenGL context. With SDL_VIDEODRIVER=offscreen there is none to see, but pictures can be taken.
class Window {
 public:
  static bool Open(const char* title, int width, int height);  // false, and logged, when there is no display
  static void Close();
  // Why the game cannot begin: in the terminal, and in a box for those who started it by its icon.
  static void Tell(const std::string& trouble);
  static bool IsOpen();
  static bool SoftwareRenderer();           // no graphics processor behind it
  static ivec2 Size();                      // in pixels
  static inline ivec2 unopened{1280, 720};  // the size while there is no window; the help in game/main.cpp tells it
  static void Resize(ivec2 size);           // works before it is opened, too
  static void KeepUpright(bool on);         // on a phone: portrait only; else the picture turns with it
  static void WaitForScreen(bool on);       // Show() returns when the screen has taken the frame; on at first
  static void Show();                       // the finished frame
  static void SwitchFullScreen();           // to the whole screen, or back
  static Picture Read();                    // the frame as it would be shown
};

}  // namespace engine
