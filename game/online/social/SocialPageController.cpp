#include "game/online/social/SocialPageController.h"

void SocialPageController::NotifyContainer(NotifyOption, bool) { NotBuilt("SocialPageController::NotifyContainer"); }
void SocialPageController::NotifySubpages() { NotBuilt("SocialPageController::NotifySubpages"); }
void SocialPageController::SetToggleCallbacks() { NotBuilt("SocialPageController::SetToggleCallbacks"); }
void SocialPageController::TabToggleChanged() { NotBuilt("SocialPageController::TabToggleChanged"); }
