#pragma once
#include "services/Database.h"
#include "services/rooms/RoomClient.h"

namespace services::rooms {

// The data that a room service keeps for its players, as a Database. What is asked within a frame goes in one message;
// what is asked while the line is lost waits for the next one, and listeners are told again.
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
  using Answered = std::function<void(const DataAnswer*)>;  // none: it never came
  struct Owner : engine::Object {};                         // of the handlers that the client calls
  int Ask(DataQuestion question, Answered answered);
  void Step();  // sends what has been asked
  engine::Task<> Change(DataQuestion question);
  void TellListeners(const std::string& path, const DataAnswer& answer);
  void OnAnswers(const DataIs& data);
  void OnConnected();
  void OnDisconnected();

  RoomClient& client;
  Owner owner;
  std::vector<DataQuestion> waiting;
  std::map<int, Answered> asked;
  struct Heard {
    std::string path;
    Listener listener;
  };
  std::map<int, Heard> heard;
  int lastNumber = 0;
};

}  // namespace services::rooms
