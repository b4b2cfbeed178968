#include "game/shared/ui/SettingsButton.h"

#include "engine/platform/OpenAddress.h"
#include "game/shared/startup/QvGameManager.h"  // up: shows a text of its own if there is no such page
#include "services/Settings.h"

REGISTER(SettingsButton)

void SettingsButton::PrivacyPolicy() {
  const std::string page = services::Settings::Text("support.privacyPolicy");
  if (page.empty()) return QvGameManager::Instance()->ShowDefaultPrivacyPolicy();
  OpenAddress(page);
}
