#pragma once
#include "engine/interface/CanvasParticles.h"
#include "engine/interface/Text.h"
#include "game/shared/core/EventManager.h"

class UIParticleController;

// Opens the crates. The button is hidden until they are unlocked, and has a badge while one of them can be opened.
class CratesButton : public Component, public Tandrel::IEventNotifiable {
 public:
  Ref<SceneObject> alertDot;
  Ref<CanvasParticles> bronzeParticles, silverParticles, goldParticles;  // shown when a key is gained

  static void SetFTUERunningState(bool isRunning);  // the guide needs the button even while crates are locked
  static bool IsCratesSystemEnabled();              // whether the button is shown
  void UpdateVisibility();

  void OnClick();
  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnEnable() override { Run(Watch()); }
  void OnStart() override;
  MEMBERS(CratesButton, Component, alertDot, bronzeParticles, silverParticles, goldParticles, OnClick)

 private:
  void Refresh();
  Routine Watch();
  void UpdateAlert();
  void OnKeysChanged(int change, const Ref<CanvasParticles>& particles);
  static inline bool _ftueIsRunning = false;
};

// Buys one type of crate. It has a frame while it is selected. Not used so far.
class CrateButton : public Component {
 public:
  Ref<SceneObject> selectedBorder, normalBorder;
  void SetState(bool selected);
  void BuyCrate(int crateId);
  void OnEnable() override { SetState(false); }
  MEMBERS(CrateButton, Component, selectedBorder, normalBorder, SetState, BuyCrate)
};

// Gives free silver and gold keys, for testing. Players never see it.
class CratesPanel : public Component {
 public:
  Ref<Text> silverKeys, goldKeys;
  void BuySilverKeys();
  void BuyGoldKeys();
  void OnUpdate() override;
  MEMBERS(CratesPanel, Component, silverKeys, goldKeys, BuySilverKeys, BuyGoldKeys)
};
