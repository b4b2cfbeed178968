#include "game/cards/record/player/PublicProfile.h"

#include "game/shared/core/text/LocalizationManager.h"

std::string PublicProfile::GetLanguageCode() const {
  return languageCode.empty() ? LocalizationManager::DEFAULT_PREF_VALUE : languageCode;
}

std::string PublicProfile::GetPublicProfileJson() const { return JsonText(ToJson(*this)); }
