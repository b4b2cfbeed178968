#pragma once
#include "game/cards/matches/streets/StreetOpponent.h"

namespace services::rooms {
struct RoomEvent;
}

// The messages between two devices during a match. They keep both in sync, and no player can see the other's pick
// before their own is fixed: each device first sends a seal, which is a hash of the card and a random salt, and later
// the card and the salt themselves. The salts of both sides together seed the random applause. Repeated, late and
// invalid messages are ignored. If you change the messages, raise `rooms.version`, as for the rules in StreetMatch.h.
class StreetWire {
 public:
  // Other codes in the same room: 100 is an emote (EmoteEventManager), and 104 tells who is ready (RoomSyncListener).
  static constexpr int sealCode = 101;   // the hash of a card and its salt
  static constexpr int cardCode = 102;   // the card and the salt
  static constexpr int leaveCode = 103;  // the player leaves the match
  static constexpr int hereCode = 105;   // asks for what was sent while this device was still loading the match
  using Transmit = std::function<void(int code, const Json& content)>;

  // `side` is the player's. In co-op the picks are open, so there are no seals.
  StreetWire(int side, bool sealed, Transmit transmit) : side(side), sealed(sealed), transmit(std::move(transmit)) {
    this->transmit(hereCode, Json::object());
  }

  void Send(const StreetMatch& match, int truck);  // to the current street
  void Receive(const StreetMatch& match, int code, const Json& content);
  void Resend() const;  // repeats everything, for a player who has missed some of it
  void SendLeave() const { transmit(leaveCode, Json::object()); }

  bool Chosen(int street) const;                            // whether the other player has chosen a card
  std::optional<int> Pick(const StreetMatch& match) const;  // the other player's, for the current street
  std::optional<uint64_t> Luck(int street) const;           // random seed, once both cards are revealed
  bool Left() const { return left; }

 private:
  struct Message {
    int street = -1, card = -1;
    std::string seal, salt;
  };
  struct Turn {
    Message mine, theirs;
    std::vector<Message> early;  // cards that arrived before their seal
    bool revealed = false;       // whether the player's card has been sent
  };
  static std::string SealOf(const Message& message);
  void Reveal(int street);
  void AcceptCard(Turn& turn, const Message& card) const;

  int side;
  bool sealed, left = false;
  Transmit transmit;
  std::map<int, Turn> turns;
};

// A real player on another device.
class RemoteOpponent : public Object, public StreetOpponent {
 public:
  RemoteOpponent(int side, const StreetMatch& match);  // `side` is the player's

  void OnStreetOpened(const StreetMatch& match) override;
  void OnPlayerSent(const StreetMatch& match, int playersPick, bool) override { wire.Send(match, playersPick); }
  std::optional<int> Pick() override { return wire.Pick(match); }
  bool Chosen() override { return wire.Chosen(match.StreetIndex()); }
  bool Ready() const override { return wire.Luck(match.StreetIndex()).has_value(); }
  Random::Sequence& Luck() override;
  End Ended() override;
  void Leave() override { wire.SendLeave(); }

 private:
  void OnRoomEvent(const services::rooms::RoomEvent& event);
  void ResendIfDue();

  const StreetMatch& match;
  StreetWire wire;
  Random::Sequence luck{0};
  const double began;        // all times are real time, in seconds
  double otherLastSeen = 0;  // when the other player was last connected
  double lastOnline = 0;     // when this device was
  double opened = 0;         // when the current street opened
  double lastChecked = 0;    // when Ended() was last called
  bool resendDue = false;    // the other player may have missed something
  double lastResent = -INFINITY;
  bool wasAway = false;  // whether this device was suspended for too long since the street opened
};
