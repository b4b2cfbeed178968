#pragma once
#include "services/Database.h"
#include "services/rooms/RoomClient.h"

namespace services::rooms {

// A Database for the data that a room service stores for its players. Requests made within a frame are sent in one
// message. While there is no connection, they are queued. After connecting again, all listeners are registered again.
class RoomDatabase : public Database {
 public:
  explicit RoomDatabase(RoomClient& client);

  engine::Task<Json> Read(const std::string& path) override;
  engine::Task<> Write(const std::string& path, Json value) override;
  engine::Task<> WriteText(const std::string& path, std::string json) override;
  engine::Task<> Delete(const std::string& path) override;
  int Listen(const std::string& path, Listener listener) override;
  void StopListening(int number) override;
  void GoOnline() override {}
  void GoOffline() override {}

 private:
  using AnswerCallback = std::function<void(const DataAnswer*)>;  // called with null if there was no answer
  struct Owner : engine::Object {};                               // owns the handlers of the client's events
  int Ask(DataQuestion question, AnswerCallback answered);        // returns the question's number
  void SendQueued();
  engine::Task<> Change(DataQuestion question);
  void TellListeners(const std::string& path, const DataAnswer& answer);
  void OnAnswers(const DataReply& data);
  void OnConnected();
  void OnDisconnected();

  RoomClient& client;
  Owner owner;
  std::vector<DataQuestion> queued;
  std::map<int, AnswerCallback> callbacks;
  struct Subscription {
    std::string path;
    Listener listener;
  };
  std::map<int, Subscription> subscriptions;
  int lastNumber = 0;
};

}  // namespace services::rooms
