#pragma once
#include <string>
#include <vector>

#include "engine/base/Event.h"

namespace engine {

// A system message with one to three buttons. It works before any screen exists, and while game time is stopped. Only
// one is shown at a time, the others are queued. The UI draws Current() and calls Answer().
class SystemDialog {
 public:
  struct Button {
    std::string text;
    Action<> action;
    bool next = false;   // highlighted in lime, and pressed by the Return key; the last button if none is set
    bool costs = false;  // can't be undone by the player, so the first press of Return only shows the focus ring
  };
  std::string title, message;
  std::vector<Button> buttons;

  static void Show(std::string title, std::string message, Button button);
  static void Show(std::string title, std::string message, Button left, Button right);
  static void Show(std::string title, std::string message, Button left, Button middle, Button right);

  static const SystemDialog* Current();  // null if nothing is open
  static void Answer(size_t button);     // closes the dialog, then runs the button's action
  static Event<> changed;                // another dialog is shown, or none
};

}  // namespace engine
