#include "engine/interface/Button.h"

namespace engine {

REGISTER(Button)

void Button::Press() {
  if (!Interactable()) return;
  const Ref<Button> self = this;
  click();
  if (self) onClick.Raise();
}

}  // namespace engine
