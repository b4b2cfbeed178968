#include "game/driving/tutorial/TutorialMissionThree.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/missions/MissionDataManager.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(TutorialMissionThree)

namespace {

// Limits for the player's car in this race, in km/h. A car with nitro reaches its limit sooner, so that one is lower.
constexpr float speedLimit = 180, speedLimitWithNitro = 170;
constexpr int missionNumber = FirstSteps::FirstStar + 1;  // in MissionData.json, which counts from 1

}  // namespace

bool TutorialMissionThree::WasLost() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  return player && player->userData &&
         player->userData->gameProgress->GetConsecutiveFailCount(0, MissionMarkerType::Tutorial, missionNumber) > 0;
}

void TutorialMissionThree::StartTutorial() {
  if (tutorialStages != TutorialStages::None) return;
  GameplayManager& game = *GameplayManager::Instance();
  // The player lost in an earlier run of the game, so the better engine comes first.
  if (WasLost() && game.gameState != GameState::IN_GARAGE) return game.ChangeState(GameState::IN_GARAGE);
  GuidedMission::StartTutorial();
}

GuidedMission::Briefing TutorialMissionThree::Lines() const {
  return {.map = {ToSay("Great Job! Try this mission for more cash!")},
          .selected = {readObjective, false},
          .garage = UntilFirstStar(ToSay("Fitting Upgrades increases your <sprite=\"Currency_UI\" index=1> for better "
                                         "cars. Upgrade your engine first!"))};
}

void TutorialMissionThree::OnMissionStarted() {
  UpdateText(winTheRace, true);
  Highlight(Control::Gas, true);
}

void TutorialMissionThree::StartInGameTutorial(VKX_CarControllerV3* car) {
  if (!Begin(car)) return;
  if (const SharedMission& played = GameplayManager::Instance()->currentMissionData) {
    currentMissionData = std::make_shared<MissionData>();
    currentMissionData->markerType = played->markerType;
    currentMissionData->rewards = played->rewards;
    currentMissionData->oneTimeRewards = played->oneTimeRewards;
  }
  OnMissionStarted();
  car->maxspeed = std::min(car->maxspeed, car->useNOS ? speedLimitWithNitro : speedLimit);
  tutorialStages = TutorialStages::TakeGasInput;
}

void TutorialMissionThree::OnUpdate() {
  if (!isInGameTutorialStarted) return;
  ReportStage(3);  // analytics counts both races against this rival as level 3
  if (tutorialStages == TutorialStages::TakeGasInput && StartOnGas()) tutorialStages = TutorialStages::TrackGasInput;
}

// The game flow pays for a race that was won. Here, a player who lost it is paid after buying the engine.
void TutorialMissionThree::OnMissionComplete() {
  if (tutorialStages == TutorialStages::Upgraded) PayRaceReward();
  tutorialStages = TutorialStages::None;
  Reset();
}

void TutorialMissionThree::OnMissionFailed() {
  PlayerInfo::Instance()->userData->gameProgress.Change(
      [](GameProgressData& progress) { progress.IncrementFailCount(0, MissionMarkerType::Tutorial, missionNumber); });
  UpdateText(pressGas, false);  // here, since Reset() does nothing after a lost race
  Highlight(Control::Gas, false);
  GuidedMission::OnMissionFailed();
}

void TutorialMissionThree::PayRaceReward() {
  SharedMission race = currentMissionData;
  if (!race)  // the player lost the race in an earlier run of the game
    race = MissionDataManager::Instance()->GetMissionData(0, MissionMarkerType::Tutorial, FirstSteps::FirstStar);
  if (race) PlayerInfo::Instance()->MissionComplete(0, *race);
}

// A lost race stays lost until the player has a better engine.
void TutorialMissionThree::Reset() {
  if (tutorialStages != TutorialStages::MissionFailed) GuidedMission::Reset();
}
