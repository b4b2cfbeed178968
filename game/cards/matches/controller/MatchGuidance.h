#pragma once
#include <deque>

#include "game/Game.h"

// An opponent as a guide wants him. Values that are empty or below 0 stay as the match has made them up.
struct GuidedOpponent {
  std::string nickname;
  int trophies = -1, avatar = -1;
  float critMul = -1;
  int arena = -1;                        // counted from 1
  std::vector<int> cardIDs, cardLevels;  // of his line-up, by QueueLoadout; none: as usual
};

// What guides have in store for the next match. It first asks whether there is any, and then takes it out. Nobody takes
// out recordings and tickets so far: a guide that is to use them needs that first.
class MatchGuidance {
 public:
  // Its opponent
  void QueueRecording(std::string recordingFile, std::string metadataFile, float matchmakingTime,
                      bool hidesCancelButton);
  bool PlayCustomRecording() const;
  bool HideCancelButton() const;
  bool OverrideMatchmakingTime() const;
  float GetMatchmakingTimeOverride() const;  // seconds
  void AssignCustomRecording();
  void ClearRecordingQueue();
  bool RecordingFromQueue() const { return recordingFromQueue; }  // the present match plays one
  void QueueOpponent(GuidedOpponent opponent) { nextMatch.opponents.push_back(std::move(opponent)); }
  void QueueLoadout(std::vector<int> cardIDs, std::vector<int> cardLevels);  // of the opponent who was queued last
  bool OverrideOpponent() const { return !nextMatch.opponents.empty(); }
  void SetOpponentProfile();
  void GameStartDequeue();  // a match begins: removes what it has used

  // What it brings; 0 when there is nothing in store
  void QueueTrophyGain(int value) { trophyGains.push_back(value); }
  void QueueTrophyLoss(int value) { trophyLosses.push_back(value); }  // below 0, like the arena's `trophyLose`
  void QueueCoinGain(int value) { coinGains.push_back(value); }
  void QueueTicketGain(int value) { ticketGains.push_back(value); }
  bool OverrideTrophyGain() const { return !trophyGains.empty(); }
  bool OverrideTrophyLoss() const { return !trophyLosses.empty(); }
  bool OverrideCoinGain() const { return !coinGains.empty(); }
  bool OverrideTicketGain() const { return !ticketGains.empty(); }
  int GetTrophyGain() { return Take(trophyGains); }
  int GetTrophyLoss() { return Take(trophyLosses); }
  int GetCoinGain() { return Take(coinGains); }
  int GetTicketGain() { return Take(ticketGains); }
  void QueueChestCycle(int chest) { nextMatch.winChests.push_back(chest); }
  bool OverrideGameWinChest() const { return !nextMatch.winChests.empty(); }
  int GetGameWinChest() { return Take(nextMatch.winChests); }

 protected:
  struct Recording {
    std::string file, metadata;  // assets
    float matchmakingTime = -1;  // seconds; below 0: as usual
    bool hidesCancelButton = false;
  };
  template <class T>
  static T Take(std::deque<T>& queue) {  // a default value when there is none
    if (queue.empty()) return T{};
    T first = std::move(queue.front());
    queue.pop_front();
    return first;
  }

  struct NextMatch {
    std::deque<Recording> recordings;
    std::deque<GuidedOpponent> opponents;
    std::deque<int> winChests;
  } nextMatch;  // emptied by ClearQueues(), unlike the others
  bool usingCustomRecording = false, usingOpponentOverride = false;
  bool recordingFromQueue = false;
  std::deque<int> trophyGains, trophyLosses, coinGains, ticketGains;
};

MatchGuidance& ThisGuidance();  // empty as long as there are no guides
