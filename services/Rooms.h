#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "services/Answers.h"

namespace services {

struct RoomInfo {
  std::string name;
  int players = 0, maxPlayers = 0;
  bool open = true, visible = true;
  engine::Json properties = engine::Json::object();
};

// Rooms where players meet in real time.
class Rooms {
 public:
  static engine::Task<bool> Connect(const std::string& region, const std::string& userId);
  static void Disconnect();
  static engine::Task<RoomInfo> Join(const std::string& room);
  static engine::Task<RoomInfo> Create(const std::string& room, RoomInfo options);
  static void Leave();
};

}  // namespace services
