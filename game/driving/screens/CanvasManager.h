#pragma once
#include "game/driving/missions/MissionEnd.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/ResourcePopUp.h"
#include "game/driving/shop/CurrencyShopPopup.h"
#include "game/shared/core/Singleton.h"
#include "game/shared/ui/PopupMessage.h"

class BonusPartsObtainedPopup;
class BossCard;
class CratesPopup;
class DrivingHUD;
class EventAttemptShopPopup;
class FadeOutText;
class GenericInfoManager;
class LoadingScreenWithText;
class MissionScreen;
class PopupAskGas;
class PopupMissionComplete;
class PopupMissionEnd;
class PopupMissionFail;
class SeasonRolloverScreen;
class SkinObtainedPopup;
class TutorialEventCallbakcs;
struct GameStateData;

// Switches between garage, map, race and shop, and opens every window that stands above them.
//   CanvasManager.cpp screens   SharedPopups.cpp   MissionEndFlow.cpp   ZoneDialogs.cpp
class CanvasManager : public Singleton<CanvasManager> {
 public:
  using Imagetype = GenericPopupImagePanel::Imagetype;

  // What content sets. Only guideArrow, topMenuUI2025, countDownText, loadingScreenWithText, settingsUI and
  // popupAskRating may be missing.
  Ref<SceneObject> guideArrow, topMenuUI2025;
  Ref<FadeOutText> countDownText;
  Ref<LoadingScreenWithText> loadingScreenWithText;
  Ref<SceneObject> topMenuUI, garageUI, saleTabUI, noAdsTabUI, inGameUI, processingTransaction, areaUnlockedScreen,
      settingsUI, popupAskNos, popupAskRewind, popupAskRating, popupCustomMatch, popupNameForm, noAdsPrompt,
      popupAskUpgrade, SearchingForRaceText, screenOverlay;
  Ref<Transform> highlightUnmask;
  Ref<ResourcePopUp> showGetMoreCoinsPopup, showGetMoreGemsPopup, showGetMoreKeysPopup;
  Ref<MissionScreen> missionScreenUI;
  Ref<PopupMissionFail> missionFailPopUp;
  Ref<PopupMissionComplete> missionCompletePopUp, liveRaceFailPopUp, liveRaceCompletePopUp;
  Ref<PopupMessage> popupMessage;
  Ref<CurrencyShopPopup> shopPopUp, newShopPopUp;
  Ref<EventAttemptShopPopup> eventShopPopup;
  Ref<PopupAskGas> popupAskGas;
  Ref<BonusPartsObtainedPopup> popupBonusPartsRecieved;
  Ref<SkinObtainedPopup> popupSkinRecieved;
  Ref<GenericInfoManager> genericInfoManager;
  Ref<Animator> racePassActivatePopup;
  Ref<SeasonRolloverScreen> rolloverScreen;
  Ref<CratesPopup> cratesPopup;
  Ref<BossCard> beatenBoss;

  UIState currentUIState = UIState::GARAGE;
  std::string RacePassPurchaseContext = "race_pass";  // where the last offer of the pass was opened
  SceneObject* TopMenuUI() const { return topMenuUI2025 ? topMenuUI2025.Get() : topMenuUI.Get(); }
  ::DrivingHUD* DrivingHUD();

