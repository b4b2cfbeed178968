#pragma once
#include <deque>

#include "game/cards/matches/emotes/Emote.h"

enum class EmotePlayerType : int { Quiet, Equal, Spammy, Disabled };

// The computer opponent's emotes. Its temper decides how often it answers the player's, and may change within a match.
class EmoteAI : public Component {
 public:
  using _PlayerType = EmotePlayerType;
  static inline Ref<EmoteAI> instance;

  EmotePlayerType PlayerType = EmotePlayerType::Quiet;

  void InitEmoteAI();
  void OnPlayerEmote(int emoteIndex);
  Routine AIEmoteAction(int emoteIndex, float waitTime);
  Routine GetMad(int madcount);
  // Some time after what is queued already; `odds` from 0 to 1.
  void QueueEmote(EmoteType type, float odds, float waitTime);
  void QueueEmote(const std::vector<int>& emotes, float odds, float waitTime);  // one of them
  void QueueEmote(int emoteIndex, float odds, float waitTime);

  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(EmoteAI, Component, PlayerType)

 private:
  std::deque<std::pair<double, int>> EmoteQueue;   // when, on the clock of fixed steps, and which
  std::map<EmoteType, std::vector<int>> AIEmotes;  // their ids
  std::vector<EmoteType> aiEmoteTypes;
};
