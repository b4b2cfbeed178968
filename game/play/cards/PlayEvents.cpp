// A step for play scripts, in a match of the card game:
//   outcome Win 7              ends the match with this many guests won, and returns to the menu
#include "engine/play/PlayScript.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/streets/MatchScreen.h"
#include "game/cards/menus/StandardUIController.h"

namespace {

const PlayVerb outcomeVerb("outcome", [](PlayStep& step) {
  const MatchScreen* match = Find<MatchScreen>();
  if (!step.WaitFor(match && match->CanSend(), 30)) return false;
  const auto result = Parse<MatchResult>(step.Argument(1));
  if (!result) throw std::runtime_error("no match ends like this");
  GameController& game = *GameController::Instance;
  game.guestsWon = step.words.size() > 2 ? std::stoi(step.words[2]) : 0;
  game.GameOverEconomyGrant(*result, /*bonusCoinGrant*/ 0, /*arena*/ -1);
  StandardUIController::FadeToNewScene("StandardMenu", {0, 0, 0, 1}, 2);
  return true;
});

}  // namespace
