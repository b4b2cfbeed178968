#pragma once
#include "services/Database.h"
#include "services/rooms/RoomClient.h"

namespace services::rooms {

// A Database for the data that a room service stores for its players. Requests made within a frame are sent in one
// message. Without a connection they wait for the next one, and listeners are registered again.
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
  using Answered = std::function<void(const DataAnswer*)>;  // null: there was no answer
  struct Owner : engine::Object {};                         // of the handlers for the client's events
  int Ask(DataQuestion question, Answered answered);
  void Step();  // sends the waiting requests
  engine::Task<> Change(DataQuestion question);
  void TellListeners(const std::string& path, const DataAnswer& answer);
  void OnAnswers(const DataReply& data);
  void OnConnected();
  void OnDisconnected();

  RoomClient& client;
  Owner owner;
  std::vector<DataQuestion> waiting;
  std::map<int, Answered> asked;
  struct Subscription {
    std::string path;
    Listener listener;
  };
  std::map<int, Subscription> subscriptions;
  int lastNumber = 0;
};

}  // namespace services::rooms
