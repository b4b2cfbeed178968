#pragma once
#include "services/rooms/RoomServer.h"

// Where live races meet: the room service that the settings name, or one on this machine, which is started when nobody
// answers there.
struct LiveRaceService {
  std::string host;
  uint16_t port = 0;

  // Whether this program can serve others, see `Serve`. Tests and tools cannot, and stay offline.
  static inline bool available = false;

  static LiveRaceService Need(const std::string& region);  // of `rooms.regions` in the settings
  static void EndOfThisRun();                              // at once, as if it had crashed; the next Need() restarts it
  static void ServeOnlyThisRun();                          // for scripts; called before the first Need()

  // Properties of a room that its players may set, by the beginnings of their names: what a player asks the room's
  // master for, and a race that a car offers.
  static constexpr const char *requestPrefix = "newUser-", *racePrefix = "race_";
  static std::vector<services::rooms::PropertyRule> Rules();

  // At "PORT" or "ADDRESS:PORT", until the program is ended. A service that a game starts for itself (`forGames`) ends
  // when nobody uses it any more, or when somebody starts one by hand.
  // `data` says what a player may do in the social database.
  static int Serve(const std::string& address, std::vector<services::rooms::DataRule> data, bool forGames = false);
};
