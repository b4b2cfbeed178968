#pragma once
#include "engine/interface/Control.h"
#include "engine/interface/TextLayout.h"

namespace engine {

// A line that the player types.
class TextField : public Control {
 public:
  std::string hint;  // shown while it is empty
  std::string style = "T1";
  int longest = 40;                             // letters
  std::string only;                             // letters that it accepts; empty: all
  Ref<Control> answer;                          // a button that Return presses, if the player can
  Event<const std::string&> onChanged, onDone;  // done: Return, or the player goes elsewhere

  const std::string& Words() const { return words; }
  void SetWords(const std::string& text);  // without telling anybody
  void EditAll();                          // gives it the focus; what the player types replaces what is there

  bool TakesLetters() const override { return true; }
  void Submit() override;
  bool Arrow(vec2 way) override;
  void OnFocused(bool on) override;
  void OnPointerEnter(const PointerEvent&) override { over = true; }
  void OnPointerExit(const PointerEvent&) override { over = false; }
  void OnPointerDown(const PointerEvent& event) override;
  void OnUpdate() override;
  void OnDisable() override;
  void Draw(const Brush& brush) override;
  MEMBERS(TextField, Control, hint, style, longest, only, answer, Words)

 private:
  void Type(const std::string& text);
  void Erase(bool before);
  size_t Step(size_t from, int way) const;  // to the next letter's beginning
  float WidthTo(size_t at) const;
  float Hidden() const;  // how much of the beginning has made room for the caret

  std::string words;
  size_t caret = 0;        // bytes before it
  bool allChosen = false;  // the next letter replaces all of them
  float blink = 0, repeat = 0;
  bool over = false;
  TextLayout layout;
};

}  // namespace engine
