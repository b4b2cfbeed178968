#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"
#include "game/cards/record/CardPools.h"
#include "game/cards/record/PlayerInfoStatic.h"

// What an exchange of cards of one rarity takes and costs.
struct ExchangeInput {
  std::string rarity;
  int minArena = 0;
  int count = 0;  // copies taken from each of the two cards, and copies given of the new one
  int cost = 0;
  bool usesGems = false;
};
FIELDS(ExchangeInput, rarity, minArena, count, cost, usesGems)

// Two cards, given in this order, become one of `playersOut`.
struct ExchangeOutput {
  int playerIn1 = 0, playerIn2 = 0;
  std::vector<int> playersOut;
};
FIELDS(ExchangeOutput, playerIn1, playerIn2, playersOut)

// If you change these values, also change the texts that mention the day, the rarity or the price: txtExchangeShop,
// txtNoExchangesLeft, txtNextSunday, and the one in ShopCardExchange::OpenExchangePopup().
struct ExchangeSettingsCatalog {
  bool exchangeEnabled = true;
  int exchangeDayOfWeek = 0;  // UTC; 0 is Sunday
  int exchangeUses = 8;       // per exchange day
  std::vector<ExchangeInput> exchangeInputs{{.rarity = "Legendary", .count = 1, .cost = 40, .usesGems = true}};
  std::vector<ExchangeOutput> exchangeOutputs;
  // The new card is drawn from this pool, unless `exchangeOutputs` lists the two cards.
  std::string cardPool = CardPools::allCards;
};
FIELDS(ExchangeSettingsCatalog, exchangeEnabled, exchangeDayOfWeek, exchangeUses, exchangeInputs, exchangeOutputs,
       cardPool)

// The rules for exchanging spare copies of two cards for another card of the same rarity, on one day of the week.
class ExchangeSettings {
 public:
  ExchangeSettingsCatalog settings;

  const ExchangeInput* InputOf(const std::string& rarity) const;  // null if cards of this rarity can't be exchanged
  std::string GetInputsString() const;
  const PlayerInfoStatic* GetOutputPlayer(const PlayerInfoStatic* player1, const PlayerInfoStatic* player2) const;

  static ExchangeSettings& Instance();
  static bool IsExchangeEnabled() { return Instance().settings.exchangeEnabled; }
  struct Day {
    bool open = false;
    TimeSpan left;  // until it closes or opens
  };
  static Day IsExchangeOpen();
  static int RemainingExchanges();
};
