#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/panels/CollectRewardsAnimation.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/progression/racepass/QuestsRacePassScreen.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/ScreenQueue.h"
#include "game/driving/tutorial/CratesFTUE.h"
#include "game/shared/core/text/Say.h"

// PlayerInfo doesn't open popups or search for opponents itself. It raises events, and these functions handle them.
namespace {

void PlayRewardAnimation(const char* currency) {
  if (auto* animation = CollectRewardsAnimation::IfAvailable()) animation->ShowRewardCollection(currency);
}

// Closes the season pass and shows the player how to open crates with the keys from it.
Routine GuideToCrates() {
  co_await NextFrame();
  if (CanvasManager::Available())
    if (const auto* pass = Find<QuestsRacePassScreen>()) pass->object->SetActive(false);
  const Ref<CratesFTUE> guide = Find<CratesFTUE>(Inactive::Include);
  if (!guide || CratesFTUE::HasCratesTutorialBeenShown()) co_return;
  co_await NextFrame();
  // While another popup is open, such as the one for a new season, the guide would block its close button. In that case
  // the guide waits for its turn in ScreenQueue.
  if (guide && ScreenQueue::IsFree()) guide->TryStartTutorial(/*bypassKeyCheck*/ false);
}
void StartGuideToCrates() { App::Run(GuideToCrates()); }

void SearchOpponent(const std::string& room) {
  CanvasManager::Instance()->ShowOKMessagePopup(Say("Searching for game"), /*showFinger*/ false, Say("Cancel"),
                                                {PlayerInfo::Instance(), &PlayerInfo::CancelSearch});
  if (VKX_PhotonManager* rooms = GameplayManager::Instance()->photonManager.Get())
    rooms->ConnectToServer(/*joinRoom*/ true, room);
}

void StopSearch() {
  GameplayManager& game = *GameplayManager::Instance();
  game.ChangeState(GameState::IN_MISSION_SCREEN);
  if (game.currentMissionData) game.currentMissionData->IsMultiplayer = false;
  if (game.photonManager) game.photonManager->LeaveRoom();
}

const AtStartup subscriptions(StartupPhase::BeforeFirstScene, [] {
  PlayerInfo::OnMoneyGained.Add(&PlayRewardAnimation);
  PlayerInfo::OnKeysFromRacePass.Add(&StartGuideToCrates);
  PlayerInfo::OnOpponentSearched.Add(&SearchOpponent);
  PlayerInfo::OnSearchCancelled.Add(&StopSearch);
});

}  // namespace
