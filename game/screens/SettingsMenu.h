#pragma once
#include "engine/interface/Text.h"
#include "engine/interface/Toggle.h"
#include "game/Game.h"

// The player's settings: a screen over the garage or the paused race. What it changes counts at once and is kept.
class SettingsMenu : public Component {
 public:
  Ref<Text> versionText;
  Ref<Pressable> muteText;
  Ref<Toggle> music, effects;
  std::vector<Ref<Toggle>> graphicQualityToggles;  // low, normal, high
  Ref<Toggle> touchControlsToggle, wheelControlsToggle;

  static void Open();
  static void ApplyStored();  // graphics and controls, once the player's record is there

  void ToggleSound();
  void ContactUs();
  void RateUs();
  void Privacy();
  void TermsOfUse();
  void ExitGame() { App::Quit(); }
  void Close() { Destroy(object); }

  void OnStart() override;
  MEMBERS(SettingsMenu, Component, versionText, muteText, music, effects, graphicQualityToggles, touchControlsToggle,
          wheelControlsToggle, ToggleSound, ContactUs, RateUs, Privacy, TermsOfUse, ExitGame, Close)

 private:
  void ShowSound();
};
