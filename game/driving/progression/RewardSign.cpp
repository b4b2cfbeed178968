#include "game/driving/progression/RewardSign.h"

REGISTER(RewardIcon)

namespace {

struct NamedSign {
  const char *icon, *colour;
};

RewardSign ToSign(const NamedSign& sign) { return {sign.icon, Theme::ColourNamed(sign.colour)}; }

}  // namespace

RewardSign RewardSign::Of(ResourceType type) {
  static_assert(CountUpTo<ResourceType::Skin>() == 12, "has the new kind a sign?");
  static const std::map<ResourceType, NamedSign> signs = {
      {ResourceType::Coin, {"coin", "coin"}},
      {ResourceType::Diamond, {"diamond", "diamond"}},
      {ResourceType::Gas, {"gas", "gas"}},
      {ResourceType::Car, {"body", "white"}},
      {ResourceType::BronzeKey, {"key", "bronze"}},
      {ResourceType::SilverKey, {"key", "silver"}},
      {ResourceType::GoldKey, {"key", "gold"}},
      {ResourceType::EventAttempt, {"attempt", "star"}},
      {ResourceType::CarBonusPart, {"mods", "rare"}},
      {ResourceType::RacePassXP, {"pass", "level"}},
      {ResourceType::Skin, {"customize", "white"}},
  };
  const auto* sign = Lookup(signs, type);
  return sign ? ToSign(*sign) : RewardSign{};
}

RewardSign RewardSign::Of(CrateRewardTypes type) {
  if (const auto currency = CurrencyOf(type)) return Of(*currency);
  if (type == CrateRewardTypes::RacePassXP) return Of(ResourceType::RacePassXP);
  if (const auto rarity = ModRarityOf(type)) return {"mods", OfRarity(*rarity)};
  const std::optional<int> tier = CarTierOf(type);
  if (!tier) return {};
  RewardSign car = Of(ResourceType::Car);
  car.tier = *tier + 1;
  return car;
}

RewardSign RewardSign::OfPart(const std::string& partName) {
  static const std::map<std::string, const char*> icons = {
      {"Body", "body"}, {"Brakes", "brakes"}, {"Engine", "engine"}, {"Turbo", "turbo"}, {"Wheels", "wheels"}};
  const auto* icon = Lookup(icons, partName);
  return icon ? ToSign({*icon, "white"}) : RewardSign{};
}

Colour RewardSign::OfRarity(CarBonusPartRarity rarity) {
  switch (rarity) {
    case CarBonusPartRarity::Rare:
      return Theme::ColourNamed("rare");
    case CarBonusPartRarity::Epic:
      return Theme::ColourNamed("epic");
    case CarBonusPartRarity::Legendary:
      break;
  }
  return Theme::ColourNamed("legendary");
}

void RewardIcon::Show(const RewardSign& reward) {
  if (sign) {
    sign->icon = reward.icon;
    sign->colour = reward.colour;
    sign->object->SetActive(!reward.icon.empty());
  }
  if (tierBadge) tierBadge->SetActive(reward.tier > 0);
  SetText(tier, std::to_string(reward.tier));
}
