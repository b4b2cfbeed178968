#pragma once
#include "engine/interface/TextField.h"
#include "game/cards/windows/PopupControl.h"
#include "game/cards/windows/QvWindow.h"
#include "game/shared/core/text/LocalizedLabel.h"
#include "game/shared/core/text/LocalizedText.h"

// One row of a popup: a text with or without an icon, or a custom object.
class GenericPopupMessage {
 public:
  GenericPopupMessage(std::string message, std::string icon = {}, std::vector<std::string> formatValues = {},
                      bool alreadyLocalized = false)
      : message(std::move(message)),
        messageIconSprite(std::move(icon)),
        formatValues(std::move(formatValues)),
        alreadyLocalized(alreadyLocalized) {}
  explicit GenericPopupMessage(const SceneObject* overridePrefab)
      : overridePrefab(const_cast<SceneObject*>(overridePrefab)) {}

  const std::string& Message() const { return message; }
  const std::vector<std::string>& FormatValues() const { return formatValues; }
  const std::string& MessageIconSprite() const { return messageIconSprite; }  // of the theme
  SceneObject* OverridePrefab() const { return overridePrefab.Get(); }

 private:
  std::string message, messageIconSprite;
  std::vector<std::string> formatValues;
  Ref<SceneObject> overridePrefab;

 public:
  bool alreadyLocalized = false;
};

// Shows one row of text.
class GenericPopupMessagePrefab : public Component {
 public:
  Ref<LocalizedText> messageTextMesh;
  Ref<SceneObject> messageIconContainer;
  Ref<Image> messageIconImage;
  std::vector<XMLDatabase> extraDBs{XMLDatabase::Tutorial};

  void SetPopupMessage(const GenericPopupMessage& message);
  float CalculateHeight(const std::string& text) const;  // in units; long texts need more
  MEMBERS(GenericPopupMessagePrefab, Component, messageTextMesh, messageIconContainer, messageIconImage, extraDBs)

 private:
  std::optional<float> _originalPreferredHeight;
};

// The dialog that all menus share: a title, rows of messages, up to two buttons, and an optional text field. While the
// game is translated, its texts are tags (the keys of translations), unless the caller sets `alreadyLocalized`.
class GenericPopup : public QvWindow {
 public:
  // A new colour needs an entry in both lists of ui/generic_popup.json. Otherwise the dialog keeps its previous colour.
  enum class TitleColours { Blue, Red, Green, Yellow, Purple, Grey };
  using enum TitleColours;
  struct TitleColour {
    TitleColours colour = Blue;
    std::string sprite;  // from the theme: a colour for titles, a look for buttons
  };

  Ref<LocalizedText> titleTextMesh;
  Ref<Image> titleImage;
  std::vector<TitleColour> titleColours, buttonColours;
  Ref<Button> okButton, cancelButton, exitButton;
  Ref<LocalizedLabel> okButtonTextMesh, cancelButtonTextMesh;
  Ref<SceneObject> okButtonAdIcon, cancelButtonAdIcon;
  Ref<TextField> inputField;
  Ref<GenericPopupMessagePrefab> messageContainerPrefab;
  Ref<Transform> messageContainerTransform;

  // What the dialog shows. Leave out fields whose default fits:
  //   menus->ShowGenericPopup({.title = "txtQuitting",
  //                            .message = "txtDoYouWantToQuit",
  //                            .ok = "txtYes",
  //                            .cancel = "txtNo",
  //                            .onOk = {this, &MenuInputManager::QuitGame}});
  struct Question {
    std::string title, message;
    std::vector<GenericPopupMessage> messages;  // more rows, below `message`
    std::string ok, cancel;                     // empty = no such button
    Action<> onOk, onCancel;  // not called if their button is missing, not even by a tap outside of the dialog
    bool okCosts = false;     // the player pays, or loses something for good
    TitleColours titleColour = Blue, okColour = Green, cancelColour = Red;
    bool okAdIcon = false, cancelAdIcon = false, okInteractable = true, cancelInteractable = true;
    // Taps outside do nothing. Also applies to later questions, until PopupControl::SetManualClose(false).
    bool manualCloseOnly = false;
    bool showExitButton = false;
    bool callCancelOnTapOff = true;  // if not set, a tap outside presses the exit button
    bool showTextInputField = false;
    int maxInputLength = 40;  // letters; overrides the limit of the template
    bool alreadyLocalized = false, allowedToClose = true;
  };
  void Show(const Question& question);
  const std::string& GetInputFieldContent() const { return _inputFieldContent; }  // when OK was last pressed

  void OnOkButtonClick();
  void OnCancelButtonClick();
  void GenericPopupCloseWindow();  // the exit button: no callback

  void SetTitle(const std::string& title, TitleColours colour, bool showExitButton);
  void ClearContainer();
  void SetPopupButtons(const Question& question);
  MEMBERS(GenericPopup, QvWindow, titleTextMesh, titleImage, titleColours, buttonColours, okButton, cancelButton,
          exitButton, okButtonTextMesh, cancelButtonTextMesh, okButtonAdIcon, cancelButtonAdIcon, inputField,
          messageContainerPrefab, messageContainerTransform, OnOkButtonClick, OnCancelButtonClick,
          GenericPopupCloseWindow)

 private:
  void AddRow(GenericPopupMessage message);
  void SetTapOff(bool callCancelOnTapOff, bool manualCloseOnly);
  void Activate();
  void Answer(const Action<>& buttonCallback);

  Action<> okButtonCallback, cancelButtonCallback;
  std::string _inputFieldContent;
  bool windowClosing = false;       // a button has been pressed; further presses do nothing
  bool isAlreadyLocalized = false;  // the current texts aren't tags
};
FIELDS(GenericPopup::TitleColour, colour, sprite)
