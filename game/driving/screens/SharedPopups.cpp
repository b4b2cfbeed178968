// Popups that any screen can open
#include "game/driving/garage/skins/SkinObtainedPopup.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/progression/crates/BonusPartsObtainedPopup.h"
#include "game/driving/progression/crates/CratesPopup.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/GenericInfoManager.h"
#include "game/driving/screens/SettingsMenu.h"
#include "game/driving/screens/hud/PopupAskGas.h"
#include "game/driving/screens/hud/PromptReports.h"
#include "game/driving/screens/map/MissionInfoPanel.h"
#include "game/driving/screens/map/MissionScreen.h"
#include "game/driving/screens/results/SeasonRolloverScreen.h"
#include "game/shared/core/text/Say.h"

// Closes the popup before it runs the handler, because the handler may open it again.
Action<> CanvasManager::Answer(Action<> handler) {
  return {this, [this, handler = std::move(handler)] {
            if (popupMessage) {
              if (popupMessage->buttonFinger) popupMessage->buttonFinger->SetActive(false);
              popupMessage->object->SetActive(false);
              Control::IgnoreSecondPress();
            }
            handler();
          }};
}

void CanvasManager::OpenMessage(const std::function<void(PopupMessage&)>& fill) {
  if (!popupMessage) return;
  popupMessage->object->SetActive(true);
  fill(*popupMessage);
}

void CanvasManager::ShowOKMessagePopup(const std::string& message, bool showFinger, const std::string& buttonText,
                                       Action<> okHandler) {
  OpenMessage(
      [&](PopupMessage& popup) { popup.SetOkButton(message, buttonText, showFinger, Answer(std::move(okHandler))); });
}

void CanvasManager::ShowOKMessagePopup(const std::string& message, Action<> okHandler) {
  ShowOKMessagePopup(message, /*showFinger*/ false, Say("OKAY"), std::move(okHandler));
}

void CanvasManager::ShowOKImagePopup(const std::string& message, bool showFinger, const std::string& buttonText,
                                     Action<> okHandler, Imagetype image) {
  if (!popupMessage) return;
  popupMessage->Reset();
  PopupMessage::GenericPopupData data;
  data.buttonType = PopupMessage::ButtonType::Ok;
  data.imagetype = image;
  popupMessage->OpenImagePopup(data);  // only sets the picture; text and button follow
  ShowOKMessagePopup(message, showFinger, buttonText, std::move(okHandler));
}

void CanvasManager::ShowOKImagePopup(const std::string& message, Action<> okHandler, Imagetype image) {
  ShowOKImagePopup(message, /*showFinger*/ false, Say("OKAY"), std::move(okHandler), image);
}

void CanvasManager::AskYesNoPopup(const std::string& message, const std::string& yesText, Action<> yesHandler,
                                  const std::string& noText, Action<> noHandler) {
  AskYesNoImagePopup(message, yesText, std::move(yesHandler), noText, std::move(noHandler), Imagetype::None);
}

void CanvasManager::WarnPopup(const std::string& message, const std::string& stayText, Action<> stay,
                              const std::string& goOnText, Action<> goOn) {
  AskYesNoPopup(message, stayText, std::move(stay), goOnText, std::move(goOn));
  if (popupMessage) popupMessage->BackOnlyCloses();
}

void CanvasManager::AskYesNoImagePopup(const std::string& message, const std::string& yesText, Action<> yesHandler,
                                       const std::string& noText, Action<> noHandler, Imagetype image) {
  OpenMessage([&](PopupMessage& popup) {
    popup.SetYesNoButton(message, yesText, Answer(std::move(yesHandler)), noText, Answer(std::move(noHandler)), image);
  });
}

void CanvasManager::AskCustomYesNoButton(const std::string& message, const std::string& yesText, Action<> yesHandler,
                                         const std::string& noText, Action<> noHandler, const std::string& customText,
                                         Action<> customHandler, Imagetype image) {
  OpenMessage([&](PopupMessage& popup) {
    popup.SetCustomYesNoButton(message, yesText, Answer(std::move(yesHandler)), noText, Answer(std::move(noHandler)),
                               customText, Answer(std::move(customHandler)), image);
  });
}

void CanvasManager::ShowSimpleMessagePopup(const std::string& message, const std::string& buttonText) {
  ShowOKMessagePopup(message, /*showFinger*/ false, buttonText);
}

void CanvasManager::ShowGetMoreCoinsPopup(int amountMissing, const std::string& context) {
  if (!showGetMoreCoinsPopup) return LogError("showGetMoreCoinsPopup is null");
  showGetMoreCoinsPopup->object->SetActive(true);
  showGetMoreCoinsPopup->SetResourceText(amountMissing, context);
}
void CanvasManager::ShowGetMoreGemsPopup(int amountMissing, const std::string& context) {
  if (!showGetMoreGemsPopup) return LogError("showGetMoreGemsPopup is null");
  showGetMoreGemsPopup->object->SetActive(true);
  showGetMoreGemsPopup->SetResourceText(amountMissing, context);
}
void CanvasManager::ShowGetMoreKeysPopup(int amountMissing, ResourcePopUp::KeyType keyType) {
  if (!showGetMoreKeysPopup) return LogError("showGetMoreKeysPopup is null");
  showGetMoreKeysPopup->object->SetActive(true);
  showGetMoreKeysPopup->SetResourceText(amountMissing, keyType);
}

