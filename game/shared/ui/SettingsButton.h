#pragma once
#include "game/Game.h"
#include "game/shared/core/TimeHold.h"

// What a button of a settings panel may do: stop the game's time, open and close the panel, lead to the privacy policy.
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
