#include "game/cards/matches/controller/MatchGuidance.h"

#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/lineup/LineUps.h"
#include "game/cards/matches/lineup/OpponentProfile.h"
#include "game/cards/matches/recorded/CassettePlayer.h"
#include "game/shared/startup/bundles/AssetManager.h"

// Recorded opponents

void MatchGuidance::QueueRecording(std::string recordingFile, std::string metadataFile, float matchmakingTime,
                                   bool hidesCancelButton) {
  nextMatch.recordings.push_back(
      {std::move(recordingFile), std::move(metadataFile), matchmakingTime, hidesCancelButton});
}

bool MatchGuidance::PlayCustomRecording() const {
  return !GameController::IsSpecialEventGame() && !nextMatch.recordings.empty();
}

bool MatchGuidance::HideCancelButton() const {
  return PlayCustomRecording() && nextMatch.recordings.front().hidesCancelButton;
}

bool MatchGuidance::OverrideMatchmakingTime() const {
  return PlayCustomRecording() && nextMatch.recordings.front().matchmakingTime >= 0;
}

float MatchGuidance::GetMatchmakingTimeOverride() const {
  return nextMatch.recordings.empty() ? 0 : nextMatch.recordings.front().matchmakingTime;
}

void MatchGuidance::AssignCustomRecording() {
  if (nextMatch.recordings.empty() || !AssetManager::Available()) return;
  Log("MenuTutorialController is assigning a custom recording");
  AssetManager& assets = *AssetManager::instance();
  const std::string recording = assets.LoadTutorialTextAsset(nextMatch.recordings.front().file).value_or("");
  const std::string metadata = assets.LoadTutorialTextAsset(nextMatch.recordings.front().metadata).value_or("");
  Log("Recording:\n{}\nMetadata:\n{}", recording, metadata);
  CassettePlayer& player = CassettePlayer::Instance();
  try {
    CassetteMetadata about;
    FromText(metadata, nextMatch.recordings.front().metadata, about);
    player.SetMetadata(about);
    player.SetRecording(recording);
  } catch (const std::exception& error) {
    return LogError("[Guides] This match cannot be played again: {}", error.what());
  }
  player.SetUse(true);
  usingCustomRecording = recordingFromQueue = true;
  Log("MenuTutorialController is done queuing a custom recording");
}

void MatchGuidance::ClearRecordingQueue() {
  usingCustomRecording = false;
  nextMatch.recordings.clear();
}

// Opponents

void MatchGuidance::QueueLoadout(std::vector<int> cardIDs, std::vector<int> cardLevels) {
  if (nextMatch.opponents.empty()) return LogError("[Guides] Cards are queued before the opponent who plays them");
  nextMatch.opponents.back().cardIDs = std::move(cardIDs);
  nextMatch.opponents.back().cardLevels = std::move(cardLevels);
}

void MatchGuidance::SetOpponentProfile() {
  if (nextMatch.opponents.empty() || !OpponentProfile::Instance) return;
  const GuidedOpponent& from = nextMatch.opponents.front();
  OpponentProfile& to = *OpponentProfile::Instance;
  if (!from.nickname.empty()) to.nickname = from.nickname;
  if (from.trophies >= 0) to.trophies = from.trophies;
  if (from.avatar >= 0) to.avatar = from.avatar;
  if (from.critMul >= 0) to.critMul = from.critMul;
  if (from.arena >= 0) to.arena = from.arena - 1;  // guides count from 1
  usingOpponentOverride = true;
  if (!from.cardIDs.empty() && LineUps::Instance && GameController::Instance)
    GameController::Instance->SetMatchup(LineUps::Instance->GenerateMatchupFromIDs(from.cardIDs, from.cardLevels));
}

void MatchGuidance::GameStartDequeue() {
  if (usingCustomRecording) Take(nextMatch.recordings);
  if (usingOpponentOverride) Take(nextMatch.opponents);
  usingCustomRecording = usingOpponentOverride = false;
}
