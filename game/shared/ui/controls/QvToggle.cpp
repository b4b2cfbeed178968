#include "game/shared/ui/controls/QvToggle.h"

namespace StandardModules::UI {

REGISTER(QvToggle)

void QvToggle::OnCreate() {
  _toggle = Get<Toggle>();
  if (_toggle) _toggle->onChanged.Add(this, &QvToggle::OnChanged);
}

void QvToggle::OnChanged(bool on) {
  if (!toggleEnabled) return;
  Log("Calling Toggle{} callbacks for {}", on ? "On" : "Off", object->name);
  const Operations& callbacks = on ? onToggledOn : onToggledOff;
  callbacks();
}

}  // namespace StandardModules::UI
