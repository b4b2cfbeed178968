#include "services/rooms/SharedDataAccess.h"

namespace services::rooms {
namespace {

constexpr double changesInterval = 0.25;  // seconds between updates of a node for its listeners
// Players pay for at most this many listeners, or strangers could slow them down by listening to them.
constexpr size_t maxPaidListeners = 400;

}  // namespace

std::vector<DataQuestion> SharedDataAccess::Answer(SharedData& data, Peer peer, const std::string& user,
                                                   const std::vector<DataQuestion>& questions) {
  constexpr size_t writeCost = 4;  // questions
  Player& player = players[peer];
  player.user = user;
  for (auto question = questions.begin(); question != questions.end(); ++question) {
    if (question != questions.begin() && messageLimits.IsShareUsedUp()) return {question, questions.end()};
    const size_t cost = question->act == DataQuestion::Act::Write ? writeCost : 1;
    messageLimits.AddBytes(cost * RoomLimits::bytesPerMessage / RoomLimits::questionsPerMessage);
    DataAnswer answer{question->number};
    engine::Guard("[SharedDataAccess]", [&] { answer = AnswerTo(data, peer, *question); });
    player.answers.push_back(std::move(answer));
  }
  return {};
}

DataAnswer SharedDataAccess::AnswerTo(SharedData& data, Peer peer, const DataQuestion& question) {
  const Player& player = players.at(peer);
  using Act = DataQuestion::Act;
  DataAnswer answer{question.number};
  switch (question.act) {
    case Act::Write:
      answer.changes = true;
      answer.done = data.Write(player.user, question.path, question.value);
      if (const auto listening = listeners.find(question.path); listening != listeners.end())
        messageLimits.AddBytes(std::min(listening->second.size(), maxPaidListeners) *
                               std::max(MemorySize(question.value), RoomLimits::minBytesSent));
      break;
    case Act::Delete:
      answer.changes = true;
      answer.done = data.Delete(player.user, question.path);
      break;
    case Act::StopListening:
      answer.done = player.subscriptions.contains(question.number);
      StopListening(peer, question.number);
      break;
    case Act::Listen:
      if (player.subscriptions.size() >= RoomLimits::maxSubscriptions || !data.MayRead(player.user, question.path))
        break;
      Listen(peer, question);
      [[fallthrough]];
    case Act::Read:
      if (std::optional<Json> value = data.Read(player.user, question.path)) {
        answer.done = true;
        answer.value = std::move(*value);
        messageLimits.AddBytes(PackedSize(answer.value));
      }
  }
  return answer;
}

// Replaces an earlier subscription with the same number, and one to the same path.
void SharedDataAccess::Listen(Peer peer, const DataQuestion& question) {
  StopListening(peer, question.number);
  std::map<Peer, int>& listening = listeners[question.path];
  if (const auto earlier = listening.find(peer); earlier != listening.end())
    players.at(peer).subscriptions.erase(earlier->second);
  listening[peer] = question.number;
  players.at(peer).subscriptions[question.number] = question.path;
}

void SharedDataAccess::StopListening(Peer peer, int number) {
  std::map<int, std::string>& subscriptions = players.at(peer).subscriptions;
  const auto subscription = subscriptions.find(number);
  if (subscription == subscriptions.end()) return;
  const auto listening = listeners.find(subscription->second);
  listening->second.erase(peer);
  if (listening->second.empty()) listeners.erase(listening);
  subscriptions.erase(subscription);
}

void SharedDataAccess::Disconnected(Peer peer) {
  const auto player = players.find(peer);
  if (player == players.end()) return;
  while (!player->second.subscriptions.empty()) StopListening(peer, player->second.subscriptions.begin()->first);
  players.erase(player);
}

void SharedDataAccess::TellListeners(SharedData& data) {
  for (const std::string& path : data.TakeChanged())
    if (const auto listening = listeners.find(path); listening != listeners.end())
      engine::Guard("[SharedDataAccess] listeners", [&] {
        for (const auto& [peer, number] : listening->second)
          if (std::optional<Json> value = data.Read(players.at(peer).user, path))
            players.at(peer).answers.push_back({number, true, std::move(*value)});
      });
}

std::map<SharedDataAccess::Peer, std::vector<DataAnswer>> SharedDataAccess::TakeAnswers(SharedData& data, double now) {
  const bool stored = engine::Guard("[SharedDataAccess]", [&] { data.Commit(); });
  for (auto& [peer, player] : players)
    for (DataAnswer& answer : player.answers) answer.done = answer.done && (stored || !answer.changes);
  if (now - changesToldAt >= changesInterval) {
    changesToldAt = now;
    TellListeners(data);
  }
  std::map<Peer, std::vector<DataAnswer>> answers;
  for (auto& [peer, player] : players)
    if (!player.answers.empty()) answers[peer] = std::exchange(player.answers, {});
  return answers;
}

}  // namespace services::rooms
