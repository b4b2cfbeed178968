#pragma once
#include "engine/interface/CanvasParticles.h"
#include "engine/interface/Text.h"
#include "game/shared/core/EventManager.h"

class UIParticleController;

// Leads to the crates. It hides until the player may have some, and has a dot while one can be opened.
class CratesButton : public Component, public Tandrel::IEventNotifiable {
 public:
  Ref<SceneObject> alertDot;
  Ref<CanvasParticles> bronzeParticles, silverParticles, goldParticles;  // shown when a key is gained

  static void SetFTUERunningState(bool isRunning);  // the guide needs the button whatever the player has
  static bool IsCratesSystemEnabled();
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
  void OnKeys(int change, const Ref<CanvasParticles>& particles);
  static inline bool _ftueIsRunning = false;
};

// Buys one kind of crate, with a frame around it while it is chosen.
class CrateButton : public Component {
 public:
  Ref<SceneObject> selectedBorder, normalBorder;
  void SetState(bool selected);
  void BuyCrate(int crateId);
  void OnEnable() override { SetState(false); }
  MEMBERS(CrateButton, Component, selectedBorder, normalBorder, SetState, BuyCrate)
};

// Gives silver and gold keys for free, for trying things out. No player's screen has it.
class CratesPanel : public Component {
 public:
  Ref<Text> silverKeys, goldKeys;
  void BuySilverKeys();
  void BuyGoldKeys();
  void OnUpdate() override;
  MEMBERS(CratesPanel, Component, silverKeys, goldKeys, BuySilverKeys, BuyGoldKeys)
};
