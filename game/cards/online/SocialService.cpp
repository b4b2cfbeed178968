#include "game/cards/online/SocialService.h"

#include "game/cards/record/player/UserData.h"
#include "game/shared/online/RoomSession.h"
#include "services/Settings.h"
#include "services/rooms/RoomDatabase.h"

using namespace services::rooms;

namespace {

constexpr const char* roomsDatabase = "rooms";

RoomSession& SessionOfData() {
  static RoomSession session("-social");
  return session;
}

std::string AddressOfData() { return services::Settings::Text("social.database", roomsDatabase); }

}  // namespace

services::Database& SocialService::Data() {
  [[maybe_unused]] static const bool provided = [] {
    services::Database::Provide(roomsDatabase, [] { return std::make_unique<RoomDatabase>(SessionOfData().client); });
    return true;
  }();
  return services::Database::At(AddressOfData());
}

RoomClient& SocialService::Client() { return SessionOfData().client; }

// `socials/ID/…` belongs to the player with that id, and a name to the player who has claimed it. SocialController and
// QvPhotonFriends write to these paths: what has no rule here is refused.
std::vector<DataRule> SocialService::Rules() {
  using Who = DataRule::Who;
  constexpr auto number = Json::value_t::number_integer, record = Json::value_t::object;
  return {
      {.path = "socials/names/*", .claim = true},
      {.path = "socials/*/onlineTimestamp", .kind = number},
      {.path = "socials/*/profile", .kind = record, .maxSize = 1500},
      {.path = "socials/*/friendRequests/*",
       .writes = Who::Sender,
       .reads = Who::Owner,
       .deletes = Who::Both,
       .kind = number},
      {.path = "socials/*/rejectedRequests/*", .writes = Who::Sender, .reads = Who::Owner, .kind = number},
      {.path = "socials/*/incomingMessages/*/*",
       .writes = Who::Sender,
       .reads = Who::Owner,
       .maxSize = longestMessage,
       .maxCount = 50,
       .days = 28},
  };
}

void SocialService::Connect() {
  if (AddressOfData() != roomsDatabase || !UserData::FinishedLoading()) return;
  RoomSession& session = SessionOfData();
  if (session.client.GetState() != RoomClient::State::Offline) return;
  Data();  // creates the database, which listens for the connection
  const std::string version = services::Settings::Text("rooms.version", "1") + "-social-v1";
  UserData& user = *UserData::Instance;
  session.Connect(services::Settings::Text("rooms.social", "us"), version, user.PhotonUserID(), "", user.PhotonKey());
}

void SocialService::Disconnect() { SessionOfData().client.Disconnect(); }

bool SocialService::IsAvailable() { return AddressOfData() != roomsDatabase || SessionOfData().client.Ready(); }

std::string SocialService::SafeKey(const std::string& text) {
  std::string safe = text;
  for (char& letter : safe)
    if (std::string_view(".#$[]/").find(letter) != std::string_view::npos) letter = '_';
  return safe;
}
