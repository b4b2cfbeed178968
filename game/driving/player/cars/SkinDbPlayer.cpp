// The skins that the player owns and has selected.
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/SkinDb.h"

namespace Skins {

const SkinInfo* SkinDb::GetSelectedSkinByCarID(int carId) const {
  const PlayerData* player = PlayerInfo::DataIfLoaded();
  if (!player || carId < 0) return nullptr;  // no car: after the first drive, until the player buys one
  if (const std::string* chosen = Lookup(player->selectedSkinsById.Get(), carId)) return GetSkinByGuid(*chosen);
  const std::span<const SkinInfo> skins = GetSkinsForCar(carId);
  if (!skins.empty()) return &skins.front();
  LogError("Cannot change skin for car: {}. This car has no skins assigned in SkinsDatabase object!", carId);
  return nullptr;
}

void SkinDb::SetSelectedSkinForCar(int carId, const std::string& guid) {
  const SkinInfo* selected = GetSelectedSkinByCarID(carId);
  const std::string selectedGuid = selected ? selected->guid : "";
  PlayerData* player = PlayerInfo::DataIfLoaded();
  if (!player || guid == selectedGuid) return;
  player->selectedSkinsById.Change([&](OrderedMap<int, std::string>& skins) { skins[carId] = guid; });
  OnSelectedSkinChanged(carId, guid);
}

void SkinDb::UnlockSkin(const std::string& guid) { PlayerInfo::Instance()->UnlockSkin(guid); }

bool SkinDb::IsSkinUnlocked(std::string_view guid) const {
  const PlayerData* player = PlayerInfo::DataIfLoaded();
  return player && Contains(player->ownedSkins, guid);
}

}  // namespace Skins
