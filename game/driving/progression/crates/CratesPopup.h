#pragma once
#include "engine/interface/Text.h"
#include "engine/motion/Animator.h"
#include "game/driving/player/UIState.h"
#include "game/driving/progression/crates/CratesSystem.h"
#include "game/shared/ui/QvDialogMono.h"

class ButtonAudio;
class CrateOpeningPopup;
class CratesListItem;

// Shows the crates, and how many keys the player has.
class CratesPopup : public QvDialogMono {
 public:
  // Set by content
  Ref<Text> bronzeKeyQuantityText, silverKeyQuantityText, goldKeyQuantityText;
  std::vector<Ref<CratesListItem>> _cratesListItems;
  Ref<CrateOpeningPopup> crateOpeningPopup;
  Ref<Animator> animator;  // hides the popup at the end of "Quest_Window_Close"
  Ref<ButtonAudio> buttonAudio;

  UIState previousState = UIState::GARAGE;  // restored when the popup closes
  static inline Event<> OnCratesPopupOpened;

  void OpenCratesPopup();  // opens this popup, or the crates in the new shop
  void OpenCratesPopupFrom(UIState oldState);
  void CloseCratesPopup();  // without animation
  void Close();             // with its closing animation

  void OnAndroidBackButtonPressed() override { Close(); }
  void OnStart() override;
  MEMBERS(CratesPopup, QvDialogMono, bronzeKeyQuantityText, silverKeyQuantityText, goldKeyQuantityText,
          _cratesListItems, crateOpeningPopup, animator, buttonAudio, OpenCratesPopup, CloseCratesPopup, Close)

 private:
  void UpdateKeyQuantities();
  void PopulateCrates();
  void OnCrateClicked(int crateId);
  void OnRewardsReceived(int crateId, const CratesSystem::ObtainedRewards& rewards);
};
