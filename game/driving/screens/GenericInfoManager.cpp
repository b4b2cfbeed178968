#include "game/driving/screens/GenericInfoManager.h"

#include "engine/platform/Screen.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/FadeOutText.h"

REGISTER(GenericInfoMessage)
REGISTER(GenericInfoManager)

void GenericInfoMessage::SetMessage(const std::string& title, const std::string& info) {
  Write(titleText, title);
  Write(infoText, info);
  ShowParts(titleElements, !title.empty());
}

void GenericInfoManager::ShowGenericText(const std::string& title, const std::string& infoText, bool toast) {
  queue.push_back({title, infoText, toast});
  ShowOldest();
}

void GenericInfoManager::Answer(const std::string& title, const std::string& infoText) {
  std::erase_if(queue, [](const GenericInfo& waiting) { return waiting.toaster; });
  queue.push_front({title, infoText, true});
  ClearGenericTextAndPlayNext();
}

// Notices also wait while the countdown to a race is shown.
bool GenericInfoManager::IsHeld() const {
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  if (canvas && canvas->countDownText && canvas->countDownText->Speaks()) return true;
  return std::ranges::any_of(waitsFor, [](const auto& other) { return other && other->Active(); });
}

void GenericInfoManager::OnUpdate() {
  if (!genericTextMessage) return;
  constexpr float aside = -120;  // canvas units: on the map the mission has the right side
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  const bool onMap = canvas && canvas->currentUIState == UIState::MISSION_SCREEN && !Screen::Upright();
  if (Rect* rect = Rect::Of(object)) rect->SetAt({onMap ? aside : 0, 0});
  if (IsHeld()) return genericTextMessage->object->SetActive(false);  // what has opened over it matters more
  if (!genericTextMessage->object->ActiveSelf()) ShowOldest();
}

void GenericInfoManager::ShowOldest() {
  if (queue.empty() || !object->Active() || !genericTextMessage || IsHeld()) return;
  const GenericInfo info = queue.front();
  queue.pop_front();
  genericTextMessage->object->SetActive(true);
  if (ToasterAnimator) ToasterAnimator->SetTrigger(info.toaster ? "Fade" : "Stay");
  genericTextMessage->SetMessage(info.titleText, info.infoText);
  constexpr float toastTime = 3.5f;  // seconds
  ending.Stop();                     // that of a notice which was cleared
  if (info.toaster) ending = Later(toastTime, &GenericInfoManager::ClearGenericTextAndPlayNext);
}

void GenericInfoManager::ClearGenericTextAndPlayNext() {
  if (!genericTextMessage) return;
  genericTextMessage->object->SetActive(false);
  genericTextMessage->SetMessage("", "");
  ShowOldest();
}
