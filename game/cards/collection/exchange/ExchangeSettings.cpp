#include "game/cards/collection/exchange/ExchangeSettings.h"

#include "game/cards/record/CardPools.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/Say.h"

ExchangeSettings& ExchangeSettings::Instance() {
  static ExchangeSettings settings;
  return settings;
}

const ExchangeInput* ExchangeSettings::InputOf(const std::string& rarity) const {
  const auto found = std::ranges::find(settings.exchangeInputs, rarity, &ExchangeInput::rarity);
  return found == settings.exchangeInputs.end() ? nullptr : &*found;
}

std::string ExchangeSettings::GetInputsString() const {
  std::vector<std::string> words;
  for (const ExchangeInput& input : settings.exchangeInputs)
    words.push_back(SayTagged("txt" + input.rarity, input.rarity));
  return fmt::format("{}", fmt::join(words, ", "));
}

const PlayerInfoStatic* ExchangeSettings::GetOutputPlayer(const PlayerInfoStatic* player1,
                                                          const PlayerInfoStatic* player2) const {
  const auto recipe = std::ranges::find_if(settings.exchangeOutputs, [&](const ExchangeOutput& output) {
    return output.playerIn1 == player1->id && output.playerIn2 == player2->id && !output.playersOut.empty();
  });
  if (recipe != settings.exchangeOutputs.end())
    return Inventory::Instance()->GetPlayerInfoStatic(Random::ForRewards().OneOf(recipe->playersOut));
  std::vector<int> excluded{player1->id, player2->id};
  const CardPool* pool = CardPools::GetPool(settings.cardPool);
  const CardList drawn = CardPools::GetCardsFromPoolByRarity(pool, player1->rarity, /*count*/ 1,
                                                             /*allowDuplicates*/ false, &excluded);
  if (!drawn.empty()) return drawn[0];
  LogWarning("Pool roll returned an empty list meaning it couldn't find anything. Returning null for GetOutputPlayer.");
  return nullptr;
}

ExchangeSettings::Day ExchangeSettings::IsExchangeOpen() {
  const DateTime now = GameClock::UtcNow();
  const int day = Instance().settings.exchangeDayOfWeek;
  if (day == now.DayOfWeek()) return {true, now.Date() + TimeSpan::Days(1) - now};
  return {false, StandardModule::ExtensionMethods::Next(now, day) - now};
}

int ExchangeSettings::RemainingExchanges() {
  if (!UserData::FinishedLoading()) return 0;
  UserData::Instance->ResetExchangeCount();  // if it is from an earlier day
  return std::max(Instance().settings.exchangeUses - UserData::Instance->ExchangeCount(), 0);
}
