#include "game/shared/ui/PopupMessage.h"

#include "engine/interface/Image.h"
#include "engine/platform/Input.h"

REGISTER(PopupMessage)

namespace {

// Sets the label and the only listener of a button.
void Bind(Button* button, Text* text, const std::string& label, Action<> handler) {
  SetText(text, label);
  if (!button) return;
  if (!text) button->label = label;
  button->onClick.Clear();
  button->onClick.Add(std::move(handler));
}

}  // namespace

void PopupMessage::ShowDescription(const std::string& description) {
  if (!descriptionText) return;
  descriptionText->SetWords(description);
  descriptionText->object->SetActive(!description.empty());  // there may be only a picture
}

void PopupMessage::ShowRow(ButtonType type) {
  const bool isQuestion = type != ButtonType::Ok;
  ShowPart(YesNoPanel, isQuestion);
  ShowPart(yesButton, isQuestion);
  ShowPart(noButton, isQuestion);
  ShowPart(customButton, type == ButtonType::Custom);
  ShowPart(OkPanel, !isQuestion);
  ShowPart(okButton, !isQuestion);
  backButton = isQuestion ? noButton : okButton;
  if (type == ButtonType::Custom) backButton = customButton;
}

void PopupMessage::SetYesNoButton(const std::string& description, const std::string& yesText, Action<> yesHandler,
                                  const std::string& noText, Action<> noHandler, Imagetype imageType) {
  ShowDescription(description);
  if (imageType != Imagetype::None && genericPopupImagePanel) genericPopupImagePanel->SetActive(true, imageType);
  Bind(yesButton.Get(), yesButtonText.Get(), yesText, std::move(yesHandler));
  Bind(noButton.Get(), noButtonText.Get(), noText, std::move(noHandler));
  ShowRow(ButtonType::YesNo);
}

void PopupMessage::SetCustomYesNoButton(const std::string& description, const std::string& yesText, Action<> yesHandler,
                                        const std::string& noText, Action<> noHandler, const std::string& customText,
                                        Action<> customHandler, Imagetype imageType) {
  SetYesNoButton(description, yesText, std::move(yesHandler), noText, std::move(noHandler), imageType);
  Bind(customButton.Get(), customButtonText.Get(), customText, std::move(customHandler));
  ShowRow(ButtonType::Custom);
}

void PopupMessage::SetOkButton(const std::string& description, const std::string& okText, bool showFinger,
                               Action<> okHandler) {
  ShowDescription(description);
  Bind(okButton.Get(), okButtonText.Get(), okText, std::move(okHandler));
  ShowRow(ButtonType::Ok);
  ShowPart(buttonFinger, showFinger);
}

bool PopupMessage::Fill(const GenericPopupData& data) {
  switch (data.buttonType) {
    case ButtonType::YesNo:
      SetYesNoButton(data.description, data.yesText, data.yesHandler, data.noText, data.noHandler);
      return true;
    case ButtonType::Custom:
      SetCustomYesNoButton(data.description, data.yesText, data.yesHandler, data.noText, data.noHandler,
                           data.customText, data.customHandler);
      return true;
    case ButtonType::Ok:
      SetOkButton(data.description, data.okText, false, data.okHandler);
      return true;
  }
  LogWarning("No button type speciffied for Genric Popup.");
  return false;
}

void PopupMessage::ShowPopup(const GenericPopupData& data) {
  if (Fill(data)) object->SetActive(true);
}

void PopupMessage::OpenImagePopup(const GenericPopupData& data) {
  if (data.imagetype == Imagetype::None)
    return LogWarning("[PopupMessage] A message without a picture is not shown: {}", data.description);
  if (genericPopupImagePanel) genericPopupImagePanel->SetActive(true, data.imagetype);
  Fill(data);
  object->SetActive(true);
}

void PopupMessage::Reset() {
  ShowRow(ButtonType::Ok);  // hides the buttons of questions
  ShowPart(OkPanel, false);
  ShowPart(okButton, false);
  ShowDescription("");
  for (const auto& button : {yesButton, noButton, okButton, customButton})
    if (button) button->onClick.Clear();
  if (genericPopupImagePanel) genericPopupImagePanel->SetActive(false, Imagetype::None);
  if (Image* shade = Get<Image>()) shade->colour = Theme::ColourNamed("shade");
}

void PopupMessage::ShadeLightly() {
  constexpr float light = 0.3f;
  if (Image* shade = Get<Image>()) shade->colour = Theme::ColourNamed("shade").WithAlpha(light);
}

// The answer may have opened the popup again with another question. Then it stays open.
void PopupMessage::OnAndroidBackButtonPressed() {
  const int openedBefore = timesOpened;
  if (backButton) backButton->Press();
  if (timesOpened == openedBefore) object->SetActive(false);
}

// B on a gamepad works like the back key here.
void PopupMessage::OnUpdate() {
  if (Input::Pressed("Pad B")) Input::back.Raise();
}
