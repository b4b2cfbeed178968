#pragma once
#include "engine/interface/ScrollView.h"
#include "engine/motion/Animator.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/UIState.h"
#include "game/driving/progression/crates/BonusPartListItem.h"
#include "game/shared/ui/QvDialogMono.h"

// Shows the mods for one part of the player's car: the one that is fitted, and those that could replace it.
class BonusPartsPopup : public QvDialogMono {
 public:
  // Set by content
  Ref<Text> titleText;
  std::vector<Ref<BonusPartListItem>> bonusPartListItems;  // never fewer than content sets; unused ones are empty
  Ref<ScrollView> scrollView;
  Ref<Animator> animator;       // hides the popup at the end of "Quest_Window_Close"
  Ref<SceneObject> noModsText;  // says how to get mods; only shown if there are none

  UIState previousState = UIState::GARAGE;  // restored when the popup closes
  Event<const std::string& /*slot*/> OnBonusPartsPopupOpened;
  Event<const CarBonusPart&> OnBonusPartSelected;  // pressed, but not confirmed yet
  Event<const CarBonusPart&> OnBonusPartReplaced;  // passes the old mod
  Event<> OnBonusPartsPopupClosed;

  void OpenBonusPartsPopup(std::string partType);
  void OpenBonusPartsPopupFrom(UIState oldState, const std::string& partType);
  void CloseBonusPartsPopup();
  void Vanish() { object->SetActive(false); }

  void OnAndroidBackButtonPressed() override { CloseBonusPartsPopup(); }
  void OnCreate() override { _numInitialBonusPartListItems = bonusPartListItems.size(); }
  void OnStart() override;
  MEMBERS(BonusPartsPopup, QvDialogMono, titleText, bonusPartListItems, scrollView, animator, noModsText,
          OpenBonusPartsPopup, CloseBonusPartsPopup, Vanish)

 private:
  void PopulateBonusPartListItems();
  void AdjustTiles(size_t count, bool equipped);  // keeps `count` tiles, and connects their buttons
  void OnPartClicked(int index);
  void OnPartApplied(int, const CarBonusPart&) { PopulateBonusPartListItems(); }
  void OnPartObtained(const CarBonusPart&) { PopulateBonusPartListItems(); }

  size_t _numInitialBonusPartListItems = 0;
  int _carId = -1;        // the car whose mods are listed, even if a purchase changes the current car
  std::string _partType;  // the part whose mods are listed
  PlayerInfo::Stacked<CarBonusPart> _currentBonusParts;  // those that can be fitted
};
