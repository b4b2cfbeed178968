#include "game/driving/screens/hud/RaceMusic.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/track/RacingTrack.h"

REGISTER(RaceMusic)

const std::vector<std::string>& RaceMusic::SuitableMusic() const {
  const GameplayManager& game = *GameplayManager::Instance();
  const SharedMission mission = game.currentMissionData;
  if (!mission) return ride;
  if (mission->markerType == MissionMarkerType::Boss) return boss;
  if (IsOneOf(mission->mType, {MissionType::PickUp, MissionType::Taxi, MissionType::FreeRoam})) return ride;
  const RacingTrack* track = game.CurrentTrack();
  return track && track->light.find("night") != std::string::npos ? night : day;
}

void RaceMusic::Begin() {
  if (const std::vector<std::string>& pieces = SuitableMusic(); !pieces.empty())
    AudioManager::ChooseMusic(BackgroundMusicString, Random::OneOf(pieces));
  PlaySong();
}
