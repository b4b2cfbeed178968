#pragma once
#include "game/driving/progression/crates/CratesListItem.h"
#include "game/driving/progression/crates/CratesSystem.h"

class CrateOpeningPopup;
class CratesFTUE;

// Shows the crates in the new shop once they are unlocked, together with the sections and tabs that belong to them.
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
  void ShowAll(bool shown);  // the sections and tabs
  void Initialize();
  Routine WaitForCrates();
  void UpdateKeyQuantities();
  void PopulateCrates();
  void Refresh();
  void OnCrateClicked(int crateId);
  void OnRewardsReceived(int crateId, const CratesSystem::ObtainedRewards& rewards);
};
