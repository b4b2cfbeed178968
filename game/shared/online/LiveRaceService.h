#pragma once
#include "services/rooms/RoomServer.h"

// The server on which players of both games meet in rooms: the one in the settings, or one on this machine, which is
// started if necessary.
struct LiveRaceService {
  std::string host;
  uint16_t port = 0;

  // Whether this program can run a service, see `Serve`. Tests and tools can't, and stay offline.
  static inline bool available = false;

  static LiveRaceService GetOrStart(const std::string& region);  // of `rooms.regions` in the settings
  static void KillLocal();    // ends the script's own service, as if it had crashed; the next GetOrStart() restarts it
  static void KeepPrivate();  // gives this script a service of its own; call it before the first GetOrStart()

  // Prefixes of room properties that players may set: requests to the master client, and races that a car offers.
  static constexpr const char *requestPrefix = "newUser-", *racePrefix = "race_";
  static std::vector<services::rooms::PropertyRule> Rules();

  // Runs a service at "PORT" or "ADDRESS:PORT" until the program is ended. One that a game starts for itself
  // (`forGames`) also ends when nobody uses it any more, or when somebody starts one by hand. `data`: what players may
  // do in the social database.
  static int Serve(const std::string& address, std::vector<services::rooms::DataRule> data, bool forGames = false);
};
