#include "game/shared/ui/components/SelfClosing.h"

REGISTER(WindowDisappear)
REGISTER(selfVanish)

void WindowDisappear::OnEnable() {
  if (autoClose) Later(closeInSeconds, &WindowDisappear::Close);
}
