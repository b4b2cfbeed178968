#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

struct ChestInfo;

// Lists the contents of a chest, on top of everything and within the screen. Closes like a tooltip, or with its opener.
class MiniChestWindow : public Component {
 public:
  Ref<SceneObject> commonCardsContainer, rareCardsContainer, epicCardsContainer, legendaryCardsContainer,
      normalCardsContainer, grantCardsContainer, gemContainer, coinContainer, ticketsContainer;
  Ref<Text> commonCardsText, rareCardsText, epicCardsText, legendaryCardsText, gemCount, coinCount, ticketCount;
  Ref<Text> grantCardsText;  // template for each line

  void SetInfo(const ChestInfo& chestInfo, bool showGrantNames);
  void Close() { Destroy(object); }
  void OnCreate() override { creationFrame = Time::frame; }
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(MiniChestWindow, Component, commonCardsContainer, rareCardsContainer, epicCardsContainer,
          legendaryCardsContainer, normalCardsContainer, grantCardsContainer, gemContainer, coinContainer,
          ticketsContainer, commonCardsText, rareCardsText, epicCardsText, legendaryCardsText, gemCount, coinCount,
          ticketCount, grantCardsText)

 private:
  void AddLine(const std::string& text);
  Ref<SceneObject> opener;
  int64_t creationFrame = 0;
};
