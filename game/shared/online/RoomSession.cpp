#include "game/shared/online/RoomSession.h"

#include "engine/base/Crypto.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/online/LiveRaceService.h"
#include "game/shared/save/QvPrefs.h"

namespace {

constexpr const char *signingKey = "photon-key", *lostTimeKey = "dc-time", *keptTimeKey = "last-room-playerttl",
                     *roomBefore = "photon-lastRoom-";

// One key for all player ids of this device.
std::string SigningKey() {
  std::string key = FromHex(QvPrefs::GetString(signingKey)).value_or("");
  if (!key.empty()) return key;
  key = NewSigningKey();
  QvPrefs::SetString(signingKey, ToHex(key));
  return key;
}

}  // namespace

bool RoomSession::Connect(const std::string& to, const std::string& version, const std::string& user,
                          const std::string& nickname) {
  if (!LiveRaceService::available) return false;
  return Guard("[RoomSession] connecting", [&] {
    const LiveRaceService service = LiveRaceService::Need(to);
    // Once: while nobody answers, the card game tries again every few seconds.
    if (region != to) Log("[RoomSession] looks for rooms at {}:{}", service.host, service.port);
    client.Connect({service.host, service.port, version, user, nickname, SigningKey(), to});
    region = to;
  });
}

// --- The way back

std::string RoomSession::LastRoomKey() const { return roomBefore + client.Service().version; }

void RoomSession::RememberRoom() {
  triesRemaining = rejoins;
  QvPrefs::SetString(LastRoomKey(), client.Room()->name);
  QvPrefs::SetInt(Stored(keptTimeKey), client.Room()->playerTtl);
}

void RoomSession::ConnectAnew(bool lostNow) {
  if (lostNow) QvPrefs::SetString(Stored(lostTimeKey), std::to_string(GameClock::UtcNowTicks()));
  Guard("[RoomSession] reconnecting", [this] { LiveRaceService::Need(region); });  // the service may have ended
  client.Reconnect();
}

int64_t RoomSession::MillisecondsAway() const {
  constexpr int64_t ticks = 10'000;  // in a millisecond
  return (GameClock::UtcNowTicks() - std::atoll(QvPrefs::GetString(Stored(lostTimeKey)).c_str())) / ticks;
}

bool RoomSession::PlaceIsKept() const {
  const int kept = QvPrefs::GetInt(Stored(keptTimeKey));
  return kept < 0 || MillisecondsAway() <= kept;
}

bool RoomSession::Rejoin() {
  const std::string room = QvPrefs::GetString(LastRoomKey());
  return !room.empty() && client.RejoinRoom(room);
}

bool RoomSession::RejoinAgain() {
  if (triesRemaining-- > 0 && Rejoin()) return true;
  triesRemaining = rejoins;
  return false;
}
