#pragma once
#include "engine/interface/Button.h"
#include "game/shared/core/TimeHold.h"
#include "game/shared/ui/GenericPopupImagePanel.h"
#include "game/shared/ui/QvDialogMono.h"

// The one message window of the game: a text, one to three buttons, and a picture where it has one. Callers pass
// translated texts.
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

  // The back key answers the last button of a question: it has to be the one that changes nothing.
  void SetYesNoButton(const std::string& description, const std::string& yesText, Action<> yesHandler,
                      const std::string& noText, Action<> noHandler, Imagetype imageType = Imagetype::None);
  void SetCustomYesNoButton(const std::string& description, const std::string& yesText, Action<> yesHandler,
                            const std::string& noText, Action<> noHandler, const std::string& customText,
                            Action<> customHandler, Imagetype imageType = Imagetype::None);
  void SetOkButton(const std::string& description, const std::string& okText, bool showFinger, Action<> okHandler);
  void ShowPopup(const GenericPopupData& data);       // without its picture
  void OpenImagePopup(const GenericPopupData& data);  // only if it has a picture
  void Reset();
  void HoldTime() { hold.Hold(); }           // until it closes
  void ShadeLightly();                       // until it closes: there is something to see behind it
  void BackOnlyCloses() { back = nullptr; }  // for a question that is set, when each of its answers changes something

  void OnAndroidBackButtonPressed() override;
  void OnUpdate() override;
  void OnEnable() override {
    QvDialogMono::OnEnable();
    ++opened;
  }
  void OnDisable() override {
    QvDialogMono::OnDisable();
    hold.Release();
    Reset();
  }
  MEMBERS(PopupMessage, QvDialogMono, YesNoPanel, OkPanel, buttonFinger, descriptionText, yesButtonText, noButtonText,
          okButtonText, customButtonText, yesButton, noButton, okButton, customButton, genericPopupImagePanel)

 private:
  void ShowWords(const std::string& description);
  void ShowRow(bool yesNo, bool custom);  // of buttons
  bool Fill(const GenericPopupData& data);
  TimeHold hold;
  Ref<Button> back;  // what the back key answers
  int opened = 0;    // times
};
