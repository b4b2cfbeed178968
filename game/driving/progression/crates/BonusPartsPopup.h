#pragma once
#include "engine/interface/ScrollView.h"
#include "engine/motion/Animator.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/UIState.h"
#include "game/driving/progression/crates/BonusPartListItem.h"
#include "game/shared/ui/QvDialogMono.h"

// The mods of the player's car for one of its slots: the one that is on it, and those that could take its place.
class BonusPartsPopup : public QvDialogMono {
 public:
  // What content sets
  Ref<Text> titleText;
  std::vector<Ref<BonusPartListItem>> bonusPartListItems;  // at least these tiles are shown, empty or not
  Ref<ScrollView> scrollView;
  Ref<Animator> animator;       // "Quest_Window_Close" ends in Vanish
  Ref<SceneObject> noModsText;  // says where mods come from, while there is none

  UIState previousState = UIState::GARAGE;
  Event<const std::string& /*slot*/> OnBonusPartsPopupOpened;
  Event<const CarBonusPart&> OnBonusPartSelected, OnBonusPartReplaced;  // the latter with the old part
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
  void AdjustTiles(size_t count, bool equipped);
  void OnPartClicked(int index);
  void OnPartApplied(int, const CarBonusPart&) { PopulateBonusPartListItems(); }
  void OnPartObtained(const CarBonusPart&) { PopulateBonusPartListItems(); }

  size_t _numInitialBonusPartListItems = 0;
  int _carId = -1;        // whose mods are listed: the store may bring another car meanwhile
  std::string _partType;  // and for which of its slots
  PlayerInfo::Stacked<CarBonusPart> _currentBonusParts;
};
