#pragma once
#include "game/driving/player/GameState.h"
#include "game/shared/core/EventManager.h"
#include "game/shared/core/audio/MusicController.h"

class GameplayManager;

// Plays the music of the garage and the map. It pauses everywhere else, and continues when the player comes back.
class OverrideMusicController : public MusicController, public Tandrel::IEventNotifiable {
 public:
  Ref<GameplayManager> gameplayManager;
  std::string piece;  // path of the music; if empty, the one that AudioManager has for BackgroundMusicString
  std::vector<GameState> places = {GameState::IN_GARAGE, GameState::IN_MISSION_SCREEN};  // where it plays

  void OnStart() override;
  void OnDisable() override;
  void OnEventHappend(Tandrel::EventType eventType) override;
  MEMBERS(OverrideMusicController, MusicController, gameplayManager, piece, places)
};
