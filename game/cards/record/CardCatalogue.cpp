#include "game/cards/record/CardCatalogue.h"

#include <algorithm>

#include "engine/base/Log.h"

void UpgradeInfoData::Add(const std::string& rarity, const InventoryItemUpgrade& row) {
  if (!data.emplace(rarity, row).second) throw std::runtime_error("two rows of upgrades for " + rarity);
}

void PlayerTypeInfo::Include(const PlayerInfoStatic& card) {
  const auto raise = []<class T>(T& highest, const std::vector<T>& values) {
    for (const T value : values) highest = std::max(highest, value);
  };
  raise(overallMax, card.overall);
  raise(stat1Max, card.stat1);
  raise(stat2Max, card.stat2);
  raise(stat3Max, card.stat3);
  raise(stat4Max, card.stat4);
  raise(stat5Max, card.stat5);
  raise(stat6Max, card.stat6);
  raise(stat7Max, card.stat7);
  raise(stat8Max, card.stat8);
  raise(stat9Max, card.stat9);
  raise(stat10Max, card.stat10);
  raise(stat11Max, card.stat11);
  raise(stat12Max, card.stat12);
  raise(stat13Max, card.stat13);
}

bool PlayerInfoDynamic::isInLoadouts() const {
  return std::any_of(rosterSlots.begin(), rosterSlots.end(), [](int slot) { return slot >= 0; });
}

std::string PlayerInfoDynamic::ToString() const { return engine::JsonText(engine::ToJson(*this)); }
