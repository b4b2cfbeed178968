#pragma once
#include "engine/interface/Control.h"
#include "engine/interface/TextLayout.h"

namespace engine {

// A text field with a single line.
class TextField : public Control {
 public:
  std::string hint;  // shown while it is empty
  std::string style = "T1";
  int longest = 40;                             // maximum number of characters
  std::string only;                             // the characters that it accepts; empty = all
  Ref<Control> answer;                          // a button that Return presses if it is enabled
  Event<const std::string&> onChanged, onDone;  // onDone: after Return, or when the focus is lost

  const std::string& Words() const { return words; }
  void SetWords(const std::string& text);  // doesn't raise onChanged
  void EditAll();                          // gives it the focus and selects the whole text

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
  void Erase(bool before);                  // the character before or after the caret, or the selected text
  size_t Step(size_t from, int way) const;  // the position of the next character in this direction
  float WidthTo(size_t end) const;
  float Hidden() const;  // how far the text is scrolled to show the caret

  std::string words;
  size_t caret = 0;          // position in bytes
  bool allSelected = false;  // typing replaces the whole text
  float blink = 0;           // seconds since the last change, for the blinking caret
  float repeat = 0;          // seconds that Backspace or Delete has been held, less those of earlier repeats
  bool over = false;
  TextLayout layout;
};

}  // namespace engine
