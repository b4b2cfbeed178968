#pragma once
#include "engine/interface/Text.h"
#include "game/cards/windows/QvWindow.h"
#include "game/shared/online/auth/AuthController.h"

// Screens for accounts. They only inform and ask: what an answer does, besides closing them, is up to the caller.
// Not used so far.

// Shows two saves side by side: the one on this device, and a remote one.
class TwoSavesScreen : public QvWindow {
 public:
  Ref<Text> localAccountName, localTrophies;
  Ref<SceneObject> localTrophyObj;
  Ref<Text> remoteAccountName, remoteTrophies;
  Ref<SceneObject> remoteTrophyObj;

  void HideTrophies();
  void SetLocalTrophy(const std::string& trophies);
  void SetRemoteTrophy(const std::string& trophies);
  MEMBERS(TwoSavesScreen, QvWindow, localAccountName, localTrophies, localTrophyObj, remoteAccountName, remoteTrophies,
          remoteTrophyObj, HideTrophies, SetLocalTrophy, SetRemoteTrophy)
};

// Asks whether to keep the cloud save or the one on this device. Beginners, and players who sign in to a different
// account, can only keep the cloud save.
class AccountWarningScreen : public TwoSavesScreen {
 public:
  int minArenaForAllOptions = 1;  // counted from 0; players in lower arenas are beginners
  Ref<Text> warningMessage;
  Ref<SceneObject> overrideRemoteSaveButton;  // keeps the save on this device
  static constexpr const char* allOptionTag = "txtAccAllOption";
  static constexpr const char* singleOptionTag = "txtAccSingleOption";
  static constexpr const char* allOptionMessage =
      "Cloud Save Data is different from Local Save Data!\n<size=14>Choose how you would like to proceed.</size>";
  static constexpr const char* singleOptionMessage =
      "Signing in to this Remote Account\nwill overwrite Local Account data.";
  bool UIDMismatched = false;

  void CheckOptions();
  void EnableAllOptions();
  void EnableSingleOption();
  void CheckExistingUID(const std::string& newUID);
  void CloseAndContinue() { CloseWindow(); }
  void ContinueSignIn() { CloseWindow(); }
  void CancelSignIn() { CloseWindow(); }
  void OverrideSignIn();

  void OnEnable() override;
  MEMBERS(AccountWarningScreen, TwoSavesScreen, minArenaForAllOptions, warningMessage, overrideRemoteSaveButton,
          CheckExistingUID, CloseAndContinue, ContinueSignIn, CancelSignIn, OverrideSignIn)
};

// Warns that this account is being used on another device.
class DeviceWarningScreen : public TwoSavesScreen {
 public:
  Ref<Text> Title;

  void UploadLocal() { CloseWindow(); }
  void DownloadRemote() { CloseWindow(); }
  void SetTitle(const std::string& title) { SetText(Title, title); }
  void SetRemoteModel(const std::string& model) { SetText(remoteAccountName, model); }
  MEMBERS(DeviceWarningScreen, TwoSavesScreen, Title, UploadLocal, DownloadRemote, SetTitle, SetRemoteModel)
};

// Asks which of two names to keep.
class NameSelectPopup : public QvWindow {
 public:
  Ref<Text> localAccountName, remoteAccountName;
  void DisplayNames() {}  // the caller fills in the names
  MEMBERS(NameSelectPopup, QvWindow, localAccountName, remoteAccountName)
};

// Shown during sign-in, even if another scene is loaded in the meantime.
class SignInScreen : public Component {
 public:
  Ref<Text> workingMessage;
  bool showDebugOnDevelopment = true;  // not read: `debugContainer` always stays hidden
  Ref<SceneObject> debugContainer;     // one line per file
  Ref<Text> saveMessage, inventoryMessage, questMessage, historyMessage, chestMessage, dealMessage;
  float ellipsesDelay = 0.5f;  // seconds per dot
  int defaultEllipses = 0, maxEllipses = 3;

  std::string GetWorkingMessage() const;
  void SetSaveMessage(bool success) { ShowFile(saveMessage, "Save", success); }
  void SetInventoryMessage(bool success) { ShowFile(inventoryMessage, "Inventory", success); }
  void SetQuestMessage(bool success) { ShowFile(questMessage, "Quest", success); }
  void SetHistoryMessage(bool success) { ShowFile(historyMessage, "History", success); }
  void SetChestMessage(bool success) { ShowFile(chestMessage, "Chests", success); }
  void SetDealMessage(bool success) { ShowFile(dealMessage, "Deals", success); }

  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(SignInScreen, Component, workingMessage, showDebugOnDevelopment, debugContainer, saveMessage,
          inventoryMessage, questMessage, historyMessage, chestMessage, dealMessage, ellipsesDelay, defaultEllipses,
          maxEllipses, SetSaveMessage, SetInventoryMessage, SetQuestMessage, SetHistoryMessage, SetChestMessage,
          SetDealMessage)

 private:
  static void ShowFile(const Ref<Text>& line, const char* file, bool success);
  float ellipsesTimer = 0;
  int ellipsesCount = 0;
};

// Asks on the first start whether to sign in or play as a guest.
class PreloadSignIn : public QvWindow {
 public:
  Ref<SceneObject> AndroidButton, IOSButton, EditorButton, GuestButton;
  Ref<SceneObject> SigningInObj;  // shown while waiting for the result
  Action<> onSignInFlowFinishes;
  Ref<Transform> popupParent;
  static constexpr const char *SignInKey = AuthController::chosenKey, *UpgradeKey = "OnlyFlagPreloadWarningOnce";

  void SignInAndroid();
  void SignInIOS();
  void SignInEditor();
  void PlayAsGuest();
  void CloseForm() { CloseWindow(); }
  void WaitForAuthResult(bool state);
  void FinishClose() override;
  static bool ShouldShowPreloadWarning();  // true once per device

  void OnStart() override;
  MEMBERS(PreloadSignIn, QvWindow, AndroidButton, IOSButton, EditorButton, GuestButton, SigningInObj, popupParent,
          SignInAndroid, SignInIOS, SignInEditor, PlayAsGuest, CloseForm, WaitForAuthResult)

 private:
  bool waitingForAuthResult = false;
};
