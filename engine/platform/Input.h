#pragma once
#include "engine/base/Event.h"
#include "engine/base/Math.h"

namespace engine {

// The current state of keys, gamepads, mouse and touches. The mouse is pointer 0, touches are 1 and up. Positions are
// in pixels from the lower left. Scripts and tests can press the same keys and pointers.
class Input {
 public:
  static constexpr int maxPointers = 10;

  static bool Held(const std::string& key);     // "Space", "W", "Up", "Pad A", "Pad RT" …
  static bool Pressed(const std::string& key);  // this frame
  static bool BackPressed();  // whether a key that closes windows was pressed: Escape, the back key, or B on a gamepad
  static bool IsKey(const std::string& name);
  static float Axis(const std::string& name);     // "Horizontal" or "Vertical": keys and pad together, −1 to 1
  static float PadAxis(const std::string& name);  // without the keys
  static vec3 Tilt();

  static bool HasTouch();                // whether the device has a touchscreen
  static constexpr int anyPointer = -1;  // the mouse or any finger
  static bool PointerHeld(int pointer = anyPointer);
  static bool PointerPressed(int pointer = anyPointer);
  static bool PointerReleased(int pointer = anyPointer);
  static vec2 PointerPosition(int pointer = 0);
  static float Scroll();            // of the mouse wheel, in this frame
  static float Idle();              // seconds since a key or the pointer was used
  static bool LastKeyWasGamepad();  // whether the last key that was pressed belongs to a gamepad

  static Event<> back;  // Escape, or the back key
  // Call this after reacting to a back key: hides its press from Held(), Pressed() and BackPressed().
  // ConsumeBack(false) shows it again.
  static void ConsumeBack(bool consume = true);
  static Event<const std::string&> typed;  // text that the player types

  // Input from the window, a script or a test.
  static void SetKey(const std::string& key, bool held);
  static void SetAxis(const std::string& name, float value);
  static void SetPointer(int pointer, vec2 position, bool held);
  static void AddScroll(float steps);
  static void ReadWindow();  // call it at the beginning of a frame; also pauses, focuses and quits the program
};

}  // namespace engine
