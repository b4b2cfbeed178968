#include "game/cards/store/popups/RatePopup.h"

#include "engine/platform/OpenAddress.h"
#include "game/cards/windows/PopupControl.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/ui/RatePromptGate.h"

REGISTER(RatePopup)

void RatePopup::OnEnable() {
  QvWindow::OnEnable();
  if (popupControl) popupControl->SetManualClose(true);
  if (inputField && LocalizationManager::IsActive())
    inputField->SetWords(LocalizationManager::Instance()->GetTextWithTag("txtTellUs"));
}

void RatePopup::GoToGameRating() {
  RatePromptGate::RegisterUserRated();
  if (QvGameManager::Available()) OpenAddress(QvGameManager::Instance()->GetGameRatingLink());
  CloseWindow();
}

void RatePopup::AskLaterClose() {
  RatePromptGate::AskLater();
  CloseWindow();
}
