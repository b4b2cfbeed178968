#pragma once
#include "game/Game.h"
#include "game/shared/core/TimeHold.h"

// Actions for the buttons of a settings panel: pause the game, open and close the panel, show the privacy policy.
class SettingsButton : public Component {
 public:
  Ref<SceneObject> holder;  // the panel

  void Pause() { hold.Hold(); }
  void UnPause() { hold.Release(); }
  void ChangeState() { ShowPart(holder, holder && !holder->ActiveSelf()); }
  void PrivacyPolicy();
  MEMBERS(SettingsButton, Component, holder, Pause, UnPause, ChangeState, PrivacyPolicy)

 private:
  TimeHold hold;
};
