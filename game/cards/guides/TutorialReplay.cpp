#include "game/cards/guides/TutorialReplay.h"

#include "game/cards/matches/controller/GameController.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/QvWindow.h"
#include "game/shared/core/audio/AudioManager.h"

REGISTER(TutorialReplay)

void TutorialReplay::OnStart() {
  constexpr int thirdGuideOver = 99;
  const PlayerPrefsHandler& prefs = *PlayerPrefsHandler::Instance();
  const bool knowsTheGame = (prefs.TutorialTwoComplete() >= 1 || prefs.CoopTutorialComplete() >= 1) &&
                            prefs.TutorialThreeComplete() >= thirdGuideOver;
  object->SetActive(knowsTheGame && UserData::Instance && UserData::Instance->FirebaseIDExists());
}

void TutorialReplay::PlayTutorial() { Play(false); }
void TutorialReplay::PlayCoopTutorial() { Play(true); }

// The arena for practice, which costs and pays nothing, has to be set before the match starts.
void TutorialReplay::Play(bool coop) {
  GameController* match = GameController::Instance.Get();
  if (!match) return;
  match->SetMatchType(coop ? MatchType::CoopTutorial : MatchType::Tutorial2, /*eventID*/ -1);
  ProjectControl::SetTutorialProfiles(!coop, coop);
  match->currentArena = ArenaInfo{.tutorialReplay = true};
  match->CreateOpponent(match->matchType);
  match->StartGame("Main");
  AudioManager::FadeOut("Menu_Music", 0.5f);
  if (QvWindow* window = object->GetInParents<QvWindow>()) Destroy(window->object);
}
