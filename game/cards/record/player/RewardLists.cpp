#include "game/cards/record/player/RewardLists.h"

#include "engine/base/Format.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/player/UserData.h"

bool RewardLists::Exists(const RewardInfo& reward) {
  const std::string& id = reward.rewardId;
  if (reward.Kind() == RewardType::Chest) return Parse<ChestType>(id).has_value();
  if (reward.Kind() != RewardType::CardGrant) return true;
  if (Contains(cardRarities, id)) return true;
  const std::optional<int64_t> card = ParseInteger(id);
  return card && (!Inventory::FinishedLoading() || Inventory::Instance()->GetPlayerInfoStatic(int(*card)));
}

int RewardLists::PlayersArena() { return UserData::Instance ? UserData::Instance->Arena() : 0; }
