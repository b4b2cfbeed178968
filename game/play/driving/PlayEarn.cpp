// For play scripts:
//   earn 50000 Coin     what a reward would give; "earn 52 Car" is the car of that number
//   mod Body            a mod for that part of any small car
//   driven 4500         metres from earlier today
#include "engine/play/PlayScript.h"
#include "game/driving/player/PlayerInfo.h"

namespace {

const PlayVerb earnVerb("earn", [](PlayStep& step) {
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!step.OrGiveUp(player && player->userData)) return false;
  ResourceType kind = ResourceType::Coin;
  FromJson(Json(step.Need(2)), "earn", kind);
  const int amount = std::stoi(step.Need(1));
  kind == ResourceType::Car ? player->AddReward(kind, amount) : player->AddCurrency(kind, amount);
  return true;
});

const PlayVerb modVerb("mod", [](PlayStep& step) {
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!step.OrGiveUp(player && player->userData)) return false;
  player->AddUnusedBonusPart(CarBonusPart{.PartName = step.Need(1), .NumStars = 1, .ValidForAllCarsOfTier = 1}, {},
                             false);
  return true;
});

const PlayVerb drivenVerb("driven", [](PlayStep& step) {
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!step.OrGiveUp(player && player->userData)) return false;
  player->UpdateDistanceTravelled(std::stof(step.Need(1)));
  return true;
});

}  // namespace
