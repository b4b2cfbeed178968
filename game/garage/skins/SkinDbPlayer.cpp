// What the player owns and has chosen.
#include "game/garage/skins/SkinDb.h"

namespace Skins {

const SkinInfo* SkinDb::GetSelectedSkinByCarID(int) const {
  NotBuilt("PlayerData::selectedSkinsById");
  return nullptr;
}

void SkinDb::SetSelectedSkinForCar(int, const std::string&) { NotBuilt("PlayerData::selectedSkinsById"); }
void SkinDb::UnlockSkin(const std::string&) { NotBuilt("PlayerInfo::UnlockSkin"); }

bool SkinDb::IsSkinUnlocked(std::string_view) const {
  NotBuilt("PlayerData::ownedSkins");
  return false;
}

}  // namespace Skins
