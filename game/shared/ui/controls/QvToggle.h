#pragma once
#include "engine/interface/Toggle.h"
#include "game/Game.h"

namespace StandardModules::UI {

// Calls one action when the Toggle on the same object is switched on, and another when it is switched off. Not used so
// far.
class QvToggle : public Component {
 public:
  bool toggleEnabled = true;
  Operations onToggledOn, onToggledOff;
  void OnCreate() override;
  MEMBERS(QvToggle, Component, toggleEnabled, onToggledOn, onToggledOff)

 private:
  void OnChanged(bool on);
  Ref<Toggle> _toggle;
};

}  // namespace StandardModules::UI
