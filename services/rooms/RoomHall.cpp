#include "services/rooms/RoomHall.h"

#include <unordered_set>

#include "engine/base/Crypto.h"

// Handles connections, and who enters and leaves rooms. Lists of rooms are in RoomLobby.cpp, and what members do in a
// room is in RoomRights.cpp.

namespace services::rooms {
namespace {

constexpr double lobbyInterval = 0.5;   // seconds between updates of a list
constexpr size_t challengeLength = 32;  // random bytes
constexpr size_t idsForgottenAtOnce = 1000;
constexpr int roomNameLength = 8;     // random bytes
constexpr double newIdsPeriod = 600;  // seconds over which new ids are counted
// An empty room is kept for at least this many seconds if players who have lost their connections may return.
constexpr double reconnectTime = 20;

bool IsName(const std::string& text) { return !text.empty() && text.size() <= RoomHall::maxNameLength; }

}  // namespace

RoomHall::RoomHall(std::vector<PropertyRule> rules, std::string region)
    : rules(std::move(rules)), region(std::move(region)) {}

// --- Connections

void RoomHall::Connected(Peer peer, Address address) {
  Client& client = clients[peer];
  client.address = address;
  client.since = now;
  if (address != 0) {
    client.usage.address = &addresses.try_emplace(address, AddressStats{.since = now}).first->second.usage;
    ++client.usage.address->connected;
  }
  client.challenge = engine::ToBase64(engine::RandomBytes(challengeLength));
  Send(peer, Challenge{client.challenge});
}

void RoomHall::Disconnected(Peer peer) {
  const auto found = clients.find(peer);
  if (found == clients.end()) return;
  if (found->second.room) GoInactive(*found->second.room, found->second.number);
  Remember(found->second);
  if (found->second.usage.address) --found->second.usage.address->connected;
  dataAccess.Disconnected(peer);
  clients.erase(found);
}

// Remembers how many messages a player has sent, so that reconnecting doesn't reset the limit.
void RoomHall::Remember(const Client& client) {
  const auto known = ids.find(client.user);
  if (known == ids.end()) return;
  if (client.usage.count.second < known->second.count.second) return;  // an older connection, which has only ended now
  known->second.count = client.usage.count;
}

void RoomHall::Expel(Peer peer, std::string_view why) {
  Warn(peer, fmt::format("is dropped: {}", why));
  clients.at(peer).expelled = true;
  drop(peer);
}

// Logs only some of the warnings if there are many. Otherwise strangers could fill the disk with them.
void RoomHall::Warn(Peer peer, std::string_view what) {
  constexpr int maxWarnings = 5;  // per lobbyInterval
  if (++warnings <= maxWarnings) engine::LogWarning("[RoomHall] player {} {}", peer, what);
}

void RoomHall::SendPacked(Peer peer, std::string_view bytes, Delivery delivery) {
  constexpr size_t packetSize = 1200;  // longer messages are repeated until they arrive, even quick ones
  const bool mustArrive = delivery == Delivery::Reliable || bytes.size() > packetSize;
  messageLimits.CountSent(clients.at(peer).usage, bytes.size(), mustArrive, now);
  send(peer, bytes, delivery);
}

void RoomHall::Received(Peer peer, std::string_view bytes) {
  const auto found = clients.find(peer);
  if (found == clients.end() || found->second.expelled) return;
  Client& client = found->second;
  if (bytes.size() > maxMessageSize) return Expel(peer, "a message is too large");
  if (client.waiting.empty() && messageLimits.HasShareLeft(client.usage, now)) return Handle({peer, client}, bytes);
  // Players with too many messages are slowed down, not disconnected, because others can make their programs answer a
  // lot. What they stream is out of date by then.
  if (IsStream(bytes)) return;
  client.waitingSize += bytes.size() + minBytesSent;
  if (client.waitingSize > maxWaitingSize) return Expel(peer, "too many messages");
  client.waiting.emplace_back(bytes);
}

// Reads waiting messages for a short time only, so that others don't have to wait. Continues with the next player in
// the next step.
void RoomHall::HandleWaiting() {
  constexpr double maxTime = 0.02;  // seconds of processor time
  const std::clock_t start = processorTime();
  const auto hasTime = [&] { return double(processorTime() - start) / CLOCKS_PER_SEC < maxTime; };
  auto next = clients.upper_bound(lastHandled);
  for (size_t left = clients.size(); left > 0 && hasTime(); --left) {
    if (next == clients.end()) next = clients.begin();
    const auto at = next++;
    const Peer peer = lastHandled = at->first;
    Client& client = at->second;
    while (!client.waiting.empty() && !client.expelled && hasTime() && messageLimits.HasShareLeft(client.usage, now)) {
      const std::string bytes = std::move(client.waiting.front());
      client.waiting.pop_front();
      client.waitingSize -= bytes.size() + minBytesSent;
      Handle({peer, client}, bytes);
    }
  }
}

void RoomHall::Handle(const Sender& from, std::string_view bytes) {
  Client& client = from.client;
  messageLimits.BeginMessage(client.usage);
  const auto packet = Unpack(bytes, depthFromPlayers);
  if (!packet) return Expel(from.peer, "a message cannot be read");
  const bool hasGreeted = !client.user.empty(), isGreeting = packet->kind == Kind::Hello;
  if (hasGreeted == isGreeting) return Expel(from.peer, "a message comes out of turn");  // Hello comes first and once
  const bool isPassedOn = engine::IsOneOf(packet->kind, {Kind::RoomEvent, Kind::Call, Kind::Stream});
  if (isPassedOn && client.room && bytes.size() * client.room->members.size() > maxAnswerSize)
    return Expel(from.peer, "a message is too long for so many players");
  messageLimits.BeginCharging(client.usage);
  engine::Guard("[RoomHall]", [&] { Read(from, *packet); });
  messageLimits.EndMessage();
}

void RoomHall::Read(const Sender& from, const Packet& packet) {
  const bool known =
      packet.Read<Hello, EnterLobby, Search, Create, Join, JoinAny, Leave, SetProperties, SetPlayer, RoomEvent,
                  MakeView, RemoveView, Call, Stream, TimeRequest, DataRequest>([&](const auto& message) {
        if (message)
          On(from, *message);
        else
          Expel(from.peer, "a message has the wrong form");
      });
  if (!known) Expel(from.peer, "only the service says such things");
}

void RoomHall::On(const Sender& from, const Hello& hello) {
  if (!IsName(hello.user) || !IsName(hello.version) || hello.nickname.size() > maxNameLength)
    return Expel(from.peer, "a name is missing or too long");
  const auto key = engine::FromBase64(hello.key), signature = engine::FromBase64(hello.signature);
  if (!key || !signature || !engine::IsSignedBy(*key, from.client.challenge, *signature))
    return Expel(from.peer, "the signature is wrong");
  if (const Refusal why = ClaimId(hello.user, *key, from.client.address); why != Refusal::None) {
    Refuse(from, RoomRequest::Connect, why);
    return Expel(from.peer, why == Refusal::TooMany ? "too many new players come from their address"
                                                    : "the id belongs to somebody else");
  }
  ExpelPredecessors(from.peer, hello);
  KnownId& known = ids[hello.user];
  MessageLimits::Continue(from.client.usage, known.count);
  known.seen = now;
  if (data) engine::Guard("[RoomHall] key", [&] { data->KeepKey(hello.user, hello.key); });
  from.client.user = hello.user;
  from.client.key = *key;
  from.client.nickname = hello.nickname;
  from.client.version = hello.version;
  Send(from.peer, Welcome{region});
}

// All players can read each other's ids, so an id alone proves nothing. It belongs to the first key that was used with
// it. Returns Refusal::None if that is this key.
Refusal RoomHall::ClaimId(const std::string& id, const std::string& key, Address address) {
  if (!ids.contains(id)) {
    if (ids.size() >= maxIds) ForgetOldIds();
    const auto stored = data ? data->KeyOf(id) : std::nullopt;
    if (!stored && !CountNewId(address)) return Refusal::TooMany;
    ids[id].key = stored ? engine::FromBase64(*stored).value_or("") : key;
  }
  return ids[id].key == key ? Refusal::None : Refusal::AnotherKey;
}

// A player who has lost the connection may be back before the old one times out, even several times in a row.
void RoomHall::ExpelPredecessors(Peer newPeer, const Hello& hello) {
  for (auto& [peer, other] : clients) {
    if (peer == newPeer || other.user != hello.user || other.version != hello.version) continue;
    if (other.room) GoInactive(*other.room, other.number);
    other.room = nullptr;
    Remember(other);
    Expel(peer, "the same player has connected anew");
  }
}

// Limits how many new ids come from an address. Returns false if there have been too many.
bool RoomHall::CountNewId(Address address) {
  return address == 0 || ++addresses.at(address).newIds <= newIdsPerAddress;
}

// Forgets the ids that have been unused for longest. Players who are connected or have a slot in a room keep theirs,
// otherwise somebody else could take over both.
void RoomHall::ForgetOldIds() {
  std::unordered_set<std::string> used;
  for (const auto& [peer, client] : clients) used.insert(client.user);
  for (const auto& [key, room] : rooms)
    for (const auto& [number, member] : room.members) used.insert(member.user);
  std::vector<std::pair<double, std::string>> unused;
  for (const auto& [id, known] : ids)
    if (!used.contains(id)) unused.emplace_back(known.seen, id);
  const size_t count = std::min(unused.size(), idsForgottenAtOnce);
  std::partial_sort(unused.begin(), unused.begin() + ptrdiff_t(count), unused.end());
  for (size_t i = 0; i < count; ++i) ids.erase(unused[i].second);
}

void RoomHall::On(const Sender& from, const TimeRequest& ask) {
  Send(from.peer, TimeReply{ask.asked, now, PlayersInRooms(from.client.version)});
}

void RoomHall::On(const Sender& from, const DataRequest& ask) {
  if (!data) return;
  DataRequest rest{dataAccess.Answer(*data, from.peer, from.client.user, ask.questions)};
  if (rest.questions.empty()) return;
  std::string bytes = Pack(rest);
  from.client.waitingSize += bytes.size() + minBytesSent;
  from.client.waiting.push_front(std::move(bytes));
}

void RoomHall::SendDataAnswers() {
  if (!data) return;
  for (auto& [peer, answers] : dataAccess.TakeAnswers(*data, now))
    for (std::vector<DataAnswer>& part : Divide(std::move(answers))) Send(peer, DataReply{std::move(part)});
}

void RoomHall::Refuse(const Sender& from, RoomRequest operation, Refusal why) {
  Send(from.peer, Answer{operation, why});
}

// --- Rooms

// Removes empty rooms if there are too many. Returns whether the player may create another one.
bool RoomHall::MakeSpaceForRoom(const Client& maker, size_t size) {
  // Only empty rooms count. Otherwise strangers could stay in others to keep the player from creating more.
  const auto ofPlayer = [&](const Room& room) { return room.maker == maker.key && !room.master; };
  const auto ofAddress = [&](const Room& room) { return maker.address != 0 && room.address == maker.address; };
  return LimitRooms(maxRoomsPerPlayer, maxPropertiesPerAddress, ofPlayer) &&
         LimitRooms(maxRoomsPerAddress, IsSmall(size) ? SIZE_MAX : maxPropertiesPerAddress, ofAddress) &&
         LimitRooms(maxRooms, SIZE_MAX, [](const Room&) { return true; });
}

// Removes rooms that `counts` selects, starting with those that have been empty for longest, until there are fewer than
// `maxCount` and their properties take no more than `maxSize` bytes. Returns false if that isn't possible because there
// are players in all remaining ones.
bool RoomHall::LimitRooms(size_t maxCount, size_t maxSize, const std::function<bool(const Room&)>& counts) {
  while (true) {
    size_t count = 0, size = 0;
    auto oldest = rooms.end();
    for (auto at = rooms.begin(); at != rooms.end(); ++at) {
      const Room& room = at->second;
      if (!counts(room)) continue;
      ++count;
      size += room.size;
      if (!room.master && (oldest == rooms.end() || room.emptySince < oldest->second.emptySince)) oldest = at;
    }
    if (count < maxCount && size <= maxSize) return true;
    if (oldest == rooms.end()) return false;
    Unlist(oldest->second);
    rooms.erase(oldest);
  }
}

void RoomHall::On(const Sender& from, const Create& create) {
  const bool valid = create.name.size() <= maxNameLength && create.maxPlayers >= 0 &&
                     create.maxPlayers <= maxPlayersInRoom && create.lobby.size() <= maxNameLength &&
                     create.lobbyProperties.size() <= maxLobbyProperties &&
                     std::ranges::all_of(create.lobbyProperties, IsName) && AreProperties(create.properties) &&
                     LeavesSpace(create.properties) &&
                     std::ranges::none_of(create.lobbyProperties, [&](const auto& key) { return RuleOf(key); });
  if (!valid || from.client.room) return Refuse(from, RoomRequest::Create, Refusal::NotAllowed);
  const size_t size = MemorySize(create.properties);
  if (size > maxNewRoomSize) return Refuse(from, RoomRequest::Create, Refusal::NotAllowed);
  if (!MakeSpaceForRoom(from.client, size)) return Refuse(from, RoomRequest::Create, Refusal::TooMany);
  // The answer tells whether there is such a room.
  if (!create.name.empty() && !CountGuess(from, RoomRequest::Create)) return;
  std::string name = create.name;
  while (create.name.empty() && (name.empty() || rooms.contains({from.client.version, name})))
    name = engine::ToHex(engine::RandomBytes(roomNameLength));
  const auto [created, isNew] = rooms.try_emplace({from.client.version, name});
  if (!isNew) return Refuse(from, RoomRequest::Create, Refusal::NameTaken);
  Room& room = created->second;
  room.options = create;
  room.options.name = name;
  room.options.playerTtl = std::min(create.playerTtl, maxKeepTime);
  room.options.emptyTtl = std::min(create.emptyTtl, maxKeepTime);
  room.properties = std::exchange(room.options.properties, Json());
  room.version = from.client.version;
  room.maker = from.client.key;
  room.address = from.client.address;
  DropLeftovers(room);  // there are no players or views yet that a PropertyRule could refer to
  Measure(room);
  if (room.shownSize > room.MaxShownSize()) {
    rooms.erase(created);
    return Refuse(from, RoomRequest::Create, Refusal::NotAllowed);
  }
  Enter(from, room, AddMember(from, room));
}

void RoomHall::On(const Sender& from, const Join& join) {
  const auto refuse = [&](Refusal why) { Refuse(from, RoomRequest::Join, why); };
  if (from.client.room) return refuse(Refusal::NotAllowed);
  const auto found = rooms.find({from.client.version, join.name});
  const bool isVisible = found != rooms.end() && found->second.options.visible;
  if (!isVisible && !CountGuess(from, RoomRequest::Join)) return;
  if (found == rooms.end()) return refuse(Refusal::NoSuchRoom);
  Room& room = found->second;
  for (auto& [number, member] : room.members)
    if (member.user == from.client.user) {
      if (!join.again) return refuse(Refusal::MustRejoin);
      return Enter(from, room, member);
    }
  if (join.again) return refuse(Refusal::MustRejoin);
  if (const Refusal why = WhyClosedTo(room, from.client.user); why != Refusal::None) return refuse(why);
  Enter(from, room, AddMember(from, room));
}

// Limits how many names of private rooms a player, or all players of one address, can try. If there have been too many,
// refuses the request and returns false. Call this before answering, or the last guess would still count.
bool RoomHall::CountGuess(const Sender& from, RoomRequest operation) {
  constexpr int ownGuesses = 20;  // of each player, which others at the address can't use up
  messageLimits.AddMessages(guessCost);
  KnownId& known = ids.at(from.client.user);
  if (now - known.guessesSince >= newIdsPeriod) {
    known.guesses = 0;
    known.guessesSince = now;
  }
  if (++known.guesses <= ownGuesses) return true;
  if (from.client.address == 0 || ++addresses.at(from.client.address).guesses <= maxMessagesPerAddress) return true;
  Warn(from.peer, "is refused: too many names of rooms are tried from their address");
  Refuse(from, operation, Refusal::TooMany);
  return false;
}

Refusal RoomHall::WhyClosedTo(const Room& room, const std::string& user) {
  if (!IsExpected(room, user)) return Refusal::NotAllowed;
  if (!room.master) return Refusal::NoSuchRoom;  // a player who enters now would find nobody
  if (!room.options.open) return Refusal::Closed;
  return int(room.members.size()) < room.MaxPlayers() ? Refusal::None : Refusal::Full;
}

void RoomHall::On(const Sender& from, const JoinAny& join) {
  if (from.client.room) return Refuse(from, RoomRequest::JoinAny, Refusal::NotAllowed);
  Room* fullest = nullptr;
  for (Room* room : RoomsFor(from.client, join.lobby, join.filter)) {
    const auto equal = [&](const auto& wish) {
      const auto found = room->shown.find(wish.key());
      return found != room->shown.end() && *found == wish.value();
    };
    const auto wishes = join.properties.items();
    const auto ofPlayer = [&](const auto& entry) { return entry.second.user == from.client.user; };
    // In a larger room, one stranger could keep everybody who searches from meeting each other. In one that keeps no
    // slots, players would lose their match with the connection.
    const bool sameKind =
        !join.otherwise || (room->options.maxPlayers == join.otherwise->maxPlayers &&
                            room->options.playerTtl == std::min(join.otherwise->playerTtl, maxKeepTime));
    const bool fits = sameKind && WhyClosedTo(*room, from.client.user) == Refusal::None &&
                      std::none_of(room->members.begin(), room->members.end(), ofPlayer) &&
                      std::all_of(wishes.begin(), wishes.end(), equal);
    if (fits && (!fullest || room->members.size() > fullest->members.size())) fullest = room;
  }
  if (!fullest && join.otherwise) return On(from, *join.otherwise);
  if (!fullest) return Refuse(from, RoomRequest::JoinAny, Refusal::NoSuchRoom);
  On(from, Join{fullest->options.name});
}

RoomHall::Member& RoomHall::AddMember(const Sender& from, Room& room) {
  const int number = ++room.lastNumber;
  Member& member = room.members[number];
  member.number = number;
  member.user = from.client.user;
  member.nickname = from.client.nickname;
  return member;
}

void RoomHall::Enter(const Sender& from, Room& room, Member& member) {
  member.peer = from.peer;
  member.inactive = false;
  member.nickname = from.client.nickname;
  member.properties = from.client.properties;
  from.client.room = &room;
  from.client.number = member.number;
  room.announced = false;
  ChooseMaster(room);
  Joined joined{.name = room.options.name,
                .maxPlayers = room.options.maxPlayers,
                .playerTtl = room.options.playerTtl,
                .number = member.number,
                .master = room.master,
                .properties = room.properties};
  for (const auto& [number, other] : room.members) joined.players.push_back(other);
  for (const auto& [id, view] : room.views) joined.views.push_back(view);
  Send(from.peer, joined);
  SendToRoom(room, Pack(PlayerJoined{member}), member.number);
}

void RoomHall::On(const Sender& from, const Leave& leave) {
  if (!from.client.room) return;
  Room& room = *std::exchange(from.client.room, nullptr);
  const std::string name = room.options.name;
  if (leave.forGood)
    Remove(room, from.client.number);
  else
    GoInactive(room, from.client.number);
  Send(from.peer, Left{name});
  from.client.inLobby = true;
  ShowLobby(from);  // until the list arrives, the player's RoomClient counts as leaving
}

void RoomHall::GoInactive(Room& room, int number) {
  Member& member = room.members.at(number);
  if (room.options.playerTtl == 0) return Remove(room, number);
  member.inactive = true;
  member.peer.reset();
  member.since = now;
  room.emptySince = now;
  ChooseMaster(room);
  if (!room.master) Unlist(room);
  SendToRoom(room, Pack(PlayerLeft{number, room.master, true}));
  KeepSlot(room, member.user);
}

// Limits how many rooms keep a slot for the same player. Beyond that, the earliest slot is freed.
void RoomHall::KeepSlot(Room& room, const std::string& user) {
  std::vector<RoomKey>& reservedSlots = ids[user].reservedSlots;
  const RoomKey key{room.version, room.options.name};
  std::erase(reservedSlots, key);
  reservedSlots.push_back(key);
  if (reservedSlots.size() <= maxReservedSlots) return;
  const auto earliest = rooms.find(reservedSlots.front());
  reservedSlots.erase(reservedSlots.begin());
  if (earliest == rooms.end()) return;
  for (const auto& [number, member] : earliest->second.members)
    if (member.user == user && member.inactive) return Remove(earliest->second, number);
}

void RoomHall::Remove(Room& room, int number) {
  room.members.erase(number);
  std::erase_if(room.views, [&](const auto& entry) { return entry.second.owner == number; });
  DropLeftovers(room);
  room.emptySince = now;
  room.announced = false;
  ChooseMaster(room);
  if (!room.master) Unlist(room);
  SendToRoom(room, Pack(PlayerLeft{number, room.master, false}));
}

// The player who entered first becomes the master, and remains it until they leave or lose the connection.
void RoomHall::ChooseMaster(Room& room) {
  const auto known = room.members.find(room.master);
  if (known != room.members.end() && known->second.peer) return;
  room.master = 0;
  for (const auto& [number, member] : room.members)
    if (member.peer) return void(room.master = number);
}

void RoomHall::Unlist(const Room& room) {
  if (room.options.visible) removedRooms.emplace_back(RoomKey{room.version, room.options.name}, room.options.lobby);
}

void RoomHall::DropEmptyRooms() {
  for (auto at = rooms.begin(); at != rooms.end();) {
    const Room& room = at->second;
    const bool occupied = room.master != 0;
    // Slots that never expire only keep a room for a short time: until friends behind one router, who have lost their
    // connections together, are back, or a player whose opponent has left meanwhile. A player who was always alone can
    // create the room again at once.
    const bool kept = !occupied && room.options.playerTtl > 0 && !room.members.empty();
    const bool mayReturn = !room.members.empty() && room.lastNumber > 1;
    const double keepTime = std::max(room.options.emptyTtl / 1000.0, mayReturn ? reconnectTime : 0);
    if (occupied || kept || now - room.emptySince < keepTime) {
      ++at;
      continue;
    }
    Unlist(room);
    at = rooms.erase(at);
  }
}

void RoomHall::Step(double time) {
  now = time;
  HandleWaiting();
  for (auto& [key, room] : rooms) {
    std::vector<int> expired;
    for (const auto& [number, member] : room.members)
      if (member.inactive && room.options.playerTtl > 0 && (now - member.since) * 1000 >= room.options.playerTtl)
        expired.push_back(number);
    for (const int number : expired) Remove(room, number);
  }
  DropEmptyRooms();
  SendDataAnswers();
  for (auto& [peer, client] : clients) {
    if (!client.user.empty() || now - client.since < greetingTimeout) continue;
    client.since = now;  // so that this isn't repeated in the next step
    Expel(peer, "no greeting within the time limit");
  }
  for (auto& [address, stats] : addresses)
    if (now - stats.since >= newIdsPeriod) stats = {.usage = {.connected = stats.usage.connected}, .since = now};
  std::erase_if(addresses, [](const auto& entry) {
    return entry.second.usage.connected == 0 && entry.second.newIds == 0 && entry.second.guesses == 0;
  });
  if (now - lobbiesToldAt < lobbyInterval) return;
  lobbiesToldAt = now;
  warnings = 0;
  TellLobbies();
}

int RoomHall::PlayersInRooms(const std::string& version) const {
  const auto plays = [&](const auto& entry) { return entry.second.room && entry.second.version == version; };
  return int(std::count_if(clients.begin(), clients.end(), plays));
}

}  // namespace services::rooms
