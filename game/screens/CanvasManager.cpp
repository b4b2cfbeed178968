#include "game/screens/CanvasManager.h"

#include "game/garage/skins/SkinObtainedPopup.h"
#include "game/progression/crates/BonusPartsObtainedPopup.h"
#include "game/progression/crates/CratesPopup.h"
#include "game/screens/FadeOutText.h"
#include "game/screens/GenericInfoManager.h"
#include "game/screens/MissionScreen.h"
#include "game/screens/PopupAskGas.h"
#include "game/screens/PopupMissionEnd.h"
#include "game/screens/SeasonRolloverScreen.h"
#include "game/shop/EventAttemptShopPopup.h"
#include "game/startup/LoadingScreen.h"

REGISTER(CanvasManager)
::DrivingHUD* CanvasManager::DrivingHUD() {
  NotBuilt("CanvasManager::DrivingHUD");
  return {};
}
void CanvasManager::SwitchToGarage(TutorialEventCallbakcs*) { NotBuilt("CanvasManager::SwitchToGarage"); }
void CanvasManager::SwitchToMissionScreen(TutorialEventCallbakcs*) { NotBuilt("CanvasManager::SwitchToMissionScreen"); }
void CanvasManager::SwitchToGameplay() { NotBuilt("CanvasManager::SwitchToGameplay"); }
void CanvasManager::SwitchToMoneyPurchase(CurrencyShopPopup::ShopPanel, bool) {
  NotBuilt("CanvasManager::SwitchToMoneyPurchase");
}
void CanvasManager::SwitchBackFromMoneyPurchase(UIState) { NotBuilt("CanvasManager::SwitchBackFromMoneyPurchase"); }
void CanvasManager::SwitchToPurchaseEventAttemptsPopup() {
  NotBuilt("CanvasManager::SwitchToPurchaseEventAttemptsPopup");
}
void CanvasManager::SwitchBackFromPurchaseEventAttemptsPopup() {
  NotBuilt("CanvasManager::SwitchBackFromPurchaseEventAttemptsPopup");
}
void CanvasManager::NotifyTopbarForOffer(bool) { NotBuilt("CanvasManager::NotifyTopbarForOffer"); }
void CanvasManager::SetActiveUpgradeShop(bool, UIState) { NotBuilt("CanvasManager::SetActiveUpgradeShop"); }
void CanvasManager::SetActiveCustomizeShop(bool, UIState) { NotBuilt("CanvasManager::SetActiveCustomizeShop"); }
void CanvasManager::SetActiveDisplayCarsView(bool, UIState) { NotBuilt("CanvasManager::SetActiveDisplayCarsView"); }
void CanvasManager::ShowUpgradePrompt() { NotBuilt("CanvasManager::ShowUpgradePrompt"); }
void CanvasManager::AcceptUpgradePrompt() { NotBuilt("CanvasManager::AcceptUpgradePrompt"); }
void CanvasManager::ChangeCar(int) { NotBuilt("CanvasManager::ChangeCar"); }
void CanvasManager::ChangeCarLevel(int) { NotBuilt("CanvasManager::ChangeCarLevel"); }
void CanvasManager::AdjustSfxVolume(float) { NotBuilt("CanvasManager::AdjustSfxVolume"); }
void CanvasManager::AdjustMusicVolume(float) { NotBuilt("CanvasManager::AdjustMusicVolume"); }
void CanvasManager::SetActiveLoadingScreenWithMessage(bool, const std::string&) {
  NotBuilt("CanvasManager::SetActiveLoadingScreenWithMessage");
}
void CanvasManager::SetActiveLoadingScreenWithText(bool, const std::string&, float) {
  NotBuilt("CanvasManager::SetActiveLoadingScreenWithText");
}
void CanvasManager::HighlightUIElement(bool, Transform*) { NotBuilt("CanvasManager::HighlightUIElement"); }
void CanvasManager::OnMissionStart() { NotBuilt("CanvasManager::OnMissionStart"); }
void CanvasManager::OnPassengerPickedUp() { NotBuilt("CanvasManager::OnPassengerPickedUp"); }
void CanvasManager::OnPassengerDroppedOff() { NotBuilt("CanvasManager::OnPassengerDroppedOff"); }
void CanvasManager::ShowGasBrakeControls(bool) { NotBuilt("CanvasManager::ShowGasBrakeControls"); }
void CanvasManager::ShowGasControls(bool) { NotBuilt("CanvasManager::ShowGasControls"); }
void CanvasManager::ShowBrakeControls(bool) { NotBuilt("CanvasManager::ShowBrakeControls"); }
void CanvasManager::ShowSteeringControls(bool) { NotBuilt("CanvasManager::ShowSteeringControls"); }
void CanvasManager::PressBrakeUIButton(bool, float) { NotBuilt("CanvasManager::PressBrakeUIButton"); }
bool CanvasManager::IsBrakeUIPress() {
  NotBuilt("CanvasManager::IsBrakeUIPress");
  return {};
}
float CanvasManager::GetMobileGasInput() {
  NotBuilt("CanvasManager::GetMobileGasInput");
  return {};
}
float CanvasManager::GetMobileBrakeInput() {
  NotBuilt("CanvasManager::GetMobileBrakeInput");
  return {};
}
void CanvasManager::ShowRewindButton() { NotBuilt("CanvasManager::ShowRewindButton"); }
void CanvasManager::ShowCountDownText(const std::string&, float, Colour) {
  NotBuilt("CanvasManager::ShowCountDownText");
}
void CanvasManager::ShowOKImagePopup(const std::string&, bool, const std::string&, Action<>, Imagetype) {
  NotBuilt("CanvasManager::ShowOKImagePopup");
}
void CanvasManager::ShowOKImagePopup(const std::string&, Action<>, Imagetype) {
  NotBuilt("CanvasManager::ShowOKImagePopup");
}
void CanvasManager::AskYesNoPopup(const std::string&, const std::string&, Action<>, const std::string&, Action<>) {
  NotBuilt("CanvasManager::AskYesNoPopup");
}
void CanvasManager::AskYesNoImagePopup(const std::string&, const std::string&, Action<>, const std::string&, Action<>,
                                       Imagetype) {
  NotBuilt("CanvasManager::AskYesNoImagePopup");
}
void CanvasManager::AskCustomYesNoButton(const std::string&, const std::string&, Action<>, const std::string&, Action<>,
                                         const std::string&, Action<>, Imagetype) {
  NotBuilt("CanvasManager::AskCustomYesNoButton");
}
void CanvasManager::ShowSimpleMessagePopup(const std::string&, const std::string&) {
  NotBuilt("CanvasManager::ShowSimpleMessagePopup");
}
void CanvasManager::ShowGetMoreKeysPopup(int, ResourcePopUp::KeyType) {
  NotBuilt("CanvasManager::ShowGetMoreKeysPopup");
}
void CanvasManager::ShowRacePassPurchasePopup(const std::string&) {
  NotBuilt("CanvasManager::ShowRacePassPurchasePopup");
}
void CanvasManager::ShowSettingsPopup() { NotBuilt("CanvasManager::ShowSettingsPopup"); }
void CanvasManager::ShowCratesScreen() { NotBuilt("CanvasManager::ShowCratesScreen"); }
void CanvasManager::ShowRatingPopup() { NotBuilt("CanvasManager::ShowRatingPopup"); }
void CanvasManager::ShowCustomName() { NotBuilt("CanvasManager::ShowCustomName"); }
void CanvasManager::ShowCustomMatch() { NotBuilt("CanvasManager::ShowCustomMatch"); }
void CanvasManager::JoinCustomMatch(const std::string&) { NotBuilt("CanvasManager::JoinCustomMatch"); }
void CanvasManager::ShowBonusPartsObtainedPopup(const std::vector<CarBonusPart>&) {
  NotBuilt("CanvasManager::ShowBonusPartsObtainedPopup");
}
void CanvasManager::ShowSkinObtainedPopup(const std::string&) { NotBuilt("CanvasManager::ShowSkinObtainedPopup"); }
void CanvasManager::InitSeasonRollover(const std::vector<PlayerInfo::RacePassItemObtained>&) {
  NotBuilt("CanvasManager::InitSeasonRollover");
}
void CanvasManager::ShowAdRewardPopup(bool) { NotBuilt("CanvasManager::ShowAdRewardPopup"); }
void CanvasManager::ShowNosPopup() { NotBuilt("CanvasManager::ShowNosPopup"); }
void CanvasManager::ShowRewindPopup() { NotBuilt("CanvasManager::ShowRewindPopup"); }
void CanvasManager::ShowGenericText(const std::string&, const std::string&, bool) {
  NotBuilt("CanvasManager::ShowGenericText");
}
void CanvasManager::ClearGenericText() { NotBuilt("CanvasManager::ClearGenericText"); }
void CanvasManager::SearchingForRace(bool) { NotBuilt("CanvasManager::SearchingForRace"); }
void CanvasManager::ShowMissionSuccess(const SharedMission&, GameEndReason, bool, float, int, float, int, int) {
  NotBuilt("CanvasManager::ShowMissionSuccess");
}
void CanvasManager::ShowMissionFail(const SharedMission&, GameEndReason, bool, float, int, float, int, int) {
  NotBuilt("CanvasManager::ShowMissionFail");
}
void CanvasManager::StopShowGameEndProcessCoroutine() { NotBuilt("CanvasManager::StopShowGameEndProcessCoroutine"); }
void CanvasManager::OnGameEndButtonClicked() { NotBuilt("CanvasManager::OnGameEndButtonClicked"); }
void CanvasManager::OnGameEnd(const std::optional<GameStateData>&) { NotBuilt("CanvasManager::OnGameEnd"); }
void CanvasManager::ShowZoneCompleteddDialog() { NotBuilt("CanvasManager::ShowZoneCompleteddDialog"); }
void CanvasManager::ShowReturnToPreviousZoneDialog() { NotBuilt("CanvasManager::ShowReturnToPreviousZoneDialog"); }
void CanvasManager::ShowNewZoneUnlocked() { NotBuilt("CanvasManager::ShowNewZoneUnlocked"); }
void CanvasManager::ShowBuyNewCarForZoneSecondDialog() { NotBuilt("CanvasManager::ShowBuyNewCarForZoneSecondDialog"); }
void CanvasManager::ShowCarOnSalePopup() { NotBuilt("CanvasManager::ShowCarOnSalePopup"); }
void CanvasManager::ShowOfferLeaveWarningPopup() { NotBuilt("CanvasManager::ShowOfferLeaveWarningPopup"); }
void CanvasManager::ShowUpgradeCarToBeatTutorialThreePopup() {
  NotBuilt("CanvasManager::ShowUpgradeCarToBeatTutorialThreePopup");
}
void CanvasManager::ShowWatchAdForZoneUnlockPopup(Action<>, bool, int) {
  NotBuilt("CanvasManager::ShowWatchAdForZoneUnlockPopup");
}
void CanvasManager::ShowNoAdsAvailable(Action<>) { NotBuilt("CanvasManager::ShowNoAdsAvailable"); }
void CanvasManager::AskGaragePopup(const std::string&, bool) { NotBuilt("CanvasManager::AskGaragePopup"); }
void CanvasManager::OnCreate() { NotBuilt("CanvasManager::OnCreate"); }
void CanvasManager::OnEnable() { NotBuilt("CanvasManager::OnEnable"); }
void CanvasManager::OnDisable() { NotBuilt("CanvasManager::OnDisable"); }
void CanvasManager::OnInterstitialDismissedEvent() { NotBuilt("CanvasManager::OnInterstitialDismissedEvent"); }
void CanvasManager::ShowOKMessagePopup(const std::string&, bool, const std::string&, Action<>) {
  NotBuilt("CanvasManager::ShowOKMessagePopup");
}
void CanvasManager::ShowOKMessagePopup(const std::string&, Action<>) { NotBuilt("CanvasManager::ShowOKMessagePopup"); }
void CanvasManager::ShowGetMoreCoinsPopup(int, const std::string&) { NotBuilt("CanvasManager::ShowGetMoreCoinsPopup"); }
void CanvasManager::ShowGetMoreGemsPopup(int, const std::string&) { NotBuilt("CanvasManager::ShowGetMoreGemsPopup"); }
void CanvasManager::ShowSelectOtherMission(const std::string&) { NotBuilt("CanvasManager::ShowSelectOtherMission"); }
