#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

struct ChestInfo;

// Lists what a chest holds, above all else and inside the screen. Closes as a tooltip does, and with what opened it.
class MiniChestWindow : public Component {
 public:
  Ref<SceneObject> commonCardsContainer, rareCardsContainer, epicCardsContainer, legendaryCardsContainer,
      normalCardsContainer, grantCardsContainer, gemContainer, coinContainer, ticketsContainer;
  Ref<Text> commonCardsText, rareCardsText, epicCardsText, legendaryCardsText, gemCount, coinCount, ticketCount;
  Ref<Text> grantCardsText;  // copied for each line

  void SetInfo(const ChestInfo& chestInfo, bool showGrantNames);
  void Close() { Destroy(object); }
  void OnCreate() override { made = Time::frame; }
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(MiniChestWindow, Component, commonCardsContainer, rareCardsContainer, epicCardsContainer,
          legendaryCardsContainer, normalCardsContainer, grantCardsContainer, gemContainer, coinContainer,
          ticketsContainer, commonCardsText, rareCardsText, epicCardsText, legendaryCardsText, gemCount, coinCount,
          ticketCount, grantCardsText)

 private:
  void AddLine(const std::string& text);
  Ref<SceneObject> opener;
  int64_t made = 0;  // the frame
};
