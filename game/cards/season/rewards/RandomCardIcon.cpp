#include "game/cards/season/rewards/RandomCardIcon.h"

#include "engine/base/Format.h"
#include "game/cards/record/PlayerInfoStatic.h"

REGISTER(RandomCardIcon)

void RandomCardIcon::SetCardRarity(const std::string& rarity) {
  static_assert(std::size(cardRarities) == 4, "a further rarity needs its back here");
  const std::string name = LowerCase(rarity);
  ShowPart(commonCard, name == "common");
  ShowPart(rareCard, name == "rare");
  ShowPart(epicCard, name == "epic");
  ShowPart(legendaryCard, name == "legendary");
  isSet = true;
}
