#include "services/rooms/RoomHall.h"

// Lobbies: which rooms a player sees, and who may come into them.

namespace services::rooms {

constexpr size_t maxRoomsPerMessage = 400;
static_assert(maxRoomsPerMessage <= maxListLength);
constexpr size_t maxExpected = 16;  // players who may enter a private room; every search compares them

void RoomHall::On(const Sender& from, const EnterLobby& enter) {
  if (enter.lobby.size() > maxNameLength || from.client.room) return;
  from.client.lobby = enter.lobby;
  from.client.inLobby = true;
  ShowLobby(from);
}

void RoomHall::ShowLobby(const Sender& from) {
  RoomList list{.lobby = from.client.lobby, .whole = true};
  for (const Room* room : RoomsFor(from.client, from.client.lobby, {})) list.rooms.push_back(Describe(*room));
  // These count as messages of the player, so that repeated requests reach a limit.
  messageLimits.AddMessages(SendList(from.peer, std::move(list)));
}

int RoomHall::SendList(Peer peer, RoomList list) {
  std::vector<std::vector<RoomInfo>> parts = Divide(std::move(list.rooms), maxRoomsPerMessage);
  for (std::vector<RoomInfo>& part : parts) {
    list.rooms = std::move(part);
    list.more = &part != &parts.back();
    send(peer, Pack(list), Delivery::Reliable);  // the caller counts these messages
  }
  return int(parts.size());
}

void RoomHall::On(const Sender& from, const Search& search) {
  RoomList list{.lobby = search.lobby, .whole = true};
  if (search.filter.starts_with(searchByName)) {
    if (!CountGuess(from, RoomRequest::Join)) return;
    const auto named = rooms.find({from.client.version, search.filter.substr(searchByName.size())});
    if (named != rooms.end() && named->second.options.lobby == search.lobby &&
        IsOpenFor(named->second, from.client.user))
      list.rooms.push_back(Describe(named->second));
  } else
    for (const Room* room : RoomsFor(from.client, search.lobby, search.filter)) list.rooms.push_back(Describe(*room));
  messageLimits.AddMessages(SendList(from.peer, std::move(list)));
}

RoomInfo RoomHall::Describe(const Room& room) {
  return {.name = room.options.name,
          .players = int(room.members.size()),
          .maxPlayers = room.options.maxPlayers,
          .open = room.options.open,
          .visible = room.options.visible,
          .properties = room.shown};
}

Json RoomHall::ShownOf(const Create& options, const Json& properties) {
  Json shown = Json::object();
  for (const std::string& key : options.lobbyProperties)
    if (const auto found = properties.find(key); found != properties.end()) shown[key] = *found;
  return shown;
}

bool RoomHall::IsExpected(const Room& room, const std::string& user) {
  const auto onlyFor = room.properties.find(onlyForKey);
  if (onlyFor == room.properties.end()) return true;
  // Compares without copying, since this is called for every player and room in a lobby.
  const auto isUser = [&](const Json& id) { return id.is_string() && id.get_ref<const std::string&>() == user; };
  return onlyFor->is_array() && onlyFor->size() <= maxExpected && std::any_of(onlyFor->begin(), onlyFor->end(), isUser);
}

// A player who has a slot in the room may always return to it. Others may enter while somebody is there, unless the
// room is only for certain players.
bool RoomHall::IsOpenFor(const Room& room, const std::string& user) {
  const auto ofPlayer = [&](const auto& entry) { return entry.second.user == user; };
  if (room.master && IsExpected(room, user)) return true;
  return std::any_of(room.members.begin(), room.members.end(), ofPlayer);
}

// The rooms that a player may see; with a filter, only those that fit it.
std::vector<RoomHall::Room*> RoomHall::RoomsFor(const Client& client, const std::string& lobby,
                                                const std::string& filter) {
  std::vector<Room*> matching;
  if (filter.size() > maxFilterLength) return matching;
  for (auto& [key, room] : rooms) {
    const bool isInLobby = key.first == client.version && room.options.lobby == lobby && room.options.visible;
    if (!isInLobby || !IsOpenFor(room, client.user)) continue;
    if (!filter.empty() && !Fits(room.shown, filter)) continue;
    matching.push_back(&room);
  }
  // Leaves out the largest rooms of an address, because a few of them would hide all others.
  std::ranges::stable_sort(matching, {}, &Room::shownSize);
  std::map<Address, size_t> shown;  // bytes
  std::erase_if(matching, [&](const Room* room) {
    return room->address != 0 && (shown[room->address] += room->shownSize) > maxShownPerAddress;
  });
  return matching;
}

// Whether lobbies should get the room's new state. They get large ones less often, otherwise a few rooms of strangers
// could use up the bandwidth of all players there.
bool RoomHall::IsDue(const Room& room) const {
  constexpr double maxRate = 2000;  // bytes per second that a player gets about one room
  return !room.announced && now - room.announcedAt >= double(room.shownSize) / maxRate;
}

void RoomHall::TellLobbies() {
  for (const auto& [peer, client] : clients) {
    if (!client.inLobby || client.room) continue;
    RoomList list{.lobby = client.lobby};
    for (const auto& [key, lobby] : removedRooms) {
      const auto back = rooms.find(key);
      if (key.first != client.version || lobby != client.lobby) continue;
      if (back != rooms.end() && IsOpenFor(back->second, client.user)) continue;  // they may enter it after all
      list.rooms.push_back({key.second});
      list.rooms.back().removed = true;
    }
    for (const Room* room : RoomsFor(client, client.lobby, {}))
      if (IsDue(*room)) list.rooms.push_back(Describe(*room));
    if (!list.rooms.empty()) SendList(peer, std::move(list));
  }
  removedRooms.clear();
  for (auto& [key, room] : rooms)
    if (IsDue(room)) {
      room.announced = true;
      room.announcedAt = now;
    }
}

}  // namespace services::rooms
