// Steps for play scripts in the menu of the card game:
//   match New           starts a match of this type
//   settled             fails unless the player still has what the last match brought, and the history shows it
//   matches 20          plays 20 matches, from PLAY to NEXT
#include "engine/play/PlayScript.h"
#include "game/cards/arenas/ArenaScreen.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/streets/MatchScreen.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/matches/MatchHistoryFile.h"
#include "game/cards/record/player/UserData.h"

namespace {

const PlayVerb matchVerb("match", [](PlayStep& step) {
  auto* menu = StandardUIController::IfAvailable();
  if (!step.WaitFor(menu && GameController::Instance && Inventory::FinishedLoading(), 30)) return false;
  const auto type = Parse<MatchType>(step.Argument(1));
  if (!type) throw std::runtime_error("there is no such match");
  GameController& game = *GameController::Instance;
  game.currentArena = Arena::instance->GetArenaInfo(Arena::instance->GetHighestPlayableArenaId());
  game.SetMatchType(*type, /*eventID*/ -1);
  game.CreateOpponent(*type);
  game.StartGame("Main");
  return true;
});

bool AtHome() {
  const NavBarPlayButton* play = Find<NavBarPlayButton>();
  return play && play->button && play->button->Reachable();
}

// What an impatient player would do next: send any truck, go on, close windows, play again.
void PlayOn(bool again) {
  const MatchScreen* screen = Find<MatchScreen>();
  if (screen && screen->CanSend()) {
    std::vector<HandCard*> waiting;
    for (const Ref<HandCard>& card : screen->hand)
      if (!card->Sent() && card->Reachable()) waiting.push_back(card.Get());
    if (!waiting.empty()) Random::OneOf(waiting)->Press();
    return;
  }
  if (screen) {
    for (Button* button : FindAll<Button>())
      if (button->look == "next" && button->Reachable()) return button->Press();
    return;
  }
  for (QvWindow* window : FindAll<QvWindow>())
    if (window->IsTopModal()) return window->CloseWindow();
  if (again && AtHome()) Find<NavBarPlayButton>()->button->Press();
}

// Presses something once a second, so that the game can respond.
const PlayVerb matchesVerb("matches", [](PlayStep& step) {
  static int ended = 0, wanted = 0;
  static bool listening = false;
  static double nextPressAt = 0, homeSince = 0;  // real time
  if (step.frame == 0) ended = 0;
  wanted = std::stoi(step.Argument(1));
  if (!listening)
    GameController::MatchEnded.Add([](const MatchSummary& match) {
      ++ended;
      // Scripts restart the random numbers in each scene. With a new seed, the next match is different.
      if (ended < wanted) Random::Seed(uint64_t(ended) + 1);
      Log("[Play] match {} ended: {}, {} trophies, {} coins", ended, NameOf(match.result), match.trophies, match.coins);
    });
  listening = true;
  ++step.frame;
  if (Time::RealNow() >= nextPressAt) {
    nextPressAt = Time::RealNow() + 1;
    PlayOn(ended < wanted);
  }
  constexpr double settleTime = 3;  // seconds in which windows may still open by themselves
  if (!AtHome()) homeSince = Time::RealNow();
  return ended >= wanted && Time::RealNow() - homeSince > settleTime;
});

// What the player had right after the last match, and the summary of that match.
struct LastMatch {
  int coins = 0, trophies = 0;
  MatchSummary summary;
};
LastMatch last;

const AtStartup rememberLastMatch(StartupPhase::BeforeFirstScene, [] {
  if (!PlayScript::playing) return;
  GameController::MatchEnded.Add([](const MatchSummary& match) {
    const UserData& user = *UserData::Instance;
    last = {user.FreemiumCurrency(), user.TotalTrophies(), match};
  });
});

const PlayVerb settledVerb("settled", [](PlayStep&) {
  const UserData& user = *UserData::Instance;
  const std::vector<MatchData> newest = MatchHistoryFile::Newest(1);
  const auto expect = [](bool fits, const char* what) {
    if (!fits) throw std::runtime_error(what);
  };
  expect(user.FreemiumCurrency() == last.coins, "the coins have changed since the match was settled");
  expect(user.TotalTrophies() == last.trophies, "the trophies have changed since the match was settled");
  expect(!newest.empty() && newest[0].result == int(last.summary.result),
         "the history has not got the last match on top");
  expect(newest[0].trophyDiff == last.summary.trophies, "the history tells another change of trophies");
  return true;
});

}  // namespace
