// What the player owns and has chosen lies in his record.
#include "game/garage/skins/SkinDb.h"
#include "game/save/player/PlayerInfo.h"

namespace Skins {
namespace {

PlayerData* Record() { return PlayerInfo::Available() ? PlayerInfo::Instance()->userData.get() : nullptr; }

}  // namespace

const SkinInfo* SkinDb::GetSelectedSkinByCarID(int carId) const {
  if (const PlayerData* record = Record()) {
    const auto& chosen = record->selectedSkinsById.Get();
    if (const auto found = chosen.find(carId); found != chosen.end()) return GetSkinByGuid(found->second);
  }
  const std::span<const SkinInfo> skins = GetSkinsForCar(carId);
  if (!skins.empty()) return &skins.front();
  LogError("Cannot change skin for car: {}. This car has no skins assigned in SkinsDatabase object!", carId);
  return nullptr;
}

void SkinDb::SetSelectedSkinForCar(int carId, const std::string& guid) {
  const SkinInfo* selected = GetSelectedSkinByCarID(carId);
  if (guid == (selected ? selected->guid : "") || !Record()) return;
  Record()->selectedSkinsById.Change([&](OrderedMap<int, std::string>& chosen) { chosen[carId] = guid; });
  OnSelectedSkinChanged(carId, guid);
}

void SkinDb::UnlockSkin(const std::string& guid) {
  if (PlayerInfo::Available()) PlayerInfo::Instance()->UnlockSkin(guid);
}

bool SkinDb::IsSkinUnlocked(std::string_view guid) const {
  if (!Record()) return false;
  const auto& owned = Record()->ownedSkins.Get();
  return std::find(owned.begin(), owned.end(), guid) != owned.end();
}

}  // namespace Skins
