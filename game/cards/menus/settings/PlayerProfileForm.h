#pragma once
#include "engine/interface/Text.h"
#include "engine/interface/TextField.h"
#include "engine/interface/Toggle.h"
#include "game/cards/windows/QvWindow.h"

// Where the player of the card game chooses his name, and later finds his settings. The first time there is only the
// name, and he can leave without choosing one only if there is no connection. A further name costs gems.
class PlayerProfileForm : public QvWindow {
 public:
  enum class DebugView {
    EditorFirst,
    EditorAuth,
    EditorNoAuth,
    AndroidFirst,
    AndroidAuth,
    AndroidNoAuth,
    IOSFirst,
    IOSAuth,
    IOSNoAuth,
    NameSelect
  };
  using Parts = std::vector<Ref<SceneObject>>;

  static inline std::string nameInOtherGame;  // that the player has chosen there; offered to a new one here

  DebugView debugView = DebugView::EditorFirst;
  Ref<Text> usernameText;                // the name that he has
  Ref<TextField> setUsernameInputField;  // the one that he types
  Ref<Text> setUsernameText;             // in place of a hint inside the field
  Ref<Text> nameInstructionsPrompt;      // what to do, or what is wrong
  Ref<Text> popUpTitle, premiumButtonText;
  // Not there the first time: NoAuthEnable() hides them
  Ref<SceneObject> audioSettings, gameLinks, regionSelectContainer, closeButton, currentNameTitleText,
      currentNameBackground;
  Parts firstUseParts;  // only there the first time
  Ref<Pressable> confirmButton, cloudConfirmButton, cloudPremiumConfirmButton, premiumConfirmButton, skipAccountButton;
  Ref<SceneObject> languageButton;
  Ref<Pressable> languageName;  // shows the present one
  Ref<Toggle> musicToggle, sfxToggle, powerToggle;
  Ref<SceneObject> musicToggleOn, sfxToggleOn, powerToggleOn;
  int NameChangePrice = 50;  // gems
  int MaxNameLength = 14;    // letters
  // What content may show of each layout while it is being made
  Parts editorFirstObj, editorAuthObj, editorNoAuthObj, androidFirstObj, androidAuthObj, androidNoAuthObj, iosFirstObj,
      iosAuthObj, iosNoAuthObj, nameSelectObj;

  void ContinueProfileCreation(bool chargePrice);
  std::string NameIssue(const std::string& name, bool chargePrice) const;  // empty: it can be asked for
  void EnableConfirm() { SetConfirm(true); }
  void DisableConfirm() { SetConfirm(false); }
  void SetNameInstructionText(const std::string& text) { Write(nameInstructionsPrompt, text); }
  void SignOut();
  void StopAutoSignIn();
  void MusicToggled(bool);  // each call of these two switches over, whatever it is told
  void SFXToggled(bool);
  void PowerSaveToggled(bool usePowerSave);
  void DebugAuthEnable();
  void FinishClose() override;

  void OnEnable() override;
  MEMBERS(PlayerProfileForm, QvWindow, debugView, usernameText, setUsernameInputField, setUsernameText,
          nameInstructionsPrompt, popUpTitle, premiumButtonText, audioSettings, gameLinks, regionSelectContainer,
          closeButton, currentNameTitleText, currentNameBackground, firstUseParts, confirmButton, cloudConfirmButton,
          cloudPremiumConfirmButton, premiumConfirmButton, skipAccountButton, languageButton, languageName, musicToggle,
          sfxToggle, powerToggle, musicToggleOn, sfxToggleOn, powerToggleOn, NameChangePrice, MaxNameLength,
          editorFirstObj, editorAuthObj, editorNoAuthObj, androidFirstObj, androidAuthObj, androidNoAuthObj,
          iosFirstObj, iosAuthObj, iosNoAuthObj, nameSelectObj, ContinueProfileCreation, SignOut, StopAutoSignIn,
          DebugAuthEnable)

 private:
  void SetupToggles();
  void NoAuthEnable();
  void CheckLanguageButton();
  void LocalizeEnterNameField();
  void SetConfirm(bool interactable);
  void KeepOpen();
  void OfferToLeave(const std::string& issue);
  void NameAnswered(const std::string& name, bool chargePrice, bool exists, int error);
  void TakeName(const std::string& name);

  bool mustName = false;  // the back key does not close it
  bool firstUse = false;
};