void CanvasManager::ShowRacePassPurchasePopup(const std::string& context) {
  if (!PassCanBeSold()) return;
  RacePassPurchaseContext = context;
  if (!racePassActivatePopup) return;
  racePassActivatePopup->object->SetActive(true);
  racePassActivatePopup->Play("RacePass_Sale_popup");
}

void CanvasManager::ShowSettingsPopup() {
  if (!settingsUI) return SettingsMenu::Open();
  ShowPart(settingsUI, true);
}
void CanvasManager::ShowCratesScreen() {
  if (cratesPopup) cratesPopup->OpenCratesPopup();
}
void CanvasManager::ShowRatingPopup() { ShowPart(popupAskRating, true); }
void CanvasManager::ShowCustomName() { ShowPart(popupNameForm, true); }
void CanvasManager::ShowCustomMatch() { ShowPart(popupCustomMatch, true); }
void CanvasManager::JoinCustomMatch(const std::string& roomId) {
  if (missionScreenUI && missionScreenUI->missionInfoPanel)
    missionScreenUI->missionInfoPanel->onCustomMatchFound(roomId);
}

void CanvasManager::ShowBonusPartsObtainedPopup(const std::vector<CarBonusPart>& parts) {
  if (!popupBonusPartsRecieved) return;
  popupBonusPartsRecieved->object->SetActive(true);
  popupBonusPartsRecieved->Populate(parts);
}
void CanvasManager::ShowSkinObtainedPopup(const std::string& skinGuid) {
  if (!popupSkinRecieved) return;
  popupSkinRecieved->object->SetActive(true);
  popupSkinRecieved->Populate(skinGuid);
}
void CanvasManager::InitSeasonRollover(const std::vector<PlayerInfo::RacePassItemObtained>& rewards) {
  if (!rolloverScreen) return;
  // If there is nothing to collect, only the new season is announced. The popup for that starts listening after this
  // call, so the event is raised one frame later.
  if (rewards.empty()) {
    Run([]() -> Routine {
      co_await NextFrame();
      SeasonRolloverScreen::onPopupDismissed.Raise();
    });
    return;
  }
  ShowPart(popupBonusPartsRecieved, false);  // may be open for single rewards, which are all listed here
  ShowPart(popupSkinRecieved, false);
  rolloverScreen->object->SetActive(true);
  rolloverScreen->Init(rewards, RacePassDataManager::Instance()->GetCurrentRacePassSeasonNum());
}

void CanvasManager::OpenShopFromButton() {
  const PlayerInfo& player = *PlayerInfo::Instance();
  const bool hasOffer = !player.SaleSkuToShow().empty();
  SwitchToMoneyPurchase(hasOffer ? CurrencyShopPopup::ShopPanel::Offer : CurrencyShopPopup::ShopPanel::Diamond, false);
  Assets::Scripts::PlayerStat::Report("Checkout Start",
                                      {.counter = "shop_01_view", .game_mode = player.GetGenericGameModeInfo()});
}

void CanvasManager::OfferMoreOf(ResourceType kind) {
  const std::string missing = PromptReports::OpenShopFor(kind);
  if (missing.empty()) return;
  Assets::Scripts::PlayerStat::Report("Registration Complete",
                                      {.counter = "pinch", .type = "mission_start", .end_state = missing});
}

void CanvasManager::ShowAdRewardPopup(bool watchAdButtonEnabled) {
  if (!popupAskGas) return;
  popupAskGas->object->SetActive(true);
  // Overrules OnEnable, which shows this button to all players who still see ads.
  popupAskGas->ToggleAdsButton(watchAdButtonEnabled);
}
void CanvasManager::ShowNosPopup() { ShowPart(popupAskNos, true); }
void CanvasManager::ShowRewindPopup() { ShowPart(popupAskRewind, true); }

void CanvasManager::ShowGenericText(const std::string& title, const std::string& info, bool toast) {
  if (genericInfoManager) genericInfoManager->ShowGenericText(title, info, toast);
}
void CanvasManager::ClearGenericText() {
  if (genericInfoManager) genericInfoManager->ClearGenericTextAndPlayNext();
  SearchingForRace(false);
}
void CanvasManager::SearchingForRace(bool isSearching) { ShowPart(SearchingForRaceText, isSearching); }

void CanvasManager::CloseDialogs() {
  for (QvDialogMono* dialog : FindAll<QvDialogMono>()) dialog->OnAndroidBackButtonPressed();
}
