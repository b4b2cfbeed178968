#pragma once
#include "engine/interface/Pointer.h"

namespace engine {

// A part of the interface that answers: to pointers, and to keys and pad while it has the focus.
//
// Keys begin at the next thing to do: the lime button, what is marked as `next`, or what a guide points at. Return
// presses it at once, but what `costs` shows its ring first. Arrows and Tab lead on from there, a pointer takes the
// focus away.
class Control : public Widget, public PointerTarget {
 public:
  bool interactable = true;
  bool focusable = true;
  bool next = false;   // the next thing to do, although it is not lime
  bool costs = false;  // money, a stake, or what the player can't get back
  bool offer = false;  // for real money or diamonds: never the next thing to do, whatever its look

  bool Interactable() const;     // its own flag, and that of all groups above
  bool Reachable() const;        // a finger could press it now
  static bool AnyInReach();      // else keys and pad drive a car, or do nothing
  static bool ConfirmPressed();  // a key that presses a button: Return, Space, A of a pad
  static Control* Focused();
  static void SetFocus(Control* control);
  static void LookAnew();        // another question may come in this window: a second press at once does not answer it
  static void InterruptsPlay();  // a window has opened while he drives: the next presses are not meant for it
  static bool FocusTakes(const std::string& key);  // so that it presses nothing else
  static void LeadTo(SceneObject* part);           // a guide points there: something below it is the next thing to do
  bool ShowsRingFirst();  // it costs something or has just come, and he had no time to see its ring: no press yet

  virtual bool IsNext() const { return next; }
  virtual bool HasKey(const char*) const { return false; }  // of its own; null: any
  virtual void Submit() {}                                  // Return, or the pad's first button
  virtual bool Arrow(vec2) { return false; }                // whether it has a use for it; else the focus moves on
  virtual bool TakesLetters() const { return false; }
  virtual void OnFocused(bool) {}

  bool TakesPress() const override { return true; }
  MEMBERS(Control, Widget, interactable, focusable, next, costs, offer)

 protected:
  void LoseFocus();
  void DrawFocus(const Brush& brush, vec2 low, vec2 high, float radius) const;
};

}  // namespace engine
