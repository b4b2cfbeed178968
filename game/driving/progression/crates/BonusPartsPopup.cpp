#include "game/driving/progression/crates/BonusPartsPopup.h"

#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/text/Say.h"

REGISTER(BonusPartsPopup)

void BonusPartsPopup::OnStart() {
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!player) return;
  player->OnBonusPartApplied.Add(this, &BonusPartsPopup::OnPartApplied);
  player->OnCarBonusPartObtained.Add(this, &BonusPartsPopup::OnPartObtained);
}

void BonusPartsPopup::OpenBonusPartsPopup(std::string partType) { OpenBonusPartsPopupFrom(UIState::GARAGE, partType); }

void BonusPartsPopup::OpenBonusPartsPopupFrom(UIState oldState, const std::string& partType) {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!player)
    return LogError("Error when opening BonusPartsPopup: PlayerInfo is not available in OpenBonusPartsPopup!");
  previousState = oldState;
  _carId = player->CurrentCarId();
  _partType = partType;
  object->SetActive(true);
  OnBonusPartsPopupOpened.Raise(_partType);
  PopulateBonusPartListItems();

  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(_carId);
  if (!car) return LogError("Error when opening BonusPartsPopup: current car id is not valid!");
  SetText(titleText, Say("{0} Mods ({1})", car->DisplayName, Say(_partType)));
  if (scrollView) scrollView->SetOffset(vec2(0));
}

void BonusPartsPopup::PopulateBonusPartListItems() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!player)
    return LogError(
        "Error when opening BonusPartsPopup: PlayerInfo is not available when trying to populate list of owned bonus "
        "parts!");
  if (_carId == -1) return LogError("Error when opening BonusPartsPopup: current car id is not valid!");
  _currentBonusParts = player->GetUnusedBonusPartsForCarAndPartName(_carId, _partType);
  const bool equipped = player->DoesCarHaveBonusPartEquipped(_carId, _partType);
  const size_t first = equipped ? 1 : 0;  // the first tile shows the fitted mod
  const size_t usedTiles = first + _currentBonusParts.size();
  AdjustTiles(std::max(_numInitialBonusPartListItems, usedTiles), equipped);
  if (noModsText) noModsText->SetActive(usedTiles == 0);

  if (equipped)
    bonusPartListItems[0]->Populate(*player->GetEquippedBonusPartForCar(_carId, _partType), /*quantity*/ 0,
                                    /*equipped*/ true, _carId, /*interactable*/ false);
  for (size_t i = first; i < bonusPartListItems.size(); ++i) {
    if (i >= usedTiles) {
      bonusPartListItems[i]->Clear();
      continue;
    }
    const auto& [part, count] = _currentBonusParts[i - first];
    bonusPartListItems[i]->Populate(part, count, /*equipped*/ false, _carId, /*interactable*/ true);
  }
}

void BonusPartsPopup::AdjustTiles(size_t count, bool equipped) {
  const BonusPartListItem* original = bonusPartListItems.back().Get();
  KeepCopies(bonusPartListItems, count, original, original->object->Parent());
  for (size_t i = 0; i < bonusPartListItems.size(); ++i) {
    Button* button = bonusPartListItems[i]->button.Get();
    if (!button) {
      LogError(
          "Error when adjusting the number of BonusPartListItems in BonusPartsPopup! Some of the bonus parts don't "
          "have a MultiImageButton component!");
      continue;
    }
    const int index = int(i) - (equipped ? 1 : 0);  // in _currentBonusParts; −1 for the fitted mod
    button->onClick.Clear();
    button->interactable = index >= 0 && index < int(_currentBonusParts.size());
    if (button->interactable) button->onClick.Add(Action<>(this, [this, index] { OnPartClicked(index); }));
  }
}

void BonusPartsPopup::OnPartClicked(int index) {
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!player) return LogError("Error in BonusPartListItem onclick: PlayerInfo is not available!");
  if (!CanvasManager::Available())
    return LogError("Error in BonusPartListItem onclick: CanvasManager is not available!");
  if (index < 0 || index >= int(_currentBonusParts.size()))
    return LogError("Error in BonusPartListItem on click: index {} is out of range! num _currentBonusParts: {}", index,
                    _currentBonusParts.size());

  const CarBonusPart part = _currentBonusParts[index].first;
  CanvasManager& canvas = *CanvasManager::Instance();
  if (const CarBonusPart* fitted = player->GetEquippedBonusPartForCar(_carId, part.PartName)) {
    const auto replace = [this, car = _carId, part, old = *fitted] {
      PlayerInfo::Instance()->EquipBonusPartForCar(car, part);
      OnBonusPartReplaced.Raise(old);
    };
    canvas.AskYesNoPopup(Say("Warning: Your currently equipped part will be deleted!"), Say("Continue"),
                         {this, replace}, Say("Cancel"), {});
  } else {
    const auto equip = [car = _carId, part] { PlayerInfo::Instance()->EquipBonusPartForCar(car, part); };
    canvas.AskYesNoPopup(Say("Equip part? (note: parts cannot be unequipped!)"), Say("Yes"), {this, equip}, Say("No"),
                         {});
  }
  OnBonusPartSelected.Raise(part);
}

void BonusPartsPopup::CloseBonusPartsPopup() {
  if (!object->Active()) return;
  if (CanvasManager* canvas = CanvasManager::IfAvailable()) canvas->currentUIState = previousState;
  if (animator)
    animator->Play("Quest_Window_Close");
  else
    Vanish();
  OnBonusPartsPopupClosed.Raise();
}
