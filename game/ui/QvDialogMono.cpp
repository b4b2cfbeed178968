#include "game/ui/QvDialogMono.h"

REGISTER(QvDialogMono)
void QvDialogMono::OnAndroidBackButtonPressed() { NotBuilt("QvDialogMono::OnAndroidBackButtonPressed"); }
void QvDialogMono::OnEnable() { NotBuilt("QvDialogMono::OnEnable"); }
void QvDialogMono::OnDisable() { NotBuilt("QvDialogMono::OnDisable"); }
void QvDialogMono::UnregisterDialogFromBackButton() { NotBuilt("QvDialogMono::UnregisterDialogFromBackButton"); }
