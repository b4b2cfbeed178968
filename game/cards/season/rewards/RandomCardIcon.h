#pragma once
#include "game/Game.h"

// Shows a card of which only the rarity is known.
class RandomCardIcon : public Component {
 public:
  Ref<SceneObject> commonCard, rareCard, epicCard, legendaryCard;
  bool IsSet() const { return isSet; }
  void SetCardRarity(const std::string& rarity);
  MEMBERS(RandomCardIcon, Component, commonCard, rareCard, epicCard, legendaryCard)

 private:
  bool isSet = false;
};