  // Screens
  void SwitchToGarage(TutorialEventCallbakcs* callbacks);
  void SwitchToMissionScreen(TutorialEventCallbakcs* callbacks);
  void SwitchToGameplay();
  // `paused` says whether a race stands still meanwhile. It has no effect: the shop leaves the clock as it is.
  void SwitchToMoneyPurchase(CurrencyShopPopup::ShopPanel targetPanel, bool paused);
  void OpenShopFromButton();  // at the current offer, if there is one
  void SwitchBackFromMoneyPurchase(UIState previousState);
  void ShowSalePopup() { SwitchToMoneyPurchase(CurrencyShopPopup::ShopPanel::Offer, false); }
  void ShowKeysPurchasePopup() { SwitchToMoneyPurchase(CurrencyShopPopup::ShopPanel::Keys, false); }
  void SwitchToPurchaseEventAttemptsPopup();
  void SwitchBackFromPurchaseEventAttemptsPopup();
  void NotifyTopbarForOffer(bool isOfferActive);
  void SetActiveUpgradeShop(bool isActive, UIState previous);
  void SetActiveCustomizeShop(bool isActive, UIState previous);
  void SetActiveDisplayCarsView(bool isActive, UIState state);
  void ShowUpgradePrompt();
  void AcceptUpgradePrompt();
  void ChangeCar(int carId);
  void ChangeCarLevel(int level);
  void AdjustSfxVolume(float volume);
  void AdjustMusicVolume(float volume);
  void SetActiveLoadingScreenWithMessage(bool isActive, const std::string& message);
  void SetActiveLoadingScreenWithText(bool isActive, const std::string& text, float time);
  void UpdateQualitySetting();
  void HighlightUIElement(bool active, Transform* target);

  // The driving display
  void OnMissionStart();
  void IntroduceBoss(const MissionData& mission);
  void OnPassengerPickedUp();
  void OnPassengerDroppedOff();
  void ShowGasBrakeControls(bool show);
  void ShowGasControls(bool show);
  void ShowBrakeControls(bool show);
  void ShowSteeringControls(bool show);
  void PressBrakeUIButton(bool active, float input);
  bool IsBrakeUIPress();
  float GetMobileGasInput();
  float GetMobileBrakeInput();
  void ShowRewindButton();
  void ShowCountDownText(const std::string& message, float time, Colour colour, bool onPlate = false);

  // The message window. It closes before the answer runs. The back key gives a question's last answer (`no`, or
  // `custom` where there is one): it has to be the one that changes nothing.
  void ShowOKMessagePopup(const std::string& message, bool showFinger, const std::string& buttonText,
                          Action<> okHandler = {});
  void ShowOKMessagePopup(const std::string& message, Action<> okHandler = {});
  void ShowOKImagePopup(const std::string& message, bool showFinger, const std::string& buttonText, Action<> okHandler,
                        Imagetype image);
  void ShowOKImagePopup(const std::string& message, Action<> okHandler, Imagetype image);
  void AskYesNoPopup(const std::string& message, const std::string& yesText, Action<> yesHandler,
                     const std::string& noText, Action<> noHandler);
  // Warns of what `goOn` costs. The back key only closes it.
  void WarnPopup(const std::string& message, const std::string& stayText, Action<> stay, const std::string& goOnText,
                 Action<> goOn);
  void AskYesNoImagePopup(const std::string& message, const std::string& yesText, Action<> yesHandler,
                          const std::string& noText, Action<> noHandler, Imagetype image);
  void AskCustomYesNoButton(const std::string& message, const std::string& yesText, Action<> yesHandler,
                            const std::string& noText, Action<> noHandler, const std::string& customText,
                            Action<> customHandler, Imagetype image);
  void ShowSimpleMessagePopup(const std::string& message, const std::string& buttonText);

  // Other windows
  void ShowGetMoreCoinsPopup(int amountMissing, const std::string& context = {});
  void OfferMissing(ResourceType kind);  // when a mission costs more than the player has of it
  void ShowGetMoreGemsPopup(int amountMissing, const std::string& context = {});
  void ShowGetMoreKeysPopup(int amountMissing, ResourcePopUp::KeyType keyType = ResourcePopUp::KeyType::Bronze);
  void ShowRacePassPurchasePopup(const std::string& context);
  static bool OffersNoAds();  // the pass, to whom ads are still shown
  void ShowNoAdsPopup() { ShowRacePassPurchasePopup("remove_ads_popup"); }
  void ShowVIPPopup() { ShowRacePassPurchasePopup("garage_icon"); }
  void ShowSettingsPopup();
  void ShowCratesScreen();
  void ShowRatingPopup();
  void ShowCustomName();
  void ShowCustomMatch();
  void JoinCustomMatch(const std::string& roomId);
  void ShowBonusPartsObtainedPopup(const std::vector<CarBonusPart>& parts);
  void ShowSkinObtainedPopup(const std::string& skinGuid);
  void InitSeasonRollover(const std::vector<PlayerInfo::RacePassItemObtained>& rewards);
  void ShowAdRewardPopup(bool watchAdButtonEnabled);  // the window that refills gas
  void ShowNosPopup();
  void ShowRewindPopup();
  void ShowGenericText(const std::string& title, const std::string& info, bool toast);
  void ClearGenericText();
  void SearchingForRace(bool isSearching);
  void CloseDialogs();  // as the back key would

