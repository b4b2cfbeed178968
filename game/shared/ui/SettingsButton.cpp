#include "game/shared/ui/SettingsButton.h"

#include "engine/platform/OpenAddress.h"
#include "services/Settings.h"

REGISTER(SettingsButton)

void SettingsButton::PrivacyPolicy() { OpenAddress(Settings::Need("support.privacyPolicy")); }
