// What the player owns and has chosen. Until his record exists, it lasts as long as the program runs.
#include "game/garage/skins/SkinDb.h"

namespace Skins {
namespace {

std::map<int, std::string> selectedSkinsById;
std::set<std::string, std::less<>> ownedSkins;

}  // namespace

const SkinInfo* SkinDb::GetSelectedSkinByCarID(int carId) const {
  if (const auto chosen = selectedSkinsById.find(carId); chosen != selectedSkinsById.end())
    return GetSkinByGuid(chosen->second);
  const std::span<const SkinInfo> skins = GetSkinsForCar(carId);
  if (!skins.empty()) return &skins.front();
  LogError("Cannot change skin for car: {}. This car has no skins assigned in SkinsDatabase object!", carId);
  return nullptr;
}

void SkinDb::SetSelectedSkinForCar(int carId, const std::string& guid) {
  const SkinInfo* selected = GetSelectedSkinByCarID(carId);
  if (guid == (selected ? selected->guid : "")) return;
  NotBuilt("PlayerData::selectedSkinsById");
  selectedSkinsById[carId] = guid;
  OnSelectedSkinChanged(carId, guid);
}

void SkinDb::UnlockSkin(const std::string& guid) {
  NotBuilt("PlayerInfo::UnlockSkin");
  ownedSkins.insert(guid);
}

bool SkinDb::IsSkinUnlocked(std::string_view guid) const { return ownedSkins.count(guid) > 0; }

}  // namespace Skins
