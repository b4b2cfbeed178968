#include "game/online/social/PublicProfile.h"

std::string PublicProfile::GetLanguageCode() const {
  NotBuilt("PublicProfile::GetLanguageCode");
  return languageCode;
}

std::string PublicProfile::GetPublicProfileJson() const { return JsonText(ToJson(*this)); }
