// Steps for play scripts in the driving game:
//   earn 50000 Coin     gives a reward; "earn 52 Car" gives the car with this id
//   mod Body            gives a mod for this part, for all cars of the lowest tier
//   driven 4500         adds metres to today's distance
#include "engine/play/PlayScript.h"
#include "game/driving/player/PlayerInfo.h"

namespace {

const PlayVerb earnVerb("earn", [](PlayStep& step) {
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!step.WaitFor(player && player->userData)) return false;
  ResourceType kind = ResourceType::Coin;
  FromJson(Json(step.Argument(2)), "earn", kind);
  const int amount = std::stoi(step.Argument(1));
  if (kind == ResourceType::Car)
    player->AddReward(kind, amount);
  else
    player->AddCurrency(kind, amount);
  return true;
});

const PlayVerb modVerb("mod", [](PlayStep& step) {
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!step.WaitFor(player && player->userData)) return false;
  const CarBonusPart mod{.PartName = step.Argument(1), .NumStars = 1, .ValidForAllCarsOfTier = 1};
  player->AddUnusedBonusPart(mod, {}, /*isBonusPartFromTutorial*/ false);
  return true;
});

const PlayVerb drivenVerb("driven", [](PlayStep& step) {
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!step.WaitFor(player && player->userData)) return false;
  player->UpdateDistanceTravelled(std::stof(step.Argument(1)));
  return true;
});

}  // namespace
