/*
 * Shows short texts to the player from a queue. ShowGenericText appends an entry and at once calls
 * ShowOldest, which puts the front entry into genericTextMessage, replacing what stands there.
 * Entries wait while the object is inactive or has no message.
 */
#include "game/screens/GenericInfoManager.h"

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

void GenericInfoManager::ShowOldest() {
  if (queue.empty() || !object->Active() || !genericTextMessage) return;
  // Copied, since pop_front destroys the entry that front() refers to.
  const GenericInfo info = queue.front();
  queue.pop_front();
  genericTextMessage->object->SetActive(true);
  if (ToasterAnimator) ToasterAnimator->SetTrigger(info.toaster ? "Fade" : "Stay");
  genericTextMessage->SetMessage(info.titleText, info.infoText);
  constexpr float toastTime = 3.5f;  // seconds
  // Only a toast clears itself; another text stays until ClearGenericTextAndPlayNext is called or
  // a later one replaces it.
  if (info.toaster) Later(toastTime, &GenericInfoManager::ClearGenericTextAndPlayNext);
}

void GenericInfoManager::ClearGenericTextAndPlayNext() {
  if (!genericTextMessage) return;
  genericTextMessage->object->SetActive(false);
  genericTextMessage->SetMessage("", "");
  ShowOldest();
}
