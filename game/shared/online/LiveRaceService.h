#pragma once
#include "services/rooms/RoomServer.h"

// The server on which players of both games meet in rooms: the one in the settings, or one on this machine, which is
// started if necessary.
struct LiveRaceService {
  std::string host;
  uint16_t port = 0;

  // Whether this program can run a service, see `Serve`. Tests and tools can't, and stay offline.
  static inline bool available = false;

  static LiveRaceService GetOrStart(const std::string& region);  // `region`: a key of `rooms.regions` in the settings

  // For play scripts. Each script can have its own service, which all players that it starts share.
  static void KillLocal();    // ends it, as if it had crashed; the next GetOrStart() restarts it
  static void KeepPrivate();  // requests such a service; call this before the first GetOrStart()

  // Prefixes of the room properties that players may set
  static constexpr const char* requestPrefix = "newUser-";  // requests to the master client
  static constexpr const char* racePrefix = "race_";        // races that a car offers
  static std::vector<services::rooms::PropertyRule> Rules();

  // Runs a service at "PORT" or "ADDRESS:PORT" until the program is ended. One that a game starts for itself
  // (`forGames`) also ends when nobody uses it any more, or when somebody starts one by hand. `dataRules`: what players
  // may do in the social database.
  static int Serve(const std::string& address, std::vector<services::rooms::DataRule> dataRules, bool forGames = false);
};
