#pragma once
#include <string>
#include <vector>

#include "engine/base/Event.h"

namespace engine {

// A message of the system with one to three buttons. It works before any screen exists and while game time stands
// still. One is shown at a time, others wait their turn; the interface draws Current() and calls Answer.
class SystemDialog {
 public:
  struct Button {
    std::string text;
    Action<> action;
    bool next = false;   // lime, so that Return presses it; without such a button, the last one is
    bool costs = false;  // money: Return shows its ring first
  };
  std::string title, message;
  std::vector<Button> buttons;

  static void Show(std::string title, std::string message, Button button);
  static void Show(std::string title, std::string message, Button left, Button right);
  static void Show(std::string title, std::string message, Button left, Button middle, Button right);

  static const SystemDialog* Current();  // none when nothing is open
  static void Answer(size_t button);     // closes it, then does what the button says
  static Event<> changed;                // another one is shown, or none
};

}  // namespace engine
