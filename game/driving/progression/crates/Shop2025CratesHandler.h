#pragma once
#include "game/driving/progression/crates/CratesListItem.h"
#include "game/driving/progression/crates/CratesSystem.h"

class CrateOpeningPopup;
class CratesFTUE;

// The crates in the new shop. They are shown once crates are unlocked, together with the sections and tabs that belong
// to them.
class Shop2025CratesHandler : public Component {
 public:
  // Set by content
  Ref<Text> bronzeKeyQuantityText, silverKeyQuantityText, goldKeyQuantityText;
  Ref<CrateOpeningPopup> crateOpeningPopup;
  Ref<CratesFTUE> cratesFTUE;
  Ref<SceneObject> keysSection, cratesTabs, keysTabs;

  void UpdateVisibility();  // call whenever the shop opens

  void OnStart() override { UpdateVisibility(); }
  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(Shop2025CratesHandler, Component, bronzeKeyQuantityText, silverKeyQuantityText, goldKeyQuantityText,
          crateOpeningPopup, cratesFTUE, keysSection, cratesTabs, keysTabs)

 private:
  bool ShouldBeActive() const;
  void ShowAll(bool shown);
  void Initialize();
  Routine WaitForCrates();
  void UpdateKeyQuantities();
  void PopulateCrates();
  void OnKeysChanged();
  void OnCrateClicked(int crateId);
  void OnRewardsReceived(int crateId, const CratesSystem::ObtainedRewards& rewards);
};
