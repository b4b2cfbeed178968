// For play scripts: `earn 50000 Coin` gives what a reward would give.
#include "engine/play/PlayScript.h"
#include "game/save/player/PlayerInfo.h"

namespace {

const PlayVerb earnVerb("earn", [](PlayStep& step) {
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!step.OrGiveUp(player && player->userData)) return false;
  ResourceType kind = ResourceType::Coin;
  FromJson(Json(step.Need(2)), "earn", kind);
  player->AddCurrency(kind, std::stoi(step.Need(1)));
  return true;
});

}  // namespace
