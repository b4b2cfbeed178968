#include "services/rooms/RoomClient.h"

#include "engine/base/Crypto.h"
#include "engine/scene/App.h"
#include "services/rooms/NetView.h"

namespace services::rooms {
namespace {

constexpr int quickTimeRequests = 5;        // time requests in quick succession after connecting
constexpr double quickInterval = 0.1;       // seconds between the first time requests
constexpr double slowInterval = 5;          // seconds between later ones
constexpr double roundTripTolerance = 1.1;  // a measurement slower by up to this factor still replaces the previous one
constexpr size_t maxListed = 10'000;        // rooms; a service has fewer, see RoomHall::maxRooms
constexpr double joinTimeout = 8;           // seconds that a request for a room may take

std::vector<RoomClient*>& Clients() {
  static std::vector<RoomClient*> all;
  return all;
}
const engine::AtFrame readsMessages(engine::FramePhase::Begin, [] {
  const std::vector<RoomClient*> all = Clients();  // a message may create another client
  for (RoomClient* client : all)
    if (RoomClient::Exists(client)) client->Step();
});

}  // namespace

const RoomPlayer* RoomClient::CurrentRoom::Player(const std::string& user) const {
  for (const auto& [number, player] : players)
    if (player.user == user) return &player;
  return nullptr;
}

RoomClient::RoomClient() { Clients().push_back(this); }

RoomClient::~RoomClient() {
  std::erase(Clients(), this);
  for (const auto& [id, view] : views)
    if (view) view->client = nullptr;
}

bool RoomClient::Exists(const RoomClient* client) { return engine::Contains(Clients(), client); }
bool RoomClient::AnyInRoom() { return std::ranges::any_of(Clients(), &RoomClient::Room); }

// --- The service

void RoomClient::Connect(Connection to) {
  if (link) GoOffline(true);
  connection = std::move(to);
  Reconnect();
}

bool RoomClient::Reconnect() {
  if (link || connection.host.empty()) return false;
  link = std::make_unique<RoomLink>(connection.host, connection.port);
  state = State::Connecting;
  lobby.clear();
  timeRequests = 0;
  nextTimeRequest = 0;
  givenUpRequests = 0;
  syncRoundTrip = latestRoundTrip = 0;
  partialList = {};
  return true;
}

void RoomClient::Disconnect() {
  if (link) GoOffline(true);
}

void RoomClient::GoOffline(bool byPlayer) {
  link.reset();
  state = State::Offline;
  DestroyOthersViews();
  disconnected(byPlayer);
}

double RoomClient::Time() const { return engine::Time::RealNow() + clockOffset; }

void RoomClient::SetNickname(const std::string& nickname) {
  connection.nickname = nickname;
  if (Ready()) Send(SetPlayer{nickname, Json::object()});
}

void RoomClient::Step() {
  if (!link) return;
  const RoomLink* reading = link.get();
  for (const auto& [bytes, came] : link->Fetch()) {
    messageTime = came;
    if (const auto packet = Unpack(bytes, depthFromService)) engine::Guard("[RoomClient]", [&] { Read(*packet); });
    if (link.get() != reading) return;  // a message has ended this connection
  }
  if (link->GetState() == RoomLink::State::Closed) return GoOffline(false);
  if (state == State::Connecting) return;
  SyncClock();
  if (state == State::Joining && engine::Time::RealNow() - joinStarted > joinTimeout) GiveUpJoining();
  if (Room()) SendStreams();
  stepped();
}

// The answer hasn't arrived, or can't be read. The service may believe that the player is in the room, so tell it that
// they have left. Its last answer to this request is then either Left or a refusal. Whatever comes before that must not
// be taken for the answer to the next request.
void RoomClient::GiveUpJoining() {
  engine::LogWarning("[RoomClient] no room that can be read has come");
  Send(Leave{!isReturning});  // a slot that was kept for the player stays theirs
  ++givenUpRequests;
  state = stateBeforeJoin;
  answered({RoomRequest::Join, Refusal::Unreadable});
}

void RoomClient::Read(const Packet& packet) {
  packet.Read<Challenge, Welcome, Answer, RoomList, Joined, Left, PlayerJoined, PlayerLeft, PropertiesChanged,
              PlayerChanged, TimeReply, RoomEvent, MakeView, RemoveView, Call, Stream, DataReply>(
      [&](const auto& message) {
        if (message)
          On(*message);
        else
          engine::LogWarning("[RoomClient] a message of kind {} has the wrong form", int(packet.kind));
      });
}

void RoomClient::On(const Challenge& challenge) {
  Send(Hello{connection.user, connection.nickname, connection.version,
             engine::ToBase64(engine::PublicKeyOf(connection.key)),
             engine::ToBase64(engine::SignatureOf(challenge.number, connection.key))});
}

void RoomClient::On(const Welcome& welcome) {
  region = welcome.region;
  state = State::Connected;
  if (!playerProperties.empty()) Send(SetPlayer{connection.nickname, playerProperties});
  connected();
}

void RoomClient::SyncClock() {
  const double now = engine::Time::RealNow();
  if (now < nextTimeRequest) return;
  Send(TimeRequest{now});
  ++timeRequests;
  nextTimeRequest = now + (timeRequests < quickTimeRequests ? quickInterval : slowInterval);
}

// The shortest round trip gives the most accurate time.
void RoomClient::On(const TimeReply& time) {
  playersInRooms = time.playersInRooms;
  const double taken = messageTime - time.asked;
  if (taken < 0) return;
  latestRoundTrip = taken;
  if (syncRoundTrip > 0 && taken > syncRoundTrip * roundTripTolerance) return;
  syncRoundTrip = taken;
  clockOffset = time.time + taken / 2 - messageTime;
}

// --- Looking for a room

bool RoomClient::EnterLobby(const std::string& name) {
  if (state != State::Connected && state != State::Lobby) return false;
  lobby = name;
  return Send(services::rooms::EnterLobby{name});
}

bool RoomClient::FindRooms(const std::string& name, const std::string& filter) {
  return Ready() && Send(Search{name, filter});
}

bool RoomClient::FindRoom(const std::string& lobby, const std::string& name) {
  return FindRooms(lobby, std::string(searchByName) + name);
}

// A complete list of the player's lobby confirms that they are in it, after EnterLobby() or after leaving a room. While
// they are still leaving, the list belongs to an earlier request, see GiveUpJoining().
void RoomClient::On(const RoomList& part) {
  if (partialList.rooms.empty()) partialList = {.lobby = part.lobby, .whole = part.whole};
  if (partialList.rooms.size() < maxListed)
    partialList.rooms.insert(partialList.rooms.end(), part.rooms.begin(), part.rooms.end());
  if (part.more) return;
  const RoomList list = std::exchange(partialList, {});
  if (list.whole && list.lobby == lobby) {
    if (state == State::Leaving && !hasLeft) return;
    if (state == State::Connected || state == State::Leaving) {
      state = State::Lobby;
      lobbyEntered();
    }
  }
  roomsListed(list);
}

void RoomClient::On(const Answer& answer) {
  if (answer.operation == RoomRequest::SetProperties) return answered(answer);
  if (givenUpRequests > 0) return void(--givenUpRequests);
  if (state == State::Leaving) {  // the player left while still joining, and was never in the room
    state = State::Connected;
    left();
    EnterLobby(lobby);  // its list arrives, as after leaving a room
    return;
  }
  if (state == State::Joining) state = stateBeforeJoin;
  answered(answer);
}

// --- In a room

void RoomClient::On(const Joined& entered) {
  // The player has left again, and the service has been told.
  if (state != State::Joining || givenUpRequests > 0) return;
  state = State::Room;
  number = entered.number;
  room = {entered.name, entered.maxPlayers, entered.playerTtl, entered.master, entered.properties, {}};
  for (const RoomPlayer& player : entered.players) room.players[player.number] = player;

  // After a lost connection, the player's own objects may still exist. Those of others are created anew.
  DestroyOthersViews();
  const auto listed = [&](int id) {
    return std::any_of(entered.views.begin(), entered.views.end(), [&](const RoomView& view) { return view.id == id; });
  };
  std::erase_if(views, [&](const auto& entry) {
    if (!entry.second) return true;
    if (listed(entry.first)) return false;
    entry.second->id = 0;
    entry.second->client = nullptr;
    return true;
  });
  lastView = 0;
  for (const RoomView& view : entered.views)
    if (view.owner != number)
      MakeCopy(view);
    else {
      lastView = std::max(lastView, view.id % viewNumbers);
      if (!View(view.id)) Send(RemoveView{view.id});  // the object no longer exists here
    }
  joined();
}

// Also works while the answer to a join request is on its way, so that the player doesn't end up in a room that they no
// longer want.
bool RoomClient::LeaveRoom(bool forGood) {
  if (!Room() && state != State::Joining) return false;
  if (Room())  // the player's objects are removed, even if their slot is kept
    for (const NetView* view : Views())
      if (view->owner == number) Send(RemoveView{view->id});
  state = State::Leaving;
  hasLeft = false;
  return Send(Leave{forGood});
}

// The list of the player's lobby arrives next, and only then are they back in the lobby. Without a lobby, the client
// counts as connected at once.
void RoomClient::On(const Left&) {
  DestroyOthersViews();
  if (givenUpRequests > 0) return void(--givenUpRequests);
  hasLeft = true;
  left();
  if (state == State::Leaving && lobby.empty()) state = State::Connected;
}

void RoomClient::On(const PlayerJoined& came) {
  room.players[came.player.number] = came.player;
  playerJoined(came.player);
}

void RoomClient::On(const PlayerLeft& went) {
  const auto found = room.players.find(went.number);
  if (found == room.players.end()) return;
  found->second.inactive = went.inactive;
  const RoomPlayer player = found->second;
  const bool newMaster = room.master != went.master;
  room.master = went.master;
  if (!went.inactive) {
    for (NetView* view : Views())
      if (view->owner == went.number) Destroy(view->object);
    room.players.erase(found);
  }
  playerLeft(player);
  if (newMaster) masterChanged();
}

bool RoomClient::SetProperties(const Json& properties, const Json& expected) {
  return Room() && Send(services::rooms::SetProperties{properties, expected});
}

void RoomClient::On(const PropertiesChanged& changed) {
  Merge(room.properties, changed.properties);
  propertiesChanged(changed.properties);
}

void RoomClient::SetPlayerProperties(const Json& changes) {
  Merge(playerProperties, changes);
  if (link && state != State::Connecting) Send(SetPlayer{connection.nickname, changes});
}

void RoomClient::ClearPlayerProperties() {
  Json nothing = Json::object();
  for (const auto& [key, value] : playerProperties.items()) nothing[key] = nullptr;
  if (!nothing.empty()) SetPlayerProperties(nothing);
}

void RoomClient::On(const PlayerChanged& changed) {
  const auto found = room.players.find(changed.number);
  if (found == room.players.end()) return;
  found->second.nickname = changed.nickname;
  Merge(found->second.properties, changed.properties);
  playerChanged(found->second);
}

bool RoomClient::SendEvent(const RoomEvent& event) { return Room() && Send(event); }

// --- Objects that everybody sees

engine::SceneObject* RoomClient::Instantiate(const std::string& id, engine::vec3 position, engine::quat rotation,
                                             bool ownedByRoom) {
  if (!Room() || !pool) return nullptr;
  const int owner = ownedByRoom ? 0 : number;
  // Finds the owner's next free number. After viewNumbers − 1, it begins again at 1.
  int freeNumber = ownedByRoom ? 0 : lastView;
  do {
    freeNumber = freeNumber % (viewNumbers - 1) + 1;
  } while (View(owner * viewNumbers + freeNumber));
  if (!ownedByRoom) lastView = freeNumber;
  const RoomView view{
      owner * viewNumbers + freeNumber, owner, id, position, {rotation.x, rotation.y, rotation.z, rotation.w}};
  MakeCopy(view);
  NetView* made = View(view.id);
  if (!made) return nullptr;
  Send(MakeView{view});
  return made->object;
}

// The pool returns an inactive copy, so that the object only starts once its owner is known.
void RoomClient::MakeCopy(const RoomView& view) {
  if (!pool || View(view.id)) return;
  const engine::quat rotation(view.rotation.w, view.rotation.x, view.rotation.y, view.rotation.z);
  engine::SceneObject* object = pool->Instantiate(view.from, view.position, rotation);
  if (!object) return;
  NetView* made = object->GetOrAdd<NetView>();
  made->id = view.id;
  made->owner = view.owner;
  made->client = this;
  views[view.id] = made;
  object->SetActive(true);
}

void RoomClient::Destroy(engine::SceneObject* object) {
  if (object && pool) pool->Destroy(object);
}

NetView* RoomClient::View(int id) const {
  const auto found = views.find(id);
  return found == views.end() ? nullptr : found->second.Get();
}

std::vector<NetView*> RoomClient::Views() const {
  std::vector<NetView*> all;
  for (const auto& [id, view] : views)
    if (view) all.push_back(view.Get());
  return all;
}

void RoomClient::DestroyOthersViews() {
  for (NetView* view : Views())
    if (view->owner != number) {
      views.erase(view->id);
      view->client = nullptr;
      Destroy(view->object);
    }
}

void RoomClient::On(const RemoveView& remove) {
  if (NetView* view = View(remove.id)) Destroy(view->object);
}

void RoomClient::On(const Call& call) {
  NetView* view = View(call.view);
  const auto function = RemoteFunctions::All().find(call.function);
  const auto sender = room.players.find(call.player);
  if (!view || function == RemoteFunctions::All().end() || sender == room.players.end())
    return engine::LogWarning("[RoomClient] nobody here answers the call {}", call.function);
  engine::Guard("[RoomClient] " + call.function,
                [&] { function->second(*view->object, call.arguments, {sender->second, call.time}); });
}

void RoomClient::SendStreams() {
  const double now = engine::Time::RealNow();
  if (now < nextStream) return;
  nextStream = now + 1 / streamRate;
  for (NetView* view : Views()) {
    if (!view->IsMine() || view->observed.empty()) continue;
    Json values = Json::array();
    for (Streamed* component : view->observed) values.push_back(component->WriteStream());
    Send(Stream{view->id, ++view->streamNumber, Time(), std::move(values)}, false);
  }
}

void RoomClient::On(const Stream& stream) {
  constexpr uint32_t maxDelayed = 100;
  NetView* view = View(stream.view);
  if (!view || view->IsMine()) return;
  // How far it is behind the latest one; a huge number if it is newer. Far lower numbers come from a new master.
  const uint32_t behind = view->streamNumber - stream.number;
  if (behind < maxDelayed) return;
  if (!stream.values.is_array() || stream.values.size() != view->observed.size()) return;
  view->streamNumber = stream.number;
  for (size_t i = 0; i < view->observed.size(); ++i)
    engine::Guard("[RoomClient] stream", [&] { view->observed[i]->ReadStream(stream.values[i], stream.time); });
}

}  // namespace services::rooms
