#include "engine/platform/SystemDialog.h"

#include <deque>

namespace engine {
namespace {

std::deque<SystemDialog> waiting;  // the first one is shown

void Add(SystemDialog dialog) {
  Log("[SystemDialog] {}: {}", dialog.title, dialog.message);
  if (std::ranges::none_of(dialog.buttons, &SystemDialog::Button::next)) dialog.buttons.back().next = true;
  waiting.push_back(std::move(dialog));
  if (waiting.size() == 1) SystemDialog::changed.Raise();
}

}  // namespace

Event<> SystemDialog::changed;

void SystemDialog::Show(std::string title, std::string message, Button button) {
  Add({std::move(title), std::move(message), {std::move(button)}});
}
void SystemDialog::Show(std::string title, std::string message, Button left, Button right) {
  Add({std::move(title), std::move(message), {std::move(left), std::move(right)}});
}
void SystemDialog::Show(std::string title, std::string message, Button left, Button middle, Button right) {
  Add({std::move(title), std::move(message), {std::move(left), std::move(middle), std::move(right)}});
}

const SystemDialog* SystemDialog::Current() { return waiting.empty() ? nullptr : &waiting.front(); }

void SystemDialog::Answer(size_t button) {
  if (waiting.empty() || button >= waiting.front().buttons.size()) return;
  const Action<> action = waiting.front().buttons[button].action;
  waiting.pop_front();
  changed.Raise();
  Guard("[SystemDialog] answer", [&] { action(); });
}

}  // namespace engine
