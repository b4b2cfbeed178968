// For play scripts, in the menu of the card game:
//   match New           begins such a match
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

// What a player of no patience would press next: any truck, or the lime button.
void PlayOn() {
  const MatchScreen* screen = Find<MatchScreen>();
  if (screen && screen->CanSend()) {
    std::vector<HandCard*> waiting;
    for (const Ref<HandCard>& card : screen->hand)
      if (!card->Sent() && card->Reachable()) waiting.push_back(card.Get());
    if (!waiting.empty()) Random::OneOf(waiting)->Press();
    return;
  }
  for (Button* button : FindAll<Button>())
    if (button->look == "next" && button->Reachable()) return button->Press();
}

// A second between two presses leaves room for what answers.
const PlayVerb matchesVerb("matches", [](PlayStep& step) {
  static int ended = 0, listening = 0;
  static double next = 0;
  if (step.frame == 0) ended = 0;
  if (!listening++)
    GameController::MatchEnded.Add([](const MatchSummary& match) {
      ++ended;
      Log("[Play] match {} ended: {}, {} trophies, {} coins", ended, NameOf(match.result), match.trophies, match.coins);
    });
  ++step.frame;
  if (Time::RealNow() >= next) {
    next = Time::RealNow() + 1;
    PlayOn();
  }
  const bool home = !Find<MatchScreen>() && StandardUIController::IfAvailable();
  return ended >= std::stoi(step.Need(1)) && home;
});

}  // namespace
