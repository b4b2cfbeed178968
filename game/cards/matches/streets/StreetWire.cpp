#include "game/cards/matches/streets/StreetWire.h"

#include "engine/base/Crypto.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "services/rooms/RoomClient.h"

namespace {

constexpr size_t saltBytes = 16;
constexpr size_t maxEarlyCards = 8;   // that arrived before their seal
constexpr double resendInterval = 1;  // seconds
constexpr double maxOffline = 15;     // seconds without a connection; a bad connection needs some of them to recover
// Seconds per street while the other player is online: far more than a street takes in MatchScreen.h.
constexpr double maxSilence = 45;

struct SealMessage {
  int street = -1;
  std::string seal;
};
FIELDS(SealMessage, street, seal)

struct CardMessage {
  int street = -1, card = -1;
  std::string salt;
};
FIELDS(CardMessage, street, card, salt)

rooms::RoomClient* Client() { return QvPhotonManager::Instance ? &QvPhotonManager::Instance->Rooms() : nullptr; }

}  // namespace

std::string StreetWire::SealOf(const Message& message) {
  return ToHex(Sha256(fmt::format("{}|{}|{}", message.street, message.card, message.salt)));
}

void StreetWire::Send(const StreetMatch& match, int truck) {
  const int street = match.StreetIndex();
  const PlayerInfoStatic* card = match.Trucks(side)[truck].card;
  Message& mine = turns[street].mine;
  if (mine.card >= 0 || !card) return;
  mine = {.street = street, .card = card->id, .salt = ToHex(RandomBytes(saltBytes))};
  mine.seal = SealOf(mine);
  if (sealed) transmit(sealCode, ToJson(SealMessage{street, mine.seal}));
  Reveal(street);
}

// Reveals the player's card as soon as the other player can no longer change theirs.
void StreetWire::Reveal(int street) {
  Turn& turn = turns[street];
  if (turn.revealed || turn.mine.card < 0 || (sealed && turn.theirs.seal.empty())) return;
  turn.revealed = true;
  transmit(cardCode, ToJson(CardMessage{street, turn.mine.card, turn.mine.salt}));
}

// Accepts the other player's card, but only once, and only if it is the one that was sealed.
void StreetWire::AcceptCard(Turn& turn, const Message& card) const {
  if (turn.theirs.card >= 0 || (sealed && SealOf(card) != turn.theirs.seal)) return;
  turn.theirs.card = card.card;
  turn.theirs.salt = card.salt;
}

void StreetWire::Receive(const StreetMatch& match, int code, const Json& content) {
  if (code == leaveCode) left = true;
  // Accepts messages for this street and the next one: the other device may already have finished this one.
  const auto isExpected = [&](int street) {
    return street >= match.StreetIndex() && street <= match.StreetIndex() + 1;
  };
  if (code == sealCode && sealed) {
    SealMessage received;
    if (!FromJson(content, received).empty() || !isExpected(received.street) || received.seal.empty()) return;
    Message& theirs = turns[received.street].theirs;
    if (theirs.seal.empty()) theirs.seal = received.seal;
    for (const Message& card : turns[received.street].early) AcceptCard(turns[received.street], card);
    Reveal(received.street);
  }
  if (code == cardCode) {
    CardMessage received;
    if (!FromJson(content, received).empty() || !isExpected(received.street)) return;
    Turn& turn = turns[received.street];
    Message& theirs = turn.theirs;
    const Message revealed{.street = received.street, .card = received.card, .salt = received.salt};
    if (sealed && theirs.seal.empty() && turn.early.size() < maxEarlyCards) turn.early.push_back(revealed);
    AcceptCard(turn, revealed);  // refuses it if its seal has yet to arrive
  }
}

void StreetWire::Resend() const {
  for (const auto& [street, turn] : turns) {
    if (sealed && turn.mine.card >= 0) transmit(sealCode, ToJson(SealMessage{street, turn.mine.seal}));
    if (turn.revealed) transmit(cardCode, ToJson(CardMessage{street, turn.mine.card, turn.mine.salt}));
  }
}

