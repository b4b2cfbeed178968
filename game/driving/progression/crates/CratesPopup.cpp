#include "game/driving/progression/crates/CratesPopup.h"

#include "engine/base/Format.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/progression/crates/CrateOpeningPopup.h"
#include "game/driving/progression/crates/CratesList.h"
#include "game/driving/progression/crates/CratesListItem.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/tutorial/CratesFTUE.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/audio/ButtonAudio.h"

REGISTER(CratesPopup)

void CratesPopup::OnStart() {
  if (CratesSystem* crates = CratesSystem::IfAvailable())
    crates->OnCrateRewardsReceived.Add(this, &CratesPopup::OnRewardsReceived);
}

void CratesPopup::OpenCratesPopup() {
  // Until crates are unlocked, starts the guide instead. It leads to the first crate, which is free.
  CratesFTUE* guide = Find<CratesFTUE>(Inactive::Include);
  const CratesSystem* crates = CratesSystem::IfAvailable();
  if (guide && !guide->IsRunning() && crates && !crates->IsCratesUnlocked()) {
    guide->TryStartTutorial(/*bypassKeyCheck*/ true);
    if (guide->IsRunning()) return;
  }
  CurrencyShopPopup* shop = CanvasManager::Available() ? CanvasManager::Instance()->newShopPopUp.Get() : nullptr;
  if (!Remote().UseNewShop2025 || !shop) return OpenCratesPopupFrom(UIState::GARAGE);
  shop->OpenShop(CanvasManager::Instance()->currentUIState);
  shop->ScrollToSection(CurrencyShopPopup::CratesSection);
}

void CratesPopup::OpenCratesPopupFrom(UIState oldState) {
  previousState = oldState;
  object->SetActive(true);
  UpdateKeyQuantities();
  PopulateCrates();
  if (PlayerInfo* player = PlayerInfo::IfAvailable())
    for (auto* changed : player->KeyEvents()) changed->Add(this, &CratesPopup::UpdateKeyQuantities);
  OnCratesPopupOpened.Raise();
}

void CratesPopup::UpdateKeyQuantities() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!player) return LogError("Error when updating key quantitites in CratesPopup: PlayerInfo is not available.");
  SetText(bronzeKeyQuantityText, Format("{0:N0}", player->BronzeKey()));
  SetText(silverKeyQuantityText, Format("{0:N0}", player->SilverKey()));
  SetText(goldKeyQuantityText, Format("{0:N0}", player->GoldKey()));
}

void CratesPopup::PopulateCrates() {
  const CratesSystem* crates = CratesSystem::IfAvailable();
  if (!crates) return LogError("Error in crates popup when populating crates: CratesSystem is not available!");
  if (crates->GetAllAvailableCrates().size() < _cratesListItems.size())
    LogError("Error when populating crates! not enough crates exist in crate data!");
  CratesList::Fill(_cratesListItems, this, [this](int crateId) { OnCrateClicked(crateId); });
}

void CratesPopup::OnCrateClicked(int crateId) {
  if (!CratesSystem::Available()) return LogError("Error in OnCrateClicked callback: CratesSystem is not available!");
  const bool opened = CratesList::Open(crateId);
  if (!opened) {
    if (!CanvasManager::Available())
      return LogError("Error in OnCrateClicked callback: Cannot purchase crate, and CanvasManager is unavailable!");
    CloseCratesPopup();
    CratesList::OfferKeys(crateId);
  }
  PopulateCrates();
}

void CratesPopup::OnRewardsReceived(int crateId, const CratesSystem::ObtainedRewards& rewards) {
  if (!crateOpeningPopup || !object->Active()) return;  // otherwise the shop shows the reward
  crateOpeningPopup->object->SetActive(true);
  crateOpeningPopup->PopulateWithRewards(crateId, rewards);
}

void CratesPopup::Close() {
  if (buttonAudio) buttonAudio->ButtonSound_Backward();
  if (animator)
    animator->Play("Quest_Window_Close");
  else
    CloseCratesPopup();
}

void CratesPopup::CloseCratesPopup() {
  if (CanvasManager* canvas = CanvasManager::IfAvailable()) canvas->currentUIState = previousState;
  object->SetActive(false);
}
