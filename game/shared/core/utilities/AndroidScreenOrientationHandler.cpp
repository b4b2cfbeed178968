#include "game/shared/core/utilities/AndroidScreenOrientationHandler.h"

#include "engine/platform/Device.h"
#include "engine/platform/Window.h"

namespace standardmodules::Utils {

REGISTER(AndroidScreenOrientationHandler)

void AndroidScreenOrientationHandler::OnCreate() {
  if (instance) return Destroy(this);
  instance = this;
  Apply();
}

// The player may have changed the system's settings in the meantime.
void AndroidScreenOrientationHandler::OnFocus(bool focused) {
  if (focused) Apply();
}

void AndroidScreenOrientationHandler::Apply() {
  isAutoRotationOn = Device::Profile().autoRotation;
  Window::LockPortrait(!isAutoRotationOn);
  AndroidScreenOrientationChange();
}

}  // namespace standardmodules::Utils
