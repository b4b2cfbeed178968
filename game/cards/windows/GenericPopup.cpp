#include "game/cards/windows/GenericPopup.h"

#include "engine/base/Format.h"
#include "engine/interface/Layout.h"

REGISTER(GenericPopup)
REGISTER(GenericPopupMessagePrefab)

namespace {

using TitleColour = GenericPopup::TitleColour;

// The sprite for a colour, or nullptr if content has none.
const std::string* SpriteOf(const std::vector<TitleColour>& list, GenericPopup::TitleColours colour) {
  const auto found = std::ranges::find(list, colour, &TitleColour::colour);
  return found == list.end() ? nullptr : &found->sprite;
}

// `words` is the tag of a translation, unless `alreadyLocalized` is set.
void WriteText(LocalizedText& text, const std::string& words, bool alreadyLocalized,
               const std::vector<std::string>& values, const std::vector<XMLDatabase>& tables) {
  if (alreadyLocalized) return text.ShowAsIs(words);
  text.localization.additionalDBs = tables;
  text.ShowTag(words, words, values);
}

void WriteLabel(Button& button, const Ref<LocalizedLabel>& label, const std::string& words, bool alreadyLocalized) {
  const bool isPrice = words.find('<') != std::string::npos;  // with the icon of a currency
  button.label = isPrice ? "" : words;
  button.aside = isPrice ? words : "";
  if (!label) return;
  LocalizationBase& localization = label->localization;
  const bool ignored = alreadyLocalized || !LocalizationManager::IsActive();
  localization.LocalizationEnabled = !ignored;
  localization.LocalizationIgnored = ignored;
  if (ignored) return;
  localization.SetTxtTag(words, true);
  localization.additionalDBs = {XMLDatabase::Tutorial};
  localization.Localize();
}

}  // namespace

void GenericPopupMessagePrefab::SetPopupMessage(const GenericPopupMessage& message) {
  LayoutHint* hint = messageTextMesh ? messageTextMesh->Get<LayoutHint>() : nullptr;
  if (!_originalPreferredHeight) _originalPreferredHeight = hint ? std::max(hint->preferred.y, 0.f) : 0;
  if (messageTextMesh) {
    WriteText(*messageTextMesh, message.Message(), message.alreadyLocalized, message.FormatValues(), extraDBs);
    if (hint) hint->preferred.y = CalculateHeight(messageTextMesh->Words());
  }
  const std::string& icon = message.MessageIconSprite();
  ShowPart(messageIconContainer, !icon.empty());
  if (icon.empty()) return;
  if (messageTextMesh) messageTextMesh->alignX = AlignX::Left;
  if (!messageIconImage) return;
  messageIconImage->icon = icon;
  messageIconImage->colour = Theme::SignNamed(icon).colour.value_or(Colour{});
}

// One unit per letter, once that is well above the original height.
float GenericPopupMessagePrefab::CalculateHeight(const std::string& text) const {
  size_t letters = 0;
  for (size_t at = 0; at < text.size(); ++letters) NextCode(text, at);
  const float original = _originalPreferredHeight.value_or(0), length = float(letters);
  return length < 1.5f * original ? original : length;
}

void GenericPopup::Show(const Question& question) {
  windowClosing = false;
  isAlreadyLocalized = question.alreadyLocalized;
  SetTitle(question.title, question.titleColour, question.showExitButton);
  ClearContainer();
  if (!question.message.empty()) AddRow(question.message);
  for (const GenericPopupMessage& message : question.messages) AddRow(message);
  if (inputField) {
    inputField->object->SetActive(question.showTextInputField);
    inputField->longest = question.maxInputLength;
    inputField->SetWords({});
    if (question.showTextInputField)
      inputField->object->SetSiblingIndex(int(messageContainerTransform->object->Children().size()) - 1);
  }
  SetTapOff(question.callCancelOnTapOff, question.manualCloseOnly);
  allowedToClose = question.allowedToClose;
  SetPopupButtons(question);
  Activate();
  if (inputField && question.showTextInputField) inputField->EditAll();  // so that the player can type at once
}

