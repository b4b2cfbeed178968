#include "game/shared/ui/QvDialogMono.h"

#include "game/shared/ui/AndroidBackButtonHandler.h"

REGISTER(QvDialogMono)

void QvDialogMono::OnEnable() { RegisterDialogForBackButton(); }
void QvDialogMono::OnDisable() { UnregisterDialogFromBackButton(); }

void QvDialogMono::RegisterDialogForBackButton() {
  if (canDismissWithBackButton && AndroidBackButtonHandler::Available())
    AndroidBackButtonHandler::Instance()->RegisterDialog(Action<>(this, &QvDialogMono::OnAndroidBackButtonPressed));
}

void QvDialogMono::UnregisterDialogFromBackButton() {
  if (canDismissWithBackButton && AndroidBackButtonHandler::Available())
    AndroidBackButtonHandler::Instance()->UnregisterDialog(Action<>(this, &QvDialogMono::OnAndroidBackButtonPressed));
}

void QvDialogMono::OnAndroidBackButtonPressed() {
  if (canDismissWithBackButton) object->SetActive(false);
}
