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

// Switches between the screens of the driving game (garage, map, race and shop), and opens its popups. The code calls
// the map the mission screen, since the player chooses missions there.
//   CanvasManager.cpp screens, HUD   SharedPopups.cpp popups   MissionEndFlow.cpp results   ZoneDialogs.cpp zones
class CanvasManager : public Singleton<CanvasManager> {
 public:
  using Imagetype = GenericPopupImagePanel::Imagetype;

  // Set by content. Only guideArrow, topMenuUI2025, countDownText, loadingScreenWithText, settingsUI and popupAskRating
  // may be missing.
  Ref<SceneObject> guideArrow, topMenuUI2025;
  Ref<FadeOutText> countDownText;
  Ref<LoadingScreenWithText> loadingScreenWithText;
  Ref<SceneObject> topMenuUI, garageUI, saleTabUI, noAdsTabUI, inGameUI, processingTransaction, areaUnlockedScreen,
      settingsUI, popupAskNos, popupAskRewind, popupAskRating, popupCustomMatch, popupNameForm, noAdsPrompt,
      popupAskUpgrade, SearchingForRaceText, screenOverlay;
  Ref<Transform> highlightUnmask;  // the hole in screenOverlay that shows the highlighted part of the UI
  Ref<ResourcePopUp> showGetMoreCoinsPopup, showGetMoreGemsPopup, showGetMoreKeysPopup;
  Ref<MissionScreen> missionScreenUI;
  Ref<PopupMissionFail> missionFailPopUp;
  Ref<PopupMissionComplete> missionCompletePopUp, liveRaceFailPopUp, liveRaceCompletePopUp;
  Ref<PopupMessage> popupMessage;
  Ref<CurrencyShopPopup> shopPopUp, newShopPopUp;  // RemoteValues::UseNewShop2025 decides which one opens
  Ref<EventAttemptShopPopup> eventShopPopup;
  Ref<PopupAskGas> popupAskGas;
  Ref<BonusPartsObtainedPopup> popupBonusPartsRecieved;
  Ref<SkinObtainedPopup> popupSkinRecieved;
  Ref<GenericInfoManager> genericInfoManager;
  Ref<Animator> racePassActivatePopup;
  Ref<SeasonRolloverScreen> rolloverScreen;
  Ref<CratesPopup> cratesPopup;
  Ref<BossCard> beatenBoss;    // the last words of a boss who has lost
  Ref<BossCard> refusingBoss;  // in a message to players who may not race against this boss yet

  UIState currentUIState = UIState::GARAGE;
  std::string RacePassPurchaseContext = "race_pass";  // for analytics: where the season pass was last offered
  SceneObject* TopMenuUI() const { return topMenuUI2025 ? topMenuUI2025.Get() : topMenuUI.Get(); }
  ::DrivingHUD* DrivingHUD();

  // Screens
  void SwitchToGarage(TutorialEventCallbakcs* callbacks);
  void SwitchToMissionScreen(TutorialEventCallbakcs* callbacks);
  void SwitchToGameplay();
  // Opens the shop. It never pauses the game, so `paused` has no effect.
  void SwitchToMoneyPurchase(CurrencyShopPopup::ShopPanel targetPanel, bool paused);
  void OpenShopFromButton();  // shows the current offer, if there is one
  void SwitchBackFromMoneyPurchase(UIState previousState);
  void ShowSalePopup() { SwitchToMoneyPurchase(CurrencyShopPopup::ShopPanel::Offer, /*paused*/ false); }
  void ShowKeysPurchasePopup() { SwitchToMoneyPurchase(CurrencyShopPopup::ShopPanel::Keys, /*paused*/ false); }
  void SwitchToPurchaseEventAttemptsPopup();
  void SwitchBackFromPurchaseEventAttemptsPopup();
  void NotifyTopbarForOffer(bool isOfferActive);
  // If `isActive` is false, the first two return to the screen `previous`.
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
  void UpdateQualitySetting();  // only tells the player that the change is being applied
  void HighlightUIElement(bool active, Transform* target);

  // HUD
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

