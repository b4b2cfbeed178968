#pragma once
#include "game/cards/windows/Tooltip.h"

struct ChestInfo;

// Lists the contents of a chest.
class MiniChestWindow : public Bubble {
 public:
  Ref<SceneObject> commonCardsContainer, rareCardsContainer, epicCardsContainer, legendaryCardsContainer,
      normalCardsContainer, grantCardsContainer, gemContainer, coinContainer, ticketsContainer;
  Ref<Text> commonCardsText, rareCardsText, epicCardsText, legendaryCardsText, gemCount, coinCount, ticketCount;
  Ref<Text> grantCardsText;  // template for each line

  void SetInfo(const ChestInfo& chestInfo, bool showGrantNames);
  MEMBERS(MiniChestWindow, Bubble, commonCardsContainer, rareCardsContainer, epicCardsContainer,
          legendaryCardsContainer, normalCardsContainer, grantCardsContainer, gemContainer, coinContainer,
          ticketsContainer, commonCardsText, rareCardsText, epicCardsText, legendaryCardsText, gemCount, coinCount,
          ticketCount, grantCardsText)

 private:
  void AddLine(const std::string& text);
};
