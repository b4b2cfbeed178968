#include "game/driving/progression/racepass/RacePassSalePopup.h"

#include "game/driving/progression/racepass/QuestsRacePassScreen.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/PopupAskGas.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/text/Say.h"

REGISTER(RacePassSalePopup)

void RacePassSalePopup::OnEnable() {
  QvDialogMono::OnEnable();
  RacePassDataManager* pass = RacePassDataManager::IfAvailable();
  if (pass) pass->StartNewSeasonIfDue();  // so that it sells the pass for the new season
  UpdateSeasonText();
  if (Purchaser::instance) Subscribe(Purchaser::instance->onItemPurchased, &RacePassSalePopup::OnItemPurchased);
  if (seasonCar && pass) {
    seasonCar->picture = pass->GetSeasonCarRewardSprite();
    seasonCar->SetEnabled(seasonCar->picture != nullptr);
  }
  if (pass) pass->ShowSeasonCarText(carWords.Get(), "txtPassGivesCar");
  const bool premium = pass && pass->IsRacePassPremium();
  if (!Remote().UseNewShop2025 || !premium) return;
  SetText(buttonTxtTitle, Say("Purchased"));
  if (!multiImageButton) return;
  multiImageButton->click = {};  // it no longer buys the pass
  multiImageButton->onClick.Clear();
  multiImageButton->onClick.Add(this, &RacePassSalePopup::OnButtonPressed);
}

void RacePassSalePopup::OnDisable() {
  QvDialogMono::OnDisable();
  RacePassDataManager::OnInitialized.Remove(this, &RacePassSalePopup::UpdateSeasonText);
}

void RacePassSalePopup::UpdateSeasonText() {
  if (!seasonText) return;
  // Includes the time left, since the player may come from a window that doesn't show it.
  seasonText->SetWords(RacePassDataManager::SeasonName() + "   " + RacePassDataManager::TimeLeftText());
  if (!RacePassDataManager::Available())
    RacePassDataManager::OnInitialized.Add(this, &RacePassSalePopup::UpdateSeasonText);
}

void RacePassSalePopup::OnItemPurchased(const IAPItem& item, int, const std::string&, const std::string&,
                                        const services::Product&) {
  const bool isPass = IsRacePass(item.productID) || item.productType == PType::Subscription;
  const bool canLeadToPass = buttonTxtTitle && multiImageButton && questsRacePassScreen;
  if (!isPass && !canLeadToPass) object->SetActive(false);  // such a popup closes after any purchase
  if (!isPass) return;
  if (animator) animator->Play("RacePass_Sale_popup_close");
  // The season pass would open behind results, the pause menu and the popup that asks for gas. While driving, it would
  // cover the road.
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  const bool isBusy = canvas && (canvas->popupAskGas->object->Active() || canvas->currentUIState == UIState::GAMEPLAY);
  if (!isBusy) OnButtonPressed();
}

void RacePassSalePopup::OnButtonPressed() {
  if (CanvasManager* canvas = CanvasManager::IfAvailable();
      canvas && canvas->newShopPopUp && canvas->newShopPopUp->object->Active())
    canvas->newShopPopUp->CloseShop();
  if (questsRacePassScreen) questsRacePassScreen->ShowRacePassScreen();
}

void RacePassSalePopup::Close() {
  if (buttonAudio) buttonAudio->ButtonSound_Backward();
  if (animator) animator->Play("RacePass_Sale_popup_close");
}
