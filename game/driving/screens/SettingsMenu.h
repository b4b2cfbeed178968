#pragma once
#include "engine/interface/Text.h"
#include "engine/interface/Toggle.h"
#include "game/shared/ui/QvDialogMono.h"
#include "services/Accounts.h"

// The player's settings: a screen over garage or map. Changes take effect at once and are stored.
//   SettingsMenu.cpp sound, picture, controls, links   SettingsAccount.cpp sign-in and deletion
class SettingsMenu : public QvDialogMono {
 public:
  Ref<Text> versionText;
  Ref<Pressable> muteText;
  Ref<Toggle> music, effects;
  std::vector<Ref<Toggle>> graphicQualityToggles;  // low, normal, high
  Ref<Toggle> touchControlsToggle, wheelControlsToggle;
  Ref<SceneObject> networkRegionPanel;         // while live games are tried out
  std::vector<Ref<SceneObject>> linesBetween;  // make room for it
  Ref<Toggle> usRegionToggle, euRegionToggle, auRegionToggle;
  Ref<SceneObject> cloudSaveSignInPanel, cloudSaveSignOutPanel;  // one of them is shown
  Ref<SceneObject> vipSubscription;                              // for subscribers
  Ref<SceneObject> communityButton;                              // where there is a page for players
  Ref<SceneObject> loadingScreenObject;                          // covers the menu while a service works

  static void Open();
  static void ApplyStored();  // the controls, once the player's record is there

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
  // Who leaves for good gives back the name by which others know him. The game in which they meet him does it.
  static inline std::function<Task<>()> giveNameBack = [] { return Task<>::Of({}); };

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
  void ShowWaiting(bool shown);
  void OnSignedIn(bool success, int reason, const char* preference);
  static void RememberSignIn(const char* preference);
  Routine TellWhereProgressIs();
  void ContinueThatGame(const char* preference);
  Routine SignOut();
  Routine DeleteGuest();
  Routine DeleteAccount();
  Routine Confirm(const char** fault);  // signs him in once more; `fault` stays null when it is the same player
  Routine DeleteCloudSave(bool* deleted);
  void ShowDeleteAccountFailed(const char* why);
  static void QuitSoon(const char* title);
  static void Quit(const std::string& title, const std::string& message);

  bool begunWithoutAccount = false;  // nobody was signed in when he chose a way to sign in
};

// A button for the privacy policy on any other screen.
class PrivacyPolicy : public Component {
 public:
  void OpenPrivcacyPolicy();
  MEMBERS(PrivacyPolicy, Component, OpenPrivcacyPolicy)
};
