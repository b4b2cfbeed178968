#pragma once
#include "game/Game.h"

namespace services::rooms {
struct RoomEvent;
}

// Passes emotes on to the displays of both players: directly, or through the match's room if they play online.
class EmoteEventManager : public Component {
 public:
  static constexpr int emoteEventCode = 100;  // StreetWire.h lists the other codes used in a match's room
  static inline Ref<EmoteEventManager> Instance;

  Event<int, bool, bool> OnEmote;  // emote id, whether a player sent it, whether the sender is the room's master

  void SendEmote(int emoteIndex, bool isPlayer, bool isMasterClient);
  void OnEvent(const services::rooms::RoomEvent& event);

  void OnCreate() override;
  void OnEnable() override;
  MEMBERS(EmoteEventManager, Component)
};
