#include "game/cards/record/events/RewardType.h"

#include "engine/base/OrderedMap.h"

RewardType RewardTypeOf(const std::string& word) {
  static const std::map<std::string, RewardType> meanings = {
      {"Coins", RewardType::Gold},  {"Gold", RewardType::Gold},      {"Gems", RewardType::Gem},
      {"Gem", RewardType::Gem},     {"Card", RewardType::CardGrant}, {"EventTicket", RewardType::EventTicket},
      {"Chest", RewardType::Chest}, {"Emote", RewardType::Emote},    {"Avatar", RewardType::Avatar}};
  return engine::LookupOr(meanings, word, RewardType::None);
}

RewardType CardsOfRarity(const std::string& rarity) {
  static const std::map<std::string, RewardType> rarities = {
      {"Rare", RewardType::RareCard}, {"Epic", RewardType::EpicCard}, {"Legendary", RewardType::LegendaryCard}};
  return engine::LookupOr(rarities, rarity, RewardType::CommonCard);
}
