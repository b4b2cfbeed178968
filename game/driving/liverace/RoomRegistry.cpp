// The room's own list of who drives which car. Only its master writes it; others hand in requests, which he merges.
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/shared/online/LiveRaceService.h"
#include "services/rooms/NetView.h"

using namespace services::rooms;

namespace {

constexpr std::string_view request = LiveRaceService::requestPrefix;

struct Registry {
  std::vector<std::string> users;  // a slot for each player the room takes; empty: free
  std::vector<int> views;          // of his car; −1: none

  std::optional<size_t> SlotOf(const std::string& user) const {
    const auto found = std::find(users.begin(), users.end(), user);
    if (found == users.end()) return {};
    return size_t(found - users.begin());
  }
};

std::optional<Registry> ReadRegistry(const Json& properties) {
  const auto users = properties.find(VKX_PhotonManager::USER_ID_LIST_KEY),
             views = properties.find(VKX_PhotonManager::USER_VIEW_LIST_KEY);
  Registry registry;
  if (users == properties.end() || views == properties.end() || !FromJson(*users, registry.users).empty() ||
      !FromJson(*views, registry.views).empty() || registry.users.size() != registry.views.size())
    return {};
  return registry;
}

// The car that this player has asked to be listed with. It counts as his even before the master has entered it.
std::optional<int> askedFor;

// What the master has written counts for him at once, or two quick requests would take one slot.
std::optional<Registry> written;

std::optional<Registry> Current() {
  const RoomClient& rooms = VKX_PhotonManager::Rooms();
  if (!rooms.Room()) return {};
  return written && rooms.IsMaster() ? written : ReadRegistry(rooms.Room()->properties);
}

void Write(const Registry& registry, Json update = Json::object(), bool usersChanged = true) {
  if (usersChanged) update[VKX_PhotonManager::USER_ID_LIST_KEY] = registry.users;
  update[VKX_PhotonManager::USER_VIEW_LIST_KEY] = registry.views;
  written = registry;
  VKX_PhotonManager::Rooms().SetProperties(update);
}

}  // namespace

void VKX_PhotonManager::RegisterPlayerToRoom(const std::string& playerID, const NetView& photonView) {
  if (!SupportsLiveRaceProtocol() || !InRoom() || playerID.empty()) return;
  const Json wish{{std::string(request) + playerID, photonView.id}};
  if (Rooms().IsMaster())
    FinalizePlayersInRoom(wish);
  else
    Rooms().SetProperties(wish);
  if (playerID == MyID) askedFor = photonView.id;
}

void VKX_PhotonManager::FinalizePlayersInRoom(const Json& addedPlayers) {
  std::optional<Registry> registry = Current();
  if (!registry) return;
  Json update = Json::object();
  bool changed = false, usersChanged = false;
  for (const auto& [key, value] : addedPlayers.items()) {
    if (!key.starts_with(request) || !value.is_number_integer()) continue;
    const std::string user = key.substr(request.size());
    update[key] = nullptr;
    if (user.empty()) continue;
    std::optional<size_t> slot = registry->SlotOf(user);
    if (!slot) {
      slot = registry->SlotOf("");
      if (!slot) continue;  // every place is taken
      registry->users[*slot] = user;
      usersChanged = true;
    }
    registry->views[*slot] = value.get<int>();
    changed = true;
  }
  if (changed)
    Write(*registry, update, usersChanged);
  else if (!update.empty())
    Rooms().SetProperties(update);
}

void VKX_PhotonManager::UnregisterPlayerFromRoom(const std::string& PlayerID) {
  std::optional<Registry> registry = Current();
  if (!registry || !Rooms().IsMaster()) return;
  if (const auto slot = registry->SlotOf(PlayerID); slot && !PlayerID.empty()) {
    registry->users[*slot].clear();
    registry->views[*slot] = -1;
  }
  Write(*registry);
}

int VKX_PhotonManager::MyPhotonViewID() {
  const RoomClient::CurrentRoom* room = Rooms().Room();
  if (!room) return -1;
  if (askedFor && Rooms().View(*askedFor)) return *askedFor;
  const auto waiting = room->properties.find(std::string(request) + MyID);
  if (waiting != room->properties.end() && waiting->is_number_integer()) return waiting->get<int>();
  const std::optional<Registry> registry = Current();
  const auto slot = registry ? registry->SlotOf(MyID) : std::nullopt;
  return slot ? registry->views[*slot] : -1;
}

bool VKX_PhotonManager::CheckPlayerInRoom(const std::string& userId, const Json& roomProperties) {
  const auto users = roomProperties.find(USER_ID_LIST_KEY);
  if (users == roomProperties.end() || !users->is_array()) return false;
  return roomProperties.contains(std::string(request) + userId) || Contains(*users, Json(userId));
}

// Has to be called whenever a room is entered: what was noted of the one before would be taken for this one's. A player
// who is alone there also removes those who have left it from the list.
void VKX_PhotonManager::PurgeRegistry() {
  written.reset();
  askedFor.reset();
  if (!Rooms().IsMaster() || Rooms().Room()->players.size() != 1) return;
  std::optional<Registry> registry = Current();
  if (!registry) return;
  bool changed = false;
  for (size_t i = 0; i < registry->users.size(); ++i) {
    const std::string& user = registry->users[i];
    if (user.empty() || user == MyID || Rooms().Room()->Player(user)) continue;
    registry->users[i].clear();
    registry->views[i] = -1;
    changed = true;
  }
  if (changed) Write(*registry);
}