void GenericPopup::SetTitle(const std::string& title, TitleColours colour, bool showExitButton) {
  if (titleTextMesh) WriteText(*titleTextMesh, title, isAlreadyLocalized, {}, {XMLDatabase::Tutorial});
  if (const std::string* sprite = titleImage ? SpriteOf(titleColours, colour) : nullptr)
    titleImage->colour = Theme::ColourNamed(*sprite);
  ShowPart(exitButton, showExitButton);
}

void GenericPopup::ClearContainer() {
  if (!messageContainerTransform) return;
  const std::vector<SceneObject*> rows = messageContainerTransform->object->Children();
  for (SceneObject* row : rows)
    if (!inputField || row != inputField->object) Discard(row);
}

void GenericPopup::AddRow(GenericPopupMessage message) {
  message.alreadyLocalized |= isAlreadyLocalized;
  if (!messageContainerTransform) return;
  SceneObject* container = messageContainerTransform->object;
  if (const SceneObject* own = message.OverridePrefab())
    CopyObject(own, container);
  else if (messageContainerPrefab)
    Copy(messageContainerPrefab.Get(), container)->SetPopupMessage(message);
}

void GenericPopup::SetTapOff(bool callCancelOnTapOff, bool manualCloseOnly) {
  if (!popupControl) return;
  popupControl->CloseButton = callCancelOnTapOff ? cancelButton : exitButton;
  if (manualCloseOnly) popupControl->manualCloseOnly = true;
}

void GenericPopup::SetPopupButtons(const Question& question) {
  // A tap outside presses cancel even while that button is hidden, so it must not keep the callback of an earlier
  // question.
  okButtonCallback = question.ok.empty() ? Action<>() : question.onOk;
  cancelButtonCallback = question.cancel.empty() ? Action<>() : question.onCancel;
  const auto setButton = [this](const Ref<Button>& button, const Ref<LocalizedLabel>& label, const std::string& text,
                                bool interactable, TitleColours colour) {
    if (!button) return;
    button->object->SetActive(!text.empty());
    if (!text.empty()) WriteLabel(*button, label, text, isAlreadyLocalized);
    button->interactable = interactable;
    if (const std::string* sprite = SpriteOf(buttonColours, colour)) button->look = *sprite;
  };
  setButton(okButton, okButtonTextMesh, question.ok, question.okInteractable, question.okColour);
  setButton(cancelButton, cancelButtonTextMesh, question.cancel, question.cancelInteractable, question.cancelColour);
  if (okButton) okButton->costs = question.okCosts;
  ShowPart(okButtonAdIcon, question.okAdIcon);
  ShowPart(cancelButtonAdIcon, question.cancelAdIcon);
}

void GenericPopup::Activate() {
  if (object->Active()) OpenAnimation();  // otherwise OnEnable() starts it
  object->SetActive(true);
}

// A dialog that is destroyed on closing calls back before it closes. One that is reused closes first, since the
// callback may show it again.
void GenericPopup::Answer(const Action<>& buttonCallback) {
  const Action<> callback = buttonCallback;  // a copy, because the dialog may get new callbacks before the call
  const Ref<GenericPopup> self = this;
  if (destroyOnClose) callback();
  if (!self) return;
  windowClosing = allowedToClose;
  CloseWindow();
  Control::IgnoreSecondPress();
  if (!destroyOnClose) callback();
  // With a closing animation, guides receive this event twice: CloseWindow() raises it, too.
  anyClosing.Raise();
}

void GenericPopup::OnOkButtonClick() {
  if (windowClosing) return;
  if (inputField) _inputFieldContent = inputField->Words();
  Answer(okButtonCallback);
}

void GenericPopup::OnCancelButtonClick() {
  if (!windowClosing) Answer(cancelButtonCallback);
}

void GenericPopup::GenericPopupCloseWindow() {
  windowClosing = allowedToClose;
  CloseWindow();
}
