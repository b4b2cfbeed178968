#include "game/driving/progression/crates/CrateCounter.h"

#include "game/driving/player/PlayerInfo.h"
#include "game/driving/progression/crates/CratesSystem.h"
#include "game/driving/screens/CanvasManager.h"

void CrateCounter::Fill(const std::vector<Ref<CratesListItem>>& rows, Component* owner,
                        std::function<void(int)> onClick) {
  const CratesSystem& crates = *CratesSystem::Instance();
  const std::vector<CrateData> known = crates.GetAllAvailableCrates();
  for (size_t i = 0; i < std::min(rows.size(), known.size()); ++i) {
    const int id = known[i].CrateID;
    rows[i]->Populate(known[i], {owner, [onClick, id] { onClick(id); }}, crates.IsFreeCrateAvailable(id));
  }
}

bool CrateCounter::Open(int crateId) {
  CratesSystem& crates = *CratesSystem::Instance();
  if (crates.IsFreeCrateAvailable(crateId)) {
    crates.OpenFreeCrate(crateId);
    return true;
  }
  if (!crates.CanBuyCrate(crateId)) return false;
  crates.BuyCrate(crateId, false);
  return true;
}

void CrateCounter::OfferKeys(int crateId) {
  using KeyType = ResourcePopUp::KeyType;
  const PlayerInfo& player = *PlayerInfo::Instance();
  CrateData crate;
  if (!CratesSystem::Instance()->GetCrateData(crateId, crate)) return;
  const auto offer = [](int missing, KeyType kind) { CanvasManager::Instance()->ShowGetMoreKeysPopup(missing, kind); };
  for (const ResourceItem& cost : crate.CrateCosts) {
    if (cost.rType == ResourceType::BronzeKey) return offer(cost.value - player.BronzeKey(), KeyType::Bronze);
    if (cost.rType == ResourceType::SilverKey) return offer(cost.value - player.SilverKey(), KeyType::Silver);
    if (cost.rType == ResourceType::GoldKey) return offer(cost.value - player.GoldKey(), KeyType::Gold);
  }
  LogError("[CrateCounter] crate {} costs no keys", crateId);
}
