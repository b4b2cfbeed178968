#pragma once
#include "engine/interface/Pointer.h"

namespace engine {

// An interactive part of the UI. It reacts to the pointer, and to keyboard and gamepad while it has the focus.
//
// While nothing has the focus, keys start at the next thing to do: what a guide points at, a control marked as `next`,
// or the lime button (the look "next"). Return presses it at once, but a control that `costs` something shows its focus
// ring first. Arrow keys and Tab move on from there. The pointer clears the focus.
class Control : public Widget, public PointerTarget {
 public:
  bool interactable = true;
  bool focusable = true;
  bool next = false;   // is the next thing to do, although it isn't lime
  bool costs = false;  // takes money, a stake, or what the player can't get back
  bool offer = false;  // for real money or diamonds: never the next thing to do, whatever its look

  bool Interactable() const;     // its own flag, and those of all groups above
  bool Reachable() const;        // a finger could press it now
  static bool AnyReachable();    // whether a control can get the focus now
  static bool ConfirmPressed();  // Return, Space, or A on a gamepad
  static bool MovePressed();     // a key that moves the focus: an arrow, Tab, or Back on a gamepad
  static Control* Focused();
  static void SetFocus(Control* control);
  // Call this when a window shows something new, such as the next question: a quick second press won't answer it.
  static void IgnoreSecondPress();
  // Call this when a window opens while the player is driving: ignores Return, Space and A on a gamepad for a second,
  // except as shortcut keys of a button.
  static void IgnoreKeysBriefly();
  // Whether the focused control reacts to this key, so that nothing else should.
  static bool FocusHandlesKey(const std::string& key);
  // Call this when a guide points at a part: the next thing to do is there.
  static void SetGuideTarget(SceneObject* part);
  // Call this for each press by a key. Returns true if it should be ignored: a quick second press that was meant for
  // another control, or a press of something that costs, before the player had time to see its focus ring.
  bool RejectPress();

  virtual bool IsNext() const { return next; }
  // Whether this key is the control's shortcut. With null: whether it has any shortcut.
  virtual bool HasKey(const char*) const { return false; }
  virtual void Submit() {}                    // Return, or A on a gamepad
  virtual bool Arrow(vec2) { return false; }  // returns false if it has no use for the key, and the focus should move
  virtual bool TakesLetters() const { return false; }
  virtual void OnFocused(bool) {}

  bool TakesPress() const override { return true; }
  MEMBERS(Control, Widget, interactable, focusable, next, costs, offer)

 protected:
  void LoseFocus();
  void DrawFocus(const Brush& brush, vec2 low, vec2 high, float radius) const;
};

}  // namespace engine
