#pragma once
#include "engine/interface/Text.h"
#include "engine/interface/Toggle.h"
#include "game/shared/ui/QvDialogMono.h"
#include "services/Accounts.h"

// The settings screen, which opens over the garage or the map. Changes take effect immediately and are saved, except
// for the region: it only applies until the connection ends.
//   SettingsMenu.cpp sound, picture, controls, links   SettingsAccount.cpp sign-in and deletion
class SettingsMenu : public QvDialogMono {
 public:
  Ref<Text> versionText;
  Ref<Pressable> muteText;
  Ref<Toggle> music, effects;
  std::vector<Ref<Toggle>> graphicQualityToggles;  // low, normal, high
  Ref<Toggle> touchControlsToggle, wheelControlsToggle;
  Ref<SceneObject> networkRegionPanel;         // only shown if players may choose their region
  std::vector<Ref<SceneObject>> linesBetween;  // lines that are hidden to make room for the regions
  Ref<Toggle> usRegionToggle, euRegionToggle, auRegionToggle;
  Ref<SceneObject> cloudSaveSignInPanel, cloudSaveSignOutPanel;  // one of the two is shown
  Ref<SceneObject> vipSubscription;                              // only shown to subscribers
  Ref<SceneObject> communityButton;                              // only shown if there is a community page
  Ref<SceneObject> loadingScreenObject;                          // covers the menu while a service is busy

  static void Open();
  static void ApplyStored();  // applies the stored controls; call it once the save data is loaded

  void ToggleSound();
  void ContactUs();
  void RateUs();
  void Discord();
  void Privacy();
  void TermsOfUse();
  void SetUsername();
  void VipSubscription();
  void RestorePurchases();
  void ExitGame() { App::Quit(); }
  void Close() { Destroy(object); }
  void OnAndroidBackButtonPressed() override;

  // Account
  void SignInWithApplePressed();
  void SignInWithGooglePressed();
  void SignOutAndRestartPressed();
  void DeleteAccountPressed();
  // Gives up the player's public name when the account is deleted. Set by the card game, where others see that name.
  static inline std::function<Task<>()> releaseName = [] { return Task<>::Of({}); };

  void OnStart() override;
  MEMBERS(SettingsMenu, QvDialogMono, versionText, muteText, music, effects, graphicQualityToggles, touchControlsToggle,
          wheelControlsToggle, networkRegionPanel, linesBetween, usRegionToggle, euRegionToggle, auRegionToggle,
          cloudSaveSignInPanel, cloudSaveSignOutPanel, vipSubscription, communityButton, loadingScreenObject,
          ToggleSound, ContactUs, RateUs, Discord, Privacy, TermsOfUse, SetUsername, VipSubscription, RestorePurchases,
          ExitGame, Close, SignInWithApplePressed, SignInWithGooglePressed, SignOutAndRestartPressed,
          DeleteAccountPressed)

 private:
  void ShowSound();
  void ShowRegion();
  void ShowAccount();
  void ShowLoadingScreen(bool shown);
  void OnSignInFinished(bool success, int reason, const char* preferenceKey);
  static void RememberSignIn(const char* preferenceKey);
  Routine ShowCloudStatus();
  void ContinueLinkedGame(const char* preferenceKey);
  Routine SignOut();
  Routine DeleteGuest();
  Routine DeleteAccount();
  Routine Reauthenticate(const char** error);  // `error` stays null if that succeeds
  Routine DeleteCloudSave(bool* deleted);
  void ShowDeleteAccountFailed(const char* why);
  // Shows a message, and quits the game as soon as the player has closed it, or after five seconds.
  static void QuitSoon(const std::string& title, const std::string& message);
  static void QuitSoon(const char* title);

  bool wasSignedOut = false;  // whether nobody was signed in when the player chose a way to sign in
};

// Opens the privacy policy from a button on any other screen.
class PrivacyPolicy : public Component {
 public:
  void OpenPrivcacyPolicy();
  MEMBERS(PrivacyPolicy, Component, OpenPrivcacyPolicy)
};
