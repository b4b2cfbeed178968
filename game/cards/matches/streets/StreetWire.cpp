#include "game/cards/matches/streets/StreetWire.h"

#include "engine/base/Crypto.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "services/rooms/RoomClient.h"

namespace {

constexpr size_t saltBytes = 16;
constexpr size_t mostEarly = 8;     // cards that have come before their seal
constexpr double awayAllowed = 15;  // seconds without a connection; a bad line needs some of them to come back
// Seconds for one street, while the other player is online: far more than a street lasts in MatchScreen.h.
constexpr double silenceAllowed = 45;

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

rooms::RoomClient* Line() { return QvPhotonManager::Instance ? &QvPhotonManager::Instance->Rooms() : nullptr; }

}  // namespace

std::string StreetWire::SealOf(const Message& message) {
  return ToHex(Sha256(fmt::format("{}|{}|{}", message.street, message.card, message.salt)));
}

void StreetWire::Send(const StreetMatch& match, int truck) {
  const int street = match.Now();
  const PlayerInfoStatic* card = match.Trucks(side)[size_t(truck)].card;
  Message& mine = turns[street].mine;
  if (mine.card >= 0 || !card) return;
  mine = {.street = street, .card = card->id, .salt = ToHex(RandomBytes(saltBytes))};
  mine.seal = SealOf(mine);
  if (sealed) say(sealCode, ToJson(SealMessage{street, mine.seal}));
  Open(street);
}

// Shows the player's card as soon as the other can no longer change his own.
void StreetWire::Open(int street) {
  Turn& turn = turns[street];
  if (turn.opened || turn.mine.card < 0 || (sealed && turn.theirs.seal.empty())) return;
  turn.opened = true;
  say(cardCode, ToJson(CardMessage{street, turn.mine.card, turn.mine.salt}));
}

// Counts once, and only if it is the card that was sealed.
void StreetWire::Take(Turn& turn, const Message& card) const {
  if (turn.theirs.card >= 0 || (sealed && SealOf(card) != turn.theirs.seal)) return;
  turn.theirs.card = card.card;
  turn.theirs.salt = card.salt;
}

void StreetWire::Hear(const StreetMatch& match, int code, const Json& content) {
  if (code == leaveCode) left = true;
  // Also one street ahead: the other program may have finished the last street sooner.
  const auto comes = [&](int street) { return street >= match.Now() && street <= match.Now() + 1; };
  if (code == sealCode && sealed) {
    SealMessage heard;
    if (!FromJson(content, heard).empty() || !comes(heard.street) || heard.seal.empty()) return;
    Message& theirs = turns[heard.street].theirs;
    if (theirs.seal.empty()) theirs.seal = heard.seal;
    for (const Message& card : turns[heard.street].early) Take(turns[heard.street], card);
    Open(heard.street);
  }
  if (code == cardCode) {
    CardMessage heard;
    if (!FromJson(content, heard).empty() || !comes(heard.street)) return;
    Turn& turn = turns[heard.street];
    Message& theirs = turn.theirs;
    const Message said{.street = heard.street, .card = heard.card, .salt = heard.salt};
    if (sealed && theirs.seal.empty() && turn.early.size() < mostEarly) turn.early.push_back(said);
    Take(turn, said);
  }
}

void StreetWire::SayAgain() const {
  for (const auto& [street, turn] : turns) {
    if (sealed && turn.mine.card >= 0) say(sealCode, ToJson(SealMessage{street, turn.mine.seal}));
    if (turn.opened) say(cardCode, ToJson(CardMessage{street, turn.mine.card, turn.mine.salt}));
  }
}

bool StreetWire::Chosen(int street) const {
  const Turn* turn = Lookup(turns, street);
  return turn && (turn->theirs.card >= 0 || !turn->theirs.seal.empty());
}

// If the other player names a card that he does not have or has sent already, his weakest one that is left counts.
std::optional<int> StreetWire::Pick(const StreetMatch& match) const {
  const Turn* turn = Lookup(turns, match.Now());
  if (!turn || turn->theirs.card < 0) return {};
  const int other = 1 - side;
  for (int truck : match.Waiting(other))
    if (match.Trucks(other)[size_t(truck)].card->id == turn->theirs.card) return truck;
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

RemoteRival::RemoteRival(int side, const StreetMatch& match)
    : match(match),
      wire(side, match.GetKind() != StreetMatch::Kind::Together,
           [](int code, const Json& content) {
             if (rooms::RoomClient* line = Line()) line->Say({.code = code, .content = content});
           }),
      began(Time::RealNow()) {
  otherSeen = lineSeen = opened = lookedLast = began;
  if (rooms::RoomClient* line = Line()) {
    line->told.Add(this, &RemoteRival::Told);
    line->joined.Add(this, [this] { wire.SayAgain(); });
    line->playerCame.Add(this, [this] { wire.SayAgain(); });
    line->playerChanged.Add(this, [this] { wire.SayAgain(); });
  }
}

void RemoteRival::Told(const rooms::Tell& event) { wire.Hear(match, event.code, event.content); }

void RemoteRival::Opened(const StreetMatch&) {
  opened = Time::RealNow();
  wasAway = false;
}

Random::Sequence& RemoteRival::Luck() {
  luck = Random::Sequence(wire.Luck(match.Now()).value_or(0));
  return luck;
}

// A player who is offline for too long has lost; for the other one the match is over without a winner. To be asked
// every frame: a longer pause counts as the player's own absence, or he could minimise his window until the other one
// gives up.
StreetRival::End RemoteRival::Ended() {
  const double now = Time::RealNow();
  if (now - std::exchange(lookedLast, now) > awayAllowed) wasAway = true;
  const rooms::RoomClient* line = Line();
  // A service that runs for less time than the match has restarted and forgotten the room: nobody wins. A missing room
  // alone proves nothing, or a player who is about to lose could cut his line.
  if (line && line->Time() < now - began) return End::ServiceLost;
  if (line && line->Room()) lineSeen = now;
  const bool connected = lineSeen == now;
  if (QvPhotonManager::OtherPlayer() || !connected) otherSeen = now;  // without a line nobody can tell
  if (wire.Left()) return End::OtherLeft;
  if (now - otherSeen > awayAllowed || now - opened > silenceAllowed) return wasAway ? End::LineLost : End::OtherLeft;
  return now - lineSeen > awayAllowed ? End::LineLost : End::None;
}
