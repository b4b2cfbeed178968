#include "services/rooms/RoomHall.h"

// What members of a room may do there.

namespace services::rooms {
namespace {

constexpr double maxTransitTime = 1;   // longest time in seconds that a call can claim to have been in transit
constexpr float maxCoordinate = 1e5f;  // metres

Json ValueAt(const Json& properties, const std::string& key) {
  const auto found = properties.find(key);
  return found == properties.end() ? Json() : *found;
}

}  // namespace

void RoomHall::SendToRoom(const Room& room, std::string_view bytes, int except, Delivery delivery) {
  for (const auto& [number, member] : room.members)
    if (member.peer && number != except) SendPacked(*member.peer, bytes, delivery);
}

// --- Properties

// Values may be flat lists or records. Lists of rooms and players contain them at a deeper level than the messages that
// set them, and nobody could read these lists if there were further levels.
bool RoomHall::AreProperties(const Json& json) {
  const auto isNested = [](const Json& value) {
    return std::any_of(value.begin(), value.end(), [](const Json& inner) { return inner.is_structured(); });
  };
  return json.is_object() && std::none_of(json.begin(), json.end(), isNested);
}

const PropertyRule* RoomHall::RuleOf(const std::string& key) const {
  const auto found =
      std::ranges::find_if(rules, [&](const PropertyRule& rule) { return key.starts_with(rule.prefix); });
  return found == rules.end() ? nullptr : &*found;
}

bool RoomHall::MayChange(const Room& room, const Member& who, const std::string& key, const Json& value) const {
  const bool isMaster = who.number == room.master;
  const PropertyRule* rule = RuleOf(key);
  if (!rule) return isMaster;
  if (PackedSize(value) > maxMemberValueSize) return false;
  const std::string rest = key.substr(rule->prefix.size());
  switch (rule->right) {
    case PropertyRule::Right::OwnName:
      return rest == who.user || (isMaster && value.is_null());
    case PropertyRule::Right::ClaimOfView:
      return MayClaim(room, who, rest, ValueAt(room.properties, key), value);
  }
  return false;
}

// Applies the rules of PropertyRule::Right::ClaimOfView. `old` and `value` are the property's values before and after
// the change.
bool RoomHall::MayClaim(const Room& room, const Member& who, const std::string& view, const Json& old,
                        const Json& value) const {
  const Json nobody = "";
  const auto owned = [&](const auto& entry) {
    return entry.second.owner == who.number && std::to_string(entry.first) == view;
  };
  if (std::any_of(room.views.begin(), room.views.end(), owned)) return value.is_null() || value == nobody;
  if (old == nobody) return value == who.user;
  if (old == who.user) return value.is_null() || value == nobody;
  const auto named = [&](const auto& entry) { return old == entry.second.user; };
  return who.number == room.master && old.is_string() && value.is_null() &&
         std::none_of(room.members.begin(), room.members.end(), named);
}

// If the player claims a view, clears their other claims. Otherwise one stranger could claim all races of a city. The
// new claim isn't refused instead, because one for a finished race may stay until its host is back online.
// If the player deletes a claim, only clears it: the race is its host's, who would wait for an opponent forever.
void RoomHall::AdjustClaims(const Room& room, const std::string& user, Json& changes) const {
  const auto isClaim = [&](const std::string& key, const Json& value) {
    const PropertyRule* rule = RuleOf(key);
    return rule && rule->right == PropertyRule::Right::ClaimOfView && value == user;
  };
  std::string claimed;
  for (const auto& [key, value] : changes.items()) {
    if (isClaim(key, value)) claimed = key;
    if (value.is_null() && isClaim(key, ValueAt(room.properties, key))) changes[key] = "";
  }
  if (claimed.empty()) return;
  Json all = room.properties;
  Merge(all, changes);
  for (const auto& [key, value] : all.items())
    if (key != claimed && isClaim(key, value)) changes[key] = "";
}

Json RoomHall::PropertiesOfMaster(const Json& all) const {
  Json ofMaster = all;
  for (const auto& [key, value] : all.items())
    if (RuleOf(key)) ofMaster.erase(key);
  return ofMaster;
}

// Whether the properties that only the master may set leave half of the space to the others. Otherwise a stranger could
// create a city in which nobody can offer a race, even after the stranger has left.
bool RoomHall::LeavesSpace(const Json& properties) const {
  const Json ofMaster = PropertiesOfMaster(properties);
  return ofMaster.size() <= maxListLength / 2 && PackedSize(ofMaster) <= maxPropertiesSize / 2;
}

void RoomHall::Measure(Room& room) {
  room.size = MemorySize(room.properties);
  room.shown = ShownOf(room.options, room.properties);
  room.shownSize = PackedSize(room.shown);
}

// Deletes what players have entered under a PropertyRule for views and players that are gone. Otherwise it would fill
// the room until nobody could add anything.
void RoomHall::DropLeftovers(Room& room) {
  std::set<std::string> present;
  for (const auto& [number, member] : room.members) present.insert(member.user);
  for (const auto& [id, view] : room.views) present.insert(std::to_string(id));
  Json leftovers = Json::object();
  for (const auto& [key, value] : room.properties.items())
    for (const PropertyRule& rule : rules)
      if (key.starts_with(rule.prefix) && !present.contains(key.substr(rule.prefix.size()))) leftovers[key] = nullptr;
  if (leftovers.empty()) return;
  Merge(room.properties, leftovers);
  Measure(room);
  SendToRoom(room, Pack(PropertiesChanged{leftovers}));
}

void RoomHall::On(const Sender& from, const SetProperties& set) {
  const auto refuse = [&](Refusal why) { Refuse(from, RoomRequest::SetProperties, why); };
  if (!from.client.room || !AreProperties(set.properties) || !set.expected.is_object())
    return refuse(Refusal::NotAllowed);
  Room& room = *from.client.room;
  for (const auto& [key, value] : set.expected.items())
    if (ValueAt(room.properties, key) != value) return refuse(Refusal::NotAsExpected);
  for (const auto& [key, value] : set.properties.items())
    if (!MayChange(room, room.members.at(from.client.number), key, value)) return refuse(Refusal::NotAllowed);
  Json changes = set.properties;
  AdjustClaims(room, from.client.user, changes);
  const Json before = room.properties, shownBefore = room.shown;
  const auto undo = [&](std::string_view why) {
    room.properties = before;  // nobody has been told of the change yet
    Measure(room);
    Warn(from.peer, fmt::format("can't change the room: {}", why));
    refuse(Refusal::NotAllowed);  // without dropping the player, because an earlier master may have filled the room
  };
  Merge(room.properties, changes);
  Measure(room);
  // Joined has to contain all of them.
  if (PackedSize(room.properties) > maxPropertiesSize || room.properties.size() > maxListLength ||
      !LeavesSpace(room.properties))
    return undo("the room's properties grow too large");
  if (room.shownSize > room.MaxShownSize()) return undo("what the lobby shows of the room grows too large");
  // Whatever the others set is small, and must not depend on the rooms of the stranger who may have created this one.
  const bool ofMaster = !PropertiesOfMaster(changes).empty();
  const auto ofAddress = [&](const Room& other) { return room.address != 0 && other.address == room.address; };
  if (ofMaster && !IsSmall(room.size) && !LimitRooms(SIZE_MAX, maxPropertiesPerAddress, ofAddress))
    return undo("the rooms of one address grow too large");
  if (room.shown != shownBefore) room.announced = false;
  Send(from.peer, Answer{RoomRequest::SetProperties});
  SendToRoom(room, Pack(PropertiesChanged{changes}));
}

void RoomHall::On(const Sender& from, const SetPlayer& set) {
  if (set.nickname.size() > maxNameLength || !AreProperties(set.properties)) return;
  from.client.nickname = set.nickname;
  Merge(from.client.properties, set.properties);
  if (PackedSize(from.client.properties) > maxPlayerSize || MemorySize(from.client.properties) > maxPlayerMemory)
    return Expel(from.peer, "a player's properties grow too large");
  if (!from.client.room) return;
  Room& room = *from.client.room;
  Member& member = room.members.at(from.client.number);
  member.nickname = set.nickname;
  member.properties = from.client.properties;
  SendToRoom(room, Pack(PlayerChanged{member.number, member.nickname, set.properties}));
}

// --- Events, views and calls

// `player` is the recipient for To::Player, and `owner` the one for To::Owner.
void RoomHall::Deliver(const Room& room, int sender, To to, int player, int owner, std::string_view bytes) {
  int whom = player;
  switch (to) {
    case To::Others:
      return SendToRoom(room, bytes, sender);
    case To::All:
      return SendToRoom(room, bytes);
    case To::Master:
      whom = room.master;
      break;
    case To::Owner:
      whom = owner;
      break;
    case To::Player:
      break;
  }
  const auto found = room.members.find(whom);
  if (found != room.members.end() && found->second.peer) SendPacked(*found->second.peer, bytes, Delivery::Reliable);
}

void RoomHall::On(const Sender& from, RoomEvent event) {
  if (!from.client.room) return;
  // The player's number in the event is the recipient's when it arrives, and the sender's when it is passed on.
  const int whom = std::exchange(event.player, from.client.number);
  Deliver(*from.client.room, from.client.number, event.to, whom, 0, Pack(event));
}

bool RoomHall::Controls(const Room& room, int number, const RoomView& view) {
  return view.owner ? view.owner == number : room.master == number;
}

void RoomHall::On(const Sender& from, const MakeView& make) {
  if (!from.client.room) return;
  Room& room = *from.client.room;
  const RoomView& view = make.view;
  const int senderNumber = from.client.number;
  const bool inWorld = glm::all(glm::lessThan(glm::abs(view.position), engine::vec3(maxCoordinate)));
  const bool isRotation = std::abs(glm::length(view.rotation) - 1) < 0.01f;
  if (!inWorld || !isRotation) return Expel(from.peer, "a view is nowhere");
  const bool canBeListed = room.views.size() < maxListLength;  // in Joined
  if (!Controls(room, senderNumber, view) || view.id / viewNumbers != view.owner || view.id % viewNumbers <= 0 ||
      room.views.contains(view.id) || view.from.size() > maxNameLength || !canBeListed)
    return Warn(from.peer, fmt::format("may not make view {}", view.id));
  const auto owned = [&](const auto& entry) { return entry.second.owner == view.owner; };
  if (std::count_if(room.views.begin(), room.views.end(), owned) >= maxViews) {
    if (view.owner == 0) return Warn(from.peer, "can't add a view: earlier masters have made too many");
    return Expel(from.peer, "they make too many views");
  }
  room.views[view.id] = view;
  SendToRoom(room, Pack(make), senderNumber);
}

void RoomHall::On(const Sender& from, const RemoveView& remove) {
  if (!from.client.room) return;
  Room& room = *from.client.room;
  const auto found = room.views.find(remove.id);
  if (found == room.views.end() || !Controls(room, from.client.number, found->second)) return;
  room.views.erase(found);
  DropLeftovers(room);
  SendToRoom(room, Pack(remove), from.client.number);
}

// On their own views and on those of the room, players may call anybody. On another player's view, they may only call
// its owner.
void RoomHall::On(const Sender& from, Call call) {
  if (!from.client.room || call.function.size() > maxNameLength) return;
  const Room& room = *from.client.room;
  const auto found = room.views.find(call.view);
  if (found == room.views.end()) return;
  const RoomView& view = found->second;
  const int senderNumber = from.client.number, owner = view.owner ? view.owner : room.master;
  const bool toOwner = call.to == To::Owner || (call.to == To::Player && call.player == owner);
  if (view.owner && view.owner != senderNumber && !toOwner)
    return Warn(from.peer, fmt::format("may only call the owner on view {}", call.view));
  call.time = glm::clamp(call.time, now - maxTransitTime, now);
  const int whom = std::exchange(call.player, senderNumber);
  Deliver(room, senderNumber, call.to, whom, owner, Pack(call));
}

void RoomHall::On(const Sender& from, const Stream& stream) {
  if (!from.client.room) return;
  const Room& room = *from.client.room;
  const auto found = room.views.find(stream.view);
  if (found == room.views.end() || !Controls(room, from.client.number, found->second)) return;
  SendToRoom(room, Pack(stream), from.client.number, Delivery::Quick);
}

}  // namespace services::rooms
