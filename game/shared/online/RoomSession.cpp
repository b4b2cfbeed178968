#include "game/shared/online/RoomSession.h"

#include "engine/base/Crypto.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/online/LiveRaceService.h"
#include "game/shared/save/QvPrefs.h"

namespace {

// Keys in QvPrefs
constexpr const char *signingKey = "photon-key", *lostTimeKey = "dc-time", *reservedTimeKey = "last-room-playerttl",
                     *lastRoomPrefix = "photon-lastRoom-";

}  // namespace

std::string RoomSession::DrivingKey() {
  std::string key = QvPrefs::GetString(signingKey);
  const bool isValid = !FromHex(key).value_or("").empty();
  if (isValid) return key;
  key = ToHex(NewSigningKey());
  QvPrefs::SetString(signingKey, key);
  return key;
}

bool RoomSession::Connect(const std::string& newRegion, const std::string& version, const std::string& user,
                          const std::string& nickname, const std::string& key) {
  if (!LiveRaceService::available) return false;
  return Guard("[RoomSession] connecting", [&] {
    const LiveRaceService service = LiveRaceService::GetOrStart(newRegion);
    // Logged only once, because the card game retries every few seconds while nobody answers.
    if (region != newRegion) Log("[RoomSession] looks for rooms at {}:{}", service.host, service.port);
    const std::string binaryKey = FromHex(key.empty() ? DrivingKey() : key).value_or("");
    client.Connect({service.host, service.port, version, user, nickname, binaryKey, newRegion});
    region = newRegion;
  });
}

// Doesn't need the session's name: each session connects with a different version.
std::string RoomSession::LastRoomKey() const { return lastRoomPrefix + client.Service().version; }

void RoomSession::RememberRoom() {
  triesRemaining = maxRejoins;
  QvPrefs::SetString(LastRoomKey(), client.Room()->name);
  QvPrefs::SetInt(StorageKey(reservedTimeKey), client.Room()->playerTtl);
}

void RoomSession::Reconnect(bool lostNow) {
  if (lostNow) QvPrefs::SetString(StorageKey(lostTimeKey), std::to_string(GameClock::UtcNowTicks()));
  Guard("[RoomSession] reconnecting", [this] { LiveRaceService::GetOrStart(region); });  // the service may have ended
  client.Reconnect();
}

int64_t RoomSession::MillisecondsAway() const {
  constexpr int64_t ticksPerMillisecond = 10'000;
  const int64_t lostAt = std::atoll(QvPrefs::GetString(StorageKey(lostTimeKey)).c_str());
  return (GameClock::UtcNowTicks() - lostAt) / ticksPerMillisecond;
}

bool RoomSession::IsSlotReserved() const {
  const int reservedFor = QvPrefs::GetInt(StorageKey(reservedTimeKey));
  return reservedFor < 0 || MillisecondsAway() <= reservedFor;  // below 0 = as long as the room exists
}

bool RoomSession::Rejoin() {
  const std::string room = QvPrefs::GetString(LastRoomKey());
  return !room.empty() && client.RejoinRoom(room);
}

bool RoomSession::RejoinAgain() {
  const bool mayRetry = triesRemaining-- > 0;
  if (mayRetry && Rejoin()) return true;
  triesRemaining = maxRejoins;
  return false;
}
