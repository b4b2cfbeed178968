#include "services/rooms/RoomDatabase.h"

namespace services::rooms {
namespace {

constexpr size_t maxPerMessage = 200;  // requests in one message
static_assert(maxPerMessage <= maxListLength);
constexpr size_t maxQueued = 5000;

}  // namespace

RoomDatabase::RoomDatabase(RoomClient& client) : client(client) {
  client.dataReceived.Add(&owner, [this](const DataReply& data) { OnAnswers(data); });
  client.connected.Add(&owner, [this] { OnConnected(); });
  client.disconnected.Add(&owner, [this] { OnDisconnected(); });
  client.stepped.Add(&owner, [this] { SendQueued(); });
}

int RoomDatabase::Ask(DataQuestion question, AnswerCallback answered) {
  question.number = ++lastNumber;
  if (queued.size() >= maxQueued) {
    answered(nullptr);
    return lastNumber;
  }
  callbacks[lastNumber] = std::move(answered);
  queued.push_back(std::move(question));
  return lastNumber;
}

void RoomDatabase::SendQueued() {
  if (queued.empty() || !client.Ready()) return;
  DataRequest message;
  size_t size = 0;
  while (!queued.empty() && message.questions.size() < maxPerMessage) {
    size += PackedSize(engine::ToJson(queued.front()));
    // A message that is too large would end the connection.
    if (!message.questions.empty() && size > maxMessageSize / 2) break;
    message.questions.push_back(std::move(queued.front()));
    queued.erase(queued.begin());
  }
  client.Ask(message);
}

engine::Task<Json> RoomDatabase::Read(const std::string& path) {
  const auto task = engine::Task<Json>::Begin();
  Ask({DataQuestion::Act::Read, 0, path, {}}, [task, path](const DataAnswer* answer) {
    if (!answer || !answer->done) return void(task.Fail("cannot read " + path));
    task.Complete(answer->value);
  });
  return task;
}

engine::Task<> RoomDatabase::Change(DataQuestion question) {
  const auto task = engine::Task<>::Begin();
  const std::string path = question.path;
  Ask(std::move(question), [task, path](const DataAnswer* answer) {
    if (!answer || !answer->done) return void(task.Fail("cannot change " + path));
    task.Complete({});
  });
  return task;
}

engine::Task<> RoomDatabase::Write(const std::string& path, Json value) {
  return Change({DataQuestion::Act::Write, 0, path, std::move(value)});
}
engine::Task<> RoomDatabase::WriteText(const std::string& path, std::string json) {
  return Write(path, engine::ParseJson(json, path));
}
engine::Task<> RoomDatabase::Delete(const std::string& path) {
  return Change({DataQuestion::Act::Delete, 0, path, {}});
}

int RoomDatabase::Listen(const std::string& path, Listener listener) {
  // The callback is empty, because OnAnswers() passes the answers to `listener`.
  const int number = Ask({DataQuestion::Act::Listen, 0, path, {}}, [](const DataAnswer*) {});
  subscriptions[number] = {path, std::move(listener)};
  return number;
}

// The service reports each path only once to a player, with the number of the latest listener. If that listener stops,
// another one for the same path takes over.
void RoomDatabase::StopListening(int number) {
  const auto stopped = subscriptions.find(number);
  if (stopped == subscriptions.end()) return;
  const std::string path = stopped->second.path;
  subscriptions.erase(stopped);
  queued.push_back({DataQuestion::Act::StopListening, number, {}, {}});
  const auto other = std::find_if(subscriptions.begin(), subscriptions.end(),
                                  [&](const auto& one) { return one.second.path == path; });
  if (other != subscriptions.end()) queued.push_back({DataQuestion::Act::Listen, other->first, path, {}});
}

void RoomDatabase::TellListeners(const std::string& path, const DataAnswer& answer) {
  std::vector<Listener> listeners;  // copied, because a listener may stop another one
  for (const auto& [number, subscription] : subscriptions)
    if (subscription.path == path) listeners.push_back(subscription.listener);
  for (const Listener& listener : listeners)
    engine::Guard("[RoomDatabase] listener", [&] { listener(answer.value, answer.done ? "" : "not allowed"); });
}

void RoomDatabase::OnAnswers(const DataReply& data) {
  for (const DataAnswer& answer : data.answers) {
    if (const auto subscription = subscriptions.find(answer.number); subscription != subscriptions.end()) {
      callbacks.erase(answer.number);
      TellListeners(std::string(subscription->second.path), answer);
    } else if (const auto question = callbacks.find(answer.number); question != callbacks.end()) {
      const AnswerCallback answered = std::move(question->second);
      callbacks.erase(question);
      answered(&answer);
    }
  }
}

// Registers all listeners again, because a new connection doesn't know them. Those in `callbacks` are still queued.
void RoomDatabase::OnConnected() {
  for (const auto& [number, subscription] : subscriptions)
    if (!callbacks.contains(number)) queued.push_back({DataQuestion::Act::Listen, number, subscription.path, {}});
}

// Requests that were already sent will not be answered. Those that are still queued are sent with the next connection.
void RoomDatabase::OnDisconnected() {
  std::map<int, AnswerCallback> stillQueued;
  for (const DataQuestion& question : queued) stillQueued.insert(callbacks.extract(question.number));
  const std::map<int, AnswerCallback> unanswered = std::exchange(callbacks, std::move(stillQueued));
  for (const auto& [number, answered] : unanswered) answered(nullptr);
}

}  // namespace services::rooms
