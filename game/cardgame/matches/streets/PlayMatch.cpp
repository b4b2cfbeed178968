// For play scripts, in the menu of the card game:
//   match New [Win]     begins such a match; with a result the trucks send themselves, and the match ends like that
//   matches 20          plays on by itself, from PLAY to NEXT
#include "engine/play/PlayScript.h"
#include "game/cardgame/matches/Arena.h"
#include "game/cardgame/matches/GameController.h"
#include "game/cardgame/matches/streets/MatchScreen.h"
#include "game/cardgame/menus/StandardUIController.h"
#include "game/cardgame/record/Inventory.h"

namespace {

const PlayVerb matchVerb("match", [](PlayStep& step) {
  auto* menu = StandardUIController::IfAvailable();
  if (!step.OrGiveUp(menu && GameController::Instance && Inventory::FinishedLoading(), 30)) return false;
  const auto type = Parse<MatchType>(step.Need(1));
  if (!type) throw std::runtime_error("there is no such match");
  GameController& game = *GameController::Instance;
  game.currentArena = Arena::instance->GetArenaInfo(Arena::instance->GetHighestPlayableArenaId());
  game.MatchupsLocked = false;
  game.SetMatchType(*type, -1);
  game.CreateOpponent(*type);
  game.StartGame("Main");
  return true;
});

}  // namespace