  // The end of a mission. The first two do the same: its reason decides which result is shown.
  void ShowMissionSuccess(const MissionEnd& end);
  void ShowMissionFail(const MissionEnd& end);
  PopupMissionEnd* ResultFor(GameEndReason reason) const;  // the popup that shows it
  void StopShowGameEndProcessCoroutine();
  void OnGameEndButtonClicked();
  void OnGameEnd(const std::optional<GameStateData>& data);

  // Zones and offers
  void ShowZoneCompleteddDialog();
  void ShowReturnToPreviousZoneDialog();
  void ShowNewZoneUnlocked();
  void ShowBuyNewCarForZoneSecondDialog(int zone);
  void ShowCarOnSalePopup();
  void ShowOfferLeaveWarningPopup(Action<> leave = {});  // to the map when none is given
  bool AskBeforeSaleEnds(Action<> leave = {});           // the same; false when no car is at half its price
  void ShowSelectOtherMission(const std::string& overrideText = {});
  void ShowUpgradeCarToBeatTutorialThreePopup();
  void ShowWatchAdForZoneUnlockPopup(Action<> onAccept, bool denied, int targetZone);
  void ShowNoAdsAvailable(Action<> onClose);
  // The garage shows the cars of the present zone, with and without `filterZone`.
  void AskGaragePopup(const std::string& message, bool filterZone);

  void OnCreate() override;
  void OnEnable() override;
  MEMBERS(CanvasManager, Component, guideArrow, topMenuUI2025, countDownText, loadingScreenWithText, topMenuUI,
          garageUI, saleTabUI, noAdsTabUI, inGameUI, processingTransaction, areaUnlockedScreen, settingsUI, popupAskNos,
          popupAskRewind, popupAskRating, popupCustomMatch, popupNameForm, noAdsPrompt, popupAskUpgrade,
          SearchingForRaceText, screenOverlay, highlightUnmask, showGetMoreCoinsPopup, showGetMoreGemsPopup,
          showGetMoreKeysPopup, missionScreenUI, missionFailPopUp, missionCompletePopUp, liveRaceFailPopUp,
          liveRaceCompletePopUp, popupMessage, shopPopUp, newShopPopUp, eventShopPopup, popupAskGas,
          popupBonusPartsRecieved, popupSkinRecieved, genericInfoManager, racePassActivatePopup, rolloverScreen,
          cratesPopup, beatenBoss, ShowNosPopup, ShowRewindPopup, ShowSalePopup, ShowKeysPurchasePopup,
          ShowUpgradePrompt, AcceptUpgradePrompt, ShowNoAdsPopup, ShowVIPPopup, ShowSettingsPopup, ShowCratesScreen,
          ShowCustomName, ShowCustomMatch, OnGameEndButtonClicked)

 private:
  static bool PassCanBeSold();
  Action<> Answer(Action<> handler);
  void OpenMessage(const std::function<void(PopupMessage&)>& fill);
  void HideResults();
  Routine ShowGameEndProcess(MissionEnd end);
  void OnInterstitialDismissedEvent();

  bool askNoAds = false;
  static inline bool showOnGameStartPopup = true;  // once in a run, not after each visit to the card game
  Ref<::DrivingHUD> drivingHUD;
  RoutineHandle showGameEndProcessCoroutine;
};
