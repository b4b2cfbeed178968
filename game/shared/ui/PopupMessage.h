#pragma once
#include "engine/interface/Button.h"
#include "game/shared/core/TimeHold.h"
#include "game/shared/ui/GenericPopupImagePanel.h"
#include "game/shared/ui/QvDialogMono.h"

// The game's standard popup: a text, one to three buttons, and optionally a picture. Callers pass translated texts.
class PopupMessage : public QvDialogMono {
 public:
  using Imagetype = GenericPopupImagePanel::Imagetype;
  enum class ButtonType { YesNo, Ok, Custom };
  struct GenericPopupData {
    ButtonType buttonType = ButtonType::YesNo;
    Imagetype imagetype = Imagetype::None;
    Action<> yesHandler, noHandler, okHandler, customHandler;
    std::string yesText, noText, okText, customText, description;
  };

  Ref<SceneObject> YesNoPanel, OkPanel, buttonFinger;
  Ref<Text> descriptionText, yesButtonText, noButtonText, okButtonText, customButtonText;
  Ref<Button> yesButton, noButton, okButton, customButton;
  Ref<GenericPopupImagePanel> genericPopupImagePanel;

  // The back key presses the last button of a question, so that one must not change anything.
  void SetYesNoButton(const std::string& description, const std::string& yesText, Action<> yesHandler,
                      const std::string& noText, Action<> noHandler, Imagetype imageType = Imagetype::None);
  void SetCustomYesNoButton(const std::string& description, const std::string& yesText, Action<> yesHandler,
                            const std::string& noText, Action<> noHandler, const std::string& customText,
                            Action<> customHandler, Imagetype imageType = Imagetype::None);
  void SetOkButton(const std::string& description, const std::string& okText, bool showFinger, Action<> okHandler);
  void ShowPopup(const GenericPopupData& data);       // ignores the picture
  void OpenImagePopup(const GenericPopupData& data);  // does nothing if there is no picture
  void Reset();
  void HoldTime() { hold.Hold(); }  // stops the game until the popup closes
  void ShadeLightly();              // until it closes, so that the player can see what is behind it
  // Call it after setting a question if all of its answers change something.
  void BackOnlyCloses() { backButton = nullptr; }

  void OnAndroidBackButtonPressed() override;
  void OnUpdate() override;
  void OnEnable() override {
    QvDialogMono::OnEnable();
    ++timesOpened;
  }
  void OnDisable() override {
    QvDialogMono::OnDisable();
    hold.Release();
    Reset();
  }
  MEMBERS(PopupMessage, QvDialogMono, YesNoPanel, OkPanel, buttonFinger, descriptionText, yesButtonText, noButtonText,
          okButtonText, customButtonText, yesButton, noButton, okButton, customButton, genericPopupImagePanel)

 private:
  void ShowDescription(const std::string& description);
  void ShowRow(ButtonType type);
  bool Fill(const GenericPopupData& data);
  TimeHold hold;
  Ref<Button> backButton;  // pressed by the back key
  int timesOpened = 0;
};
