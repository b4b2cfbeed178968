#include "game/cards/season/rewards/RewardLists.h"

#include <charconv>

#include "game/cards/record/Inventory.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/ChestInfo.h"

bool RewardLists::Exists(const RewardInfo& reward) {
  const std::string& id = reward.rewardId;
  if (reward.rewardType == "Chest") return Parse<ChestType>(id).has_value();
  if (reward.rewardType != "Card") return true;
  if (id == "Common" || id == "Rare" || id == "Epic" || id == "Legendary") return true;
  int card = -1;
  const auto [end, fault] = std::from_chars(id.data(), id.data() + id.size(), card);
  if (fault != std::errc() || end != id.data() + id.size()) return false;
  return !Inventory::FinishedLoading() || Inventory::Instance()->GetPlayerInfoStatic(card);
}

int RewardLists::PlayersArena() { return UserData::Instance ? UserData::Instance->Arena() : 0; }
