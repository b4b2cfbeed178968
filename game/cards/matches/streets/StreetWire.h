#pragma once
#include "game/cards/matches/streets/StreetRival.h"

namespace services::rooms {
struct Tell;
}

// What two programs tell each other during a match, so that both see the same and no player sees the other's pick
// before his own is fixed: first a seal, which proves the pick without showing it, then the card itself. The applause
// comes from both sides' salt. A message that comes twice, too late or with wrong content changes nothing.
// Whoever changes the messages raises `rooms.version`, as for the rules in StreetMatch.h.
class StreetWire {
 public:
  // In the same room 100 is an emote (EmoteEventManager), and 104 tells who is ready (RoomSyncListener).
  static constexpr int sealCode = 101, cardCode = 102, leaveCode = 103;
  using Say = std::function<void(int code, const Json& content)>;

  // `side` is the player's. Together the picks are open, and there are no seals.
  StreetWire(int side, bool sealed, Say say) : side(side), sealed(sealed), say(std::move(say)) {}

  void Send(const StreetMatch& match, int truck);  // to the present street
  void Hear(const StreetMatch& match, int code, const Json& content);
  void SayAgain() const;  // everything, for a player who was offline
  void SayLeaving() const { say(leaveCode, Json::object()); }

  bool Chosen(int street) const;                            // the other player has
  std::optional<int> Pick(const StreetMatch& match) const;  // of the other player, for the present street
  std::optional<uint64_t> Luck(int street) const;           // once both cards are open
  bool Left() const { return left; }

 private:
  struct Message {
    int street = -1, card = -1;
    std::string seal, salt;
  };
  struct Turn {
    Message mine, theirs;
    std::vector<Message> early;  // cards that came before their seal
    bool opened = false;         // the player's card was shown to the other
  };
  static std::string SealOf(const Message& message);
  void Open(int street);
  void Take(Turn& turn, const Message& card) const;

  int side;
  bool sealed, left = false;
  Say say;
  std::map<int, Turn> turns;
};

// A real player, on the other end of the line.
class RemoteRival : public Object, public StreetRival {
 public:
  RemoteRival(int side, const StreetMatch& match);  // `side` is the player's

  void Opened(const StreetMatch& match) override;
  void Saw(const StreetMatch& match, int playersPick, bool) override { wire.Send(match, playersPick); }
  std::optional<int> Pick() override { return wire.Pick(match); }
  bool Chosen() override { return wire.Chosen(match.Now()); }
  bool Ready() const override { return wire.Luck(match.Now()).has_value(); }
  Random::Sequence& Luck() override;
  End Ended() override;
  void Leave() override { wire.SayLeaving(); }

 private:
  void Told(const services::rooms::Tell& event);

  const StreetMatch& match;
  StreetWire wire;
  Random::Sequence luck{0};
  const double began;  // real time, as all of these
  double otherSeen = 0, lineSeen = 0;
  double opened = 0, lookedLast = 0;
  bool wasAway = false;  // the player himself, since the street opened
};