bool StreetWire::Chosen(int street) const {
  const Turn* turn = Lookup(turns, street);
  return turn && (turn->theirs.card >= 0 || !turn->theirs.seal.empty());
}

// If the other player names a card that they don't have or have already sent, their weakest remaining card counts.
std::optional<int> StreetWire::Pick(const StreetMatch& match) const {
  const Turn* turn = Lookup(turns, match.StreetIndex());
  if (!turn || turn->theirs.card < 0) return {};
  const int other = 1 - side;
  for (int truck : match.UnsentTrucks(other))
    if (match.Trucks(other)[truck].card->id == turn->theirs.card) return truck;
  return match.Weakest(other);
}

std::optional<uint64_t> StreetWire::Luck(int street) const {
  const Turn* turn = Lookup(turns, street);
  if (!turn || turn->mine.card < 0 || turn->theirs.card < 0) return {};
  const std::string salts = side == 0 ? turn->mine.salt + turn->theirs.salt : turn->theirs.salt + turn->mine.salt;
  const std::string hash = Sha256(salts);
  uint64_t seed = 0;
  for (size_t i = 0; i < sizeof seed; ++i) seed = seed << 8 | uint8_t(hash[i]);
  return seed;
}

RemoteOpponent::RemoteOpponent(int side, const StreetMatch& match)
    : match(match),
      wire(side, match.GetKind() != StreetMatch::Kind::Together,
           [](int code, const Json& content) {
             if (rooms::RoomClient* client = Client()) client->SendEvent({.code = code, .content = content});
           }),
      began(Time::RealNow()) {
  otherLastSeen = lastOnline = opened = lastChecked = began;
  if (rooms::RoomClient* client = Client()) {
    client->eventReceived.Add(this, &RemoteOpponent::OnRoomEvent);
    client->joined.Add(this, [this] { wire.Resend(); });
    client->playerJoined.Add(this, [this] { resendDue = true; });
    client->playerChanged.Add(this, [this] { resendDue = true; });
    client->stepped.Add(this, &RemoteOpponent::ResendIfDue);
  }
}

void RemoteOpponent::OnRoomEvent(const rooms::RoomEvent& event) {
  if (event.code == StreetWire::hereCode)
    resendDue = true;
  else
    wire.Receive(match, event.code, event.content);
}

// Called in each frame, even after the last street, because the other player may have missed its card. Answers several
// requests at once, otherwise the other player could make this device send as much as they like.
void RemoteOpponent::ResendIfDue() {
  const double now = Time::RealNow();
  if (!resendDue || now - lastResent < resendInterval) return;
  resendDue = false;
  lastResent = now;
  wire.Resend();
}

void RemoteOpponent::OnStreetOpened(const StreetMatch&) {
  opened = Time::RealNow();
  wasAway = false;
}

Random::Sequence& RemoteOpponent::Luck() {
  luck = Random::Sequence(wire.Luck(match.StreetIndex()).value_or(0));
  return luck;
}

// A player who is offline for too long loses; for the other player the match ends without a winner. Must be called in
// every frame while a street is open: a gap of more than `maxOffline` between two calls counts as this player's own
// absence. Otherwise they could minimise the game until the other player gives up.
StreetOpponent::End RemoteOpponent::Ended() {
  const double now = Time::RealNow();
  if (now - lastChecked > maxOffline) wasAway = true;
  lastChecked = now;
  const rooms::RoomClient* client = Client();
  // If the server has been running for less time than the match, it has restarted and forgotten the room, so nobody
  // wins. A missing room alone proves nothing: a player who is about to lose could simply disconnect.
  if (client && client->Time() < now - began) return End::ServiceLost;
  const bool connected = client && client->Room();
  if (connected) lastOnline = now;
  if (QvPhotonManager::OtherPlayer() || !connected) otherLastSeen = now;  // while this device is offline, it can't tell
  if (wire.Left()) return End::OtherLeft;
  if (now - otherLastSeen > maxOffline || now - opened > maxSilence)
    return wasAway ? End::ConnectionLost : End::OtherLeft;
  return now - lastOnline > maxOffline ? End::ConnectionLost : End::None;
}
