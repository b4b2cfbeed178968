#pragma once
#include "game/Game.h"

namespace services::rooms {
struct Tell;
}

// Carries emotes to the displays of both players: within this program, or through the room of the match.
class EmoteEventManager : public Component {
 public:
  static constexpr int emoteEventCode = 100;  // StreetWire.h names the other codes of a match's room
  static inline Ref<EmoteEventManager> Instance;

  Event<int, bool, bool> OnEmote;  // its id, whether a player chose it, whether he is the room's master

  void SendEmote(int emoteIndex, bool isPlayer, bool isMasterClient);
  void OnEvent(const services::rooms::Tell& event);

  void OnCreate() override;
  void OnEnable() override;
  MEMBERS(EmoteEventManager, Component)
};