  // The message popup. It closes before the handler runs. In a question, the back key picks the last answer (`no`, or
  // `custom` if there is one), so that answer must not change anything.
  void ShowOKMessagePopup(const std::string& message, bool showFinger, const std::string& buttonText,
                          Action<> okHandler = {});
  void ShowOKMessagePopup(const std::string& message, Action<> okHandler = {});
  void ShowOKImagePopup(const std::string& message, bool showFinger, const std::string& buttonText, Action<> okHandler,
                        Imagetype image);
  void ShowOKImagePopup(const std::string& message, Action<> okHandler, Imagetype image);
  void AskYesNoPopup(const std::string& message, const std::string& yesText, Action<> yesHandler,
                     const std::string& noText, Action<> noHandler);
  // Warns about the consequences of `goOn`. Here the back key only closes the popup.
  void WarnPopup(const std::string& message, const std::string& stayText, Action<> stay, const std::string& goOnText,
                 Action<> goOn);
  void AskYesNoImagePopup(const std::string& message, const std::string& yesText, Action<> yesHandler,
                          const std::string& noText, Action<> noHandler, Imagetype image);
  void AskCustomYesNoButton(const std::string& message, const std::string& yesText, Action<> yesHandler,
                            const std::string& noText, Action<> noHandler, const std::string& customText,
                            Action<> customHandler, Imagetype image);
  void ShowSimpleMessagePopup(const std::string& message, const std::string& buttonText);  // like ShowOKMessagePopup

  // Other popups
  void ShowGetMoreCoinsPopup(int amountMissing, const std::string& context = {});
  void OfferMoreOf(ResourceType kind);  // lets the player get more of a resource that a mission costs
  void ShowGetMoreGemsPopup(int amountMissing, const std::string& context = {});
  void ShowGetMoreKeysPopup(int amountMissing, ResourcePopUp::KeyType keyType = ResourcePopUp::KeyType::Bronze);
  void ShowRacePassPurchasePopup(const std::string& context);
  // Whether the player still sees ads and can be offered the season pass, which removes them.
  static bool OffersNoAds();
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
  void ShowAdRewardPopup(bool watchAdButtonEnabled);  // opens the popup that refills gas
  void ShowNosPopup();
  void ShowRewindPopup();
  void ShowGenericText(const std::string& title, const std::string& info, bool toast);
  void ClearGenericText();
  void SearchingForRace(bool isSearching);
  void CloseDialogs();  // as if the back key had been pressed in each of them

  // The end of a mission. The first two functions do the same: the reason in `end` decides which result is shown.
  void ShowMissionSuccess(const MissionEnd& end);
  void ShowMissionFail(const MissionEnd& end);
  PopupMissionEnd* ResultFor(GameEndReason reason) const;  // the popup that shows the result
  void StopShowGameEndProcessCoroutine();
  void OnGameEndButtonClicked();
  void OnGameEnd(const std::optional<GameStateData>& data);

  // Zones and offers. A new zone offers one of its cars at half price, until the player leaves the garage.
  void ShowZoneCompleteddDialog();
  void ShowReturnToPreviousZoneDialog();
  void ShowNewZoneUnlocked();
  void ShowBuyNewCarForZoneSecondDialog(int zone);
  void ShowCarOnSalePopup();
  // Warns that leaving the garage ends the sale. If the player leaves, calls `leave`, or without it opens the map.
  void ShowOfferLeaveWarningPopup(Action<> leave = {});
  bool AskBeforeSaleEnds(Action<> leave = {});  // shows that warning, or returns false if no car is on sale
  void ShowSelectOtherMission(const MissionData& boss, const std::string& overrideText = {});
  void ShowUpgradeCarToBeatTutorialThreePopup();
  void ShowWatchAdForZoneUnlockPopup(Action<> onAccept, bool denied, int targetZone);
  void ShowNoAdsAvailable(Action<> onClose);
  // The garage always shows the cars of the current zone, whatever `filterZone` says.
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
          cratesPopup, beatenBoss, refusingBoss, ShowNosPopup, ShowRewindPopup, ShowSalePopup, ShowKeysPurchasePopup,
          ShowUpgradePrompt, AcceptUpgradePrompt, ShowNoAdsPopup, ShowVIPPopup, ShowSettingsPopup, ShowCratesScreen,
          ShowCustomName, ShowCustomMatch, OnGameEndButtonClicked)

 private:
  static bool PassCanBeSold();
  Action<> Answer(Action<> handler);  // closes the message popup, then runs `handler`
  void OpenMessage(const std::function<void(PopupMessage&)>& fill);
  void HideResults();
  Routine ShowGameEndProcess(MissionEnd end);
  void OnInterstitialDismissedEvent();

  // Static, so that both windows open only once per run, and not after every visit to the card game.
  static inline bool hasOfferedNoAds = false;      // after the first ad
  static inline bool showOnGameStartPopup = true;  // the shop, during a sale
  Ref<::DrivingHUD> drivingHUD;
  RoutineHandle showGameEndProcessCoroutine;
};
