#pragma once
#include "services/rooms/MessageLimits.h"
#include "services/rooms/SharedData.h"

namespace services::rooms {

// Lets connected players use SharedData: answers their questions, and tells them when a node that they listen to
// changes. Each question counts towards the player's message limit.
class SharedDataAccess {
 public:
  using Peer = uint32_t;  // number of a player's connection

  explicit SharedDataAccess(MessageLimits& messageLimits) : messageLimits(messageLimits) {}
  // Answers at least one question, and more until the player's share is used up. TakeAnswers() returns the answers, and
  // this function the remaining questions, which have to wait. Call it only while the player's message is charged.
  std::vector<DataQuestion> Answer(SharedData& data, Peer peer, const std::string& user,
                                   const std::vector<DataQuestion>& questions);
  // Stores all changes, and returns what to send. A change is confirmed only after it has been stored.
  std::map<Peer, std::vector<DataAnswer>> TakeAnswers(SharedData& data, double now);
  void Disconnected(Peer peer);

 private:
  struct Player {
    std::string user;
    std::map<int, std::string> subscriptions;  // paths that the player listens to, by the request's number
    std::vector<DataAnswer> answers;           // are sent once the data is stored
  };
  DataAnswer AnswerTo(SharedData& data, Peer peer, const DataQuestion& question);
  void Listen(Peer peer, const DataQuestion& question);
  void StopListening(Peer peer, int number);
  void TellListeners(SharedData& data);

  MessageLimits& messageLimits;
  std::map<Peer, Player> players;  // who have asked for anything
  // By path: the listening players, each with the number of the request. Nobody listens to a path twice.
  std::unordered_map<std::string, std::map<Peer, int>> listeners;
  double changesToldAt = 0;  // when listeners last got changed data
};

}  // namespace services::rooms
