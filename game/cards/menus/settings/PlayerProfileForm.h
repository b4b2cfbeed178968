#pragma once
#include "engine/interface/Text.h"
#include "engine/interface/TextField.h"
#include "engine/interface/Toggle.h"
#include "game/cards/windows/QvWindow.h"

// Lets the player of the card game choose a name, and later change the settings. The first time, it only asks for the
// name, and can't be closed without one unless there is no connection. Changing the name later costs gems.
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

  static inline std::string nameInOtherGame;  // chosen in the driving game; suggested to new players here

  DebugView debugView = DebugView::EditorFirst;
  Ref<Text> usernameText;                // the current name
  Ref<TextField> setUsernameInputField;  // the new name
  Ref<Text> setUsernameText;             // a label, instead of a hint inside the field
  Ref<Text> nameInstructionsPrompt;      // what to do, or what is wrong
  Ref<Text> popUpTitle, premiumButtonText;
  // Hidden the first time, by NoAuthEnable()
  Ref<SceneObject> audioSettings, gameLinks, regionSelectContainer, closeButton, currentNameTitleText,
      currentNameBackground;
  Parts firstUseParts;  // only shown the first time
  Ref<Pressable> confirmButton, cloudConfirmButton, cloudPremiumConfirmButton, premiumConfirmButton, skipAccountButton;
  Ref<SceneObject> languageButton;
  Ref<Pressable> languageName;  // shows the current one
  Ref<Toggle> musicToggle, sfxToggle, powerToggle;
  Ref<SceneObject> musicToggleOn, sfxToggleOn, powerToggleOn;
  int NameChangePrice = 50;  // gems
  int MaxNameLength = 14;    // letters
  // Parts of each layout, for previews while content is being edited: see DebugAuthEnable()
  Parts editorFirstObj, editorAuthObj, editorNoAuthObj, androidFirstObj, androidAuthObj, androidNoAuthObj, iosFirstObj,
      iosAuthObj, iosNoAuthObj, nameSelectObj;

  void ContinueProfileCreation(bool chargePrice);  // submits the name that was typed
  // What is wrong with the name. Empty if it can be submitted.
  std::string NameIssue(const std::string& name, bool chargePrice) const;
  void EnableConfirm() { SetConfirm(true); }
  void DisableConfirm() { SetConfirm(false); }
  void SetNameInstructionText(const std::string& text) { SetText(nameInstructionsPrompt, text); }
  void SignOut();
  void StopAutoSignIn();
  void MusicToggled(bool);  // these two toggle the current setting, whatever the argument is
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
  void ShowNameChange(bool isFree);
  void AskForName();
  void SuggestName();
  void CheckLanguageButton();
  void LocalizeEnterNameField();
  void SetConfirm(bool interactable);
  void PreventClosing();
  void AllowClosing(const std::string& issue);
  void OnNameChecked(const std::string& name, bool chargePrice, bool exists, int error);
  void ApplyName(const std::string& name);

  bool firstUse = false;
};
