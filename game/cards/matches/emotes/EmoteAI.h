#pragma once
#include <deque>

#include "game/cards/matches/emotes/Emote.h"

enum class EmotePlayerType : int { Quiet, Equal, Spammy, Disabled };

// Sends the computer opponent's emotes. Its temper, which may change, decides how often it answers the player's.
class EmoteAI : public Component {
 public:
  using _PlayerType = EmotePlayerType;
  static inline Ref<EmoteAI> instance;

  EmotePlayerType PlayerType = EmotePlayerType::Quiet;  // its temper

  void InitEmoteAI();
  void OnPlayerEmote(int emoteIndex);
  Routine AIEmoteAction(int emoteIndex, float waitTime);
  Routine GetMad(int madcount);  // sends this many angry emotes; not used so far
  // Queues an emote with a probability of `odds` (0 to 1), some time after those that are already in the queue.
  void QueueEmote(EmoteType type, float odds, float waitTime);
  void QueueEmote(const std::vector<int>& emotes, float odds, float waitTime);  // a random one of these
  void QueueEmote(int emoteIndex, float odds, float waitTime);

  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(EmoteAI, Component, PlayerType)

 private:
  std::deque<std::pair<double, int>> EmoteQueue;   // time to send it, as in Time::fixedNow, and its id
  std::map<EmoteType, std::vector<int>> AIEmotes;  // ids by type
  std::vector<EmoteType> aiEmoteTypes;
};
