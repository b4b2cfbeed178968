#pragma once
#include "engine/interface/Pointer.h"

namespace engine {

// A part of the interface that answers: to pointers, and to keys and pad while it has the focus. The first arrow or Tab
// brings the focus to the control that leads, further ones to the next in their direction, Return presses it; a pointer
// takes it away. Before there is a focus, Return presses the next thing to do.
class Control : public Widget, public PointerTarget {
 public:
  bool interactable = true;
  bool focusable = true;

  bool Interactable() const;  // its own flag, and that of all groups above
  bool Reachable() const;     // a finger could press it now
  static Control* Focused();
  static void SetFocus(Control* control);
  static bool FocusTakes(const std::string& key);  // so that it presses nothing else

  virtual int Leads() const { return 1; }        // the focus begins where it is highest
  virtual bool IsNext() const { return false; }  // the next thing to do
  virtual bool Costs() const { return false; }   // then Return only brings the focus first
  virtual bool HasKey(const char*) const { return false; }
  virtual void Submit() {}                    // Return, or the pad's first button
  virtual bool Arrow(vec2) { return false; }  // whether it has a use for it; else the focus moves on
  virtual bool TakesLetters() const { return false; }
  virtual void OnFocused(bool) {}

  bool TakesPress() const override { return true; }
  MEMBERS(Control, Widget, interactable, focusable)

 protected:
  void LoseFocus();
  void DrawFocus(const Brush& brush, vec2 low, vec2 high, float radius) const;
};

}  // namespace engine
