#include "game/cards/record/CardReport.h"

#include "game/cards/record/chests/ChestSaveContainer.h"
#include "game/cards/record/player/UserData.h"

void CardReport::Send(const std::string& name, Values values, std::optional<int> arena) {
  if (!arena && UserData::Instance && values.price == 0) arena = UserData::Instance->Arena();
  if (arena) values.price = float(*arena);
  StandardModule::PlayerStat::Report(name, WithPlayerStatus(std::move(values)));
}

CardReport::Values CardReport::WithPlayerStatus(Values values) {
  const auto* chests = ChestSaveContainer::IfAvailable();
  values.grantBalance = chests ? chests->NumEmptySlots() : -1;
  const UserData* player = UserData::Instance.Get();
  if (!player) return values;
  values.moves = player->TotalTrophies();
  values.score = player->PremiumCurrency();
  values.currentBalance = player->FreemiumCurrency();
  return values;
}
