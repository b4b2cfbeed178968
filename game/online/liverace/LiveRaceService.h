#pragma once
#include "services/rooms/RoomServer.h"

// Where live races meet: the room service that the settings name, or one on this machine, which is started when nobody
// answers there.
struct LiveRaceService {
  std::string host;
  uint16_t port = 0;

  // Whether this program can serve others, see `Serve`. Tests and tools cannot, and live alone.
  static inline bool available = false;

  static LiveRaceService Need(const std::string& region);  // of `rooms.regions` in the settings
  static void EndOfThisRun();      // at once, as if it had crashed; whoever needs it next starts it anew
  static void ServeOnlyThisRun();  // before anybody asks: for scripts
  static std::vector<services::rooms::PropertyRule> Rules();
  static int Serve(const std::string& address);  // "PORT" or "ADDRESS:PORT", until nobody comes any more
};
