#include "game/driving/progression/crates/CratesList.h"

#include "game/driving/player/PlayerInfo.h"
#include "game/driving/progression/crates/CratesSystem.h"
#include "game/driving/screens/CanvasManager.h"

void CratesList::Fill(const std::vector<Ref<CratesListItem>>& rows, Component* owner,
                      std::function<void(int)> onClick) {
  const CratesSystem& crates = *CratesSystem::Instance();
  const std::vector<CrateData> available = crates.GetAllAvailableCrates();
  for (size_t i = 0; i < std::min(rows.size(), available.size()); ++i) {
    const int id = available[i].CrateID;
    rows[i]->Populate(available[i], {owner, [onClick, id] { onClick(id); }}, crates.IsFreeCrateAvailable(id));
  }
}

bool CratesList::Open(int crateId) {
  CratesSystem& crates = *CratesSystem::Instance();
  if (crates.IsFreeCrateAvailable(crateId)) {
    crates.OpenFreeCrate(crateId);
    return true;
  }
  if (!crates.CanBuyCrate(crateId)) return false;
  crates.BuyCrate(crateId, false);
  return true;
}

void CratesList::OfferKeys(int crateId) {
  using KeyType = ResourcePopUp::KeyType;
  const PlayerInfo& player = *PlayerInfo::Instance();
  const int ownedKeys[] = {player.BronzeKey(), player.SilverKey(), player.GoldKey()};
  KeyType type = KeyType::Gold;
  if (crateId == 0) type = KeyType::Bronze;
  if (crateId == 1) type = KeyType::Silver;
  int price = 1;
  CrateData crate;
  if (CratesSystem::Instance()->GetCrateData(crateId, crate)) {
    const auto keyCost = std::ranges::find_if(crate.CrateCosts, [](const ResourceItem& cost) {
      return IsOneOf(cost.rType, {ResourceType::BronzeKey, ResourceType::SilverKey, ResourceType::GoldKey});
    });
    if (keyCost != crate.CrateCosts.end()) price = keyCost->value;
  }
  CanvasManager::Instance()->ShowGetMoreKeysPopup(price - ownedKeys[size_t(type)], type);
}
