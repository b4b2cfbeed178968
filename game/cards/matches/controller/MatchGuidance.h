#pragma once
#include <deque>

#include "game/Game.h"

// An opponent defined by a guide. Values that are empty or negative don't change what the match has chosen.
struct GuidedOpponent {
  std::string nickname;
  int trophies = -1, avatar = -1;
  float critMul = -1;
  int arena = -1;                        // counted from 1
  std::vector<int> cardIDs, cardLevels;  // the line-up, set by QueueLoadout(); empty = the usual one
};

// What guides have queued for the next matches. Override…() returns whether a queue has an entry, and Get…() takes it
// out, except for GetMatchmakingTimeOverride(), which only reads it. Nothing calls AssignCustomRecording() or
// GetTicketGain() so far: add that before a guide queues recordings or tickets.
class MatchGuidance {
 public:
  // The opponent
  void QueueRecording(std::string recordingFile, std::string metadataFile, float matchmakingTime,
                      bool hidesCancelButton);
  bool PlayCustomRecording() const;
  bool HideCancelButton() const;
  bool OverrideMatchmakingTime() const;
  float GetMatchmakingTimeOverride() const;  // seconds
  void AssignCustomRecording();              // makes the next match replay the first recording in the queue
  void ClearRecordingQueue();
  // Whether the current match replays a queued recording.
  bool RecordingFromQueue() const { return recordingFromQueue; }
  void QueueOpponent(GuidedOpponent opponent) { nextMatch.opponents.push_back(std::move(opponent)); }
  void QueueLoadout(std::vector<int> cardIDs, std::vector<int> cardLevels);  // for the opponent queued last
  bool OverrideOpponent() const { return !nextMatch.opponents.empty(); }
  void SetOpponentProfile();  // applies the first opponent in the queue
  void GameStartDequeue();    // call when a match starts: removes the recording and the opponent that it has used

  // The rewards. The getters return 0 if the queue is empty.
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
    std::string file, metadata;  // names of assets
    float matchmakingTime = -1;  // seconds; below 0: the usual time
    bool hidesCancelButton = false;
  };
  template <class T>
  static T Take(std::deque<T>& queue) {  // returns a default value if the queue is empty
    if (queue.empty()) return T{};
    T first = std::move(queue.front());
    queue.pop_front();
    return first;
  }

  struct NextMatch {
    std::deque<Recording> recordings;
    std::deque<GuidedOpponent> opponents;
    std::deque<int> winChests;
  } nextMatch;  // emptied by MenuTutorialController::ClearQueues(), unlike the queues below
  bool usingCustomRecording = false, usingOpponentOverride = false;  // GameStartDequeue() removes what is used
  bool recordingFromQueue = false;                                   // stays true until the player is back in the menu
  std::deque<int> trophyGains, trophyLosses, coinGains, ticketGains;
};

MatchGuidance& ThisGuidance();  // empty as long as there are no guides
