#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/panels/CollectRewardsAnimation.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/progression/racepass/QuestsRacePassScreen.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/SelfOpening.h"
#include "game/driving/tutorial/CratesFTUE.h"
#include "game/shared/core/text/Say.h"

// The player's record opens no windows and looks for no opponents: it raises events, and these functions do it.
namespace {

void LetFly(const char* currency) {
  if (auto* flights = CollectRewardsAnimation::IfAvailable()) flights->ShowRewardCollection(currency);
}

Routine LeadToCrates() {
  co_await NextFrame();
  if (CanvasManager::Available())
    if (const auto* pass = Find<QuestsRacePassScreen>()) pass->object->SetActive(false);
  const Ref<CratesFTUE> guide = Find<CratesFTUE>(Inactive::Include);
  if (!guide || CratesFTUE::HasCratesTutorialBeenShown()) co_return;
  co_await NextFrame();
  // Below another window, such as that of a new season, the guide would block the button that closes the window. It
  // waits in SelfOpening for its turn then.
  if (guide && SelfOpening::Free()) guide->TryStartTutorial(false);
}
void BeginLeadingToCrates() { App::Run(LeadToCrates()); }

void SearchOpponent(const std::string& room) {
  CanvasManager::Instance()->ShowOKMessagePopup(Say("Searching for game"), false, Say("Cancel"),
                                                {PlayerInfo::Instance(), &PlayerInfo::CancelSearch});
  if (VKX_PhotonManager* rooms = GameplayManager::Instance()->photonManager.Get()) rooms->ConnectToServer(true, room);
}

void StopSearch() {
  GameplayManager& flow = *GameplayManager::Instance();
  flow.ChangeState(GameState::IN_MISSION_SCREEN);
  if (flow.currentMissionData) flow.currentMissionData->IsMultiplayer = false;
  if (flow.photonManager) flow.photonManager->LeaveRoom();
}

const AtStartup listens(Wave::BeforeFirstScene, [] {
  PlayerInfo::OnMoneyGained.Add(&LetFly);
  PlayerInfo::OnKeysFromRacePass.Add(&BeginLeadingToCrates);
  PlayerInfo::OnOpponentWanted.Add(&SearchOpponent);
  PlayerInfo::OnSearchCancelled.Add(&StopSearch);
});

}  // namespace
