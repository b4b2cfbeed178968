// Keeps the room's list of players and their cars. Only the room's master writes it. Other clients send requests, which
// the master adds to the list.
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/shared/online/LiveRaceService.h"
#include "services/rooms/NetView.h"

using namespace services::rooms;

namespace {

constexpr std::string_view requestKeyPrefix = LiveRaceService::requestPrefix;

struct Registry {
  std::vector<std::string> users;  // one slot for each player that the room can hold; empty: free
  std::vector<int> views;          // ids of the views of their cars; −1: none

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

// The car that this client has requested to be listed with. It counts as the player's own even before the master has
// added it.
std::optional<int> requestedView;

// The list as this client has last changed it as the master. It applies immediately: otherwise two requests in quick
// succession would get the same slot.
std::optional<Registry> lastChanged;
bool hasUnwritten = false;  // players have been removed from `lastChanged`, but not yet from the room's properties

std::optional<Registry> Current() {
  const RoomClient& rooms = VKX_PhotonManager::Rooms();
  if (!rooms.Room()) return {};
  return lastChanged && rooms.IsMaster() ? lastChanged : ReadRegistry(rooms.Room()->properties);
}

void Write(const Registry& registry, Json update = Json::object(), bool usersChanged = true) {
  if (usersChanged) update[VKX_PhotonManager::USER_ID_LIST_KEY] = registry.users;
  update[VKX_PhotonManager::USER_VIEW_LIST_KEY] = registry.views;
  lastChanged = registry;
  hasUnwritten = false;
  VKX_PhotonManager::Rooms().SetProperties(update);
}

}  // namespace

void VKX_PhotonManager::RegisterPlayerToRoom(const std::string& playerID, const NetView& photonView) {
  if (!SupportsLiveRaceProtocol() || !InRoom() || playerID.empty()) return;
  const Json request{{std::string(requestKeyPrefix) + playerID, photonView.id}};
  if (Rooms().IsMaster())
    FinalizePlayersInRoom(request);
  else
    Rooms().SetProperties(request);
  if (playerID == MyID) requestedView = photonView.id;
}

// Lists the players whose requests are among these properties, and deletes the requests. Also writes which players were
// removed.
void VKX_PhotonManager::FinalizePlayersInRoom(const Json& addedPlayers) {
  std::optional<Registry> registry = Current();
  if (!registry) return;
  Json update = Json::object();
  bool changed = hasUnwritten, usersChanged = hasUnwritten;
  for (const auto& [key, value] : addedPlayers.items()) {
    if (!key.starts_with(requestKeyPrefix) || !value.is_number_integer()) continue;
    const std::string user = key.substr(requestKeyPrefix.size());
    update[key] = nullptr;
    if (user.empty()) continue;
    std::optional<size_t> slot = registry->SlotOf(user);
    if (!slot) {
      slot = registry->SlotOf("");  // a free one
      if (!slot) continue;          // all slots are taken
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

// The next call of FinalizePlayersInRoom() tells the others. If each player who leaves caused a message, strangers who
// come and go could keep this client from sending anything else.
void VKX_PhotonManager::UnregisterPlayerFromRoom(const std::string& PlayerID) {
  std::optional<Registry> registry = Current();
  const auto slot = registry ? registry->SlotOf(PlayerID) : std::nullopt;
  if (!slot || PlayerID.empty() || !Rooms().IsMaster()) return;
  registry->users[*slot].clear();
  registry->views[*slot] = -1;
  lastChanged = registry;
  hasUnwritten = true;
}

int VKX_PhotonManager::MyPhotonViewID() {
  const RoomClient::CurrentRoom* room = Rooms().Room();
  if (!room) return -1;
  if (requestedView && Rooms().View(*requestedView)) return *requestedView;
  const auto pending = room->properties.find(std::string(requestKeyPrefix) + MyID);
  if (pending != room->properties.end() && pending->is_number_integer()) return pending->get<int>();
  const std::optional<Registry> registry = Current();
  const auto slot = registry ? registry->SlotOf(MyID) : std::nullopt;
  return slot ? registry->views[*slot] : -1;
}

bool VKX_PhotonManager::CheckPlayerInRoom(const std::string& userId, const Json& roomProperties) {
  const auto users = roomProperties.find(USER_ID_LIST_KEY);
  if (users == roomProperties.end() || !users->is_array()) return false;
  return roomProperties.contains(std::string(requestKeyPrefix) + userId) || Contains(*users, Json(userId));
}

// Call this whenever a room is entered. Otherwise data from the previous room would be used. If nobody else is online
// there, this also removes players who have no slot any more from the list.
void VKX_PhotonManager::PurgeRegistry() {
  lastChanged.reset();
  hasUnwritten = false;
  requestedView.reset();
  if (!Rooms().IsMaster()) return;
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
