#pragma once
#include "game/cards/matches/streets/StreetMind.h"

// The other side in a match: the computer, a recording or a real player.
class StreetOpponent {
 public:
  virtual ~StreetOpponent() = default;
  virtual void OnStreetOpened(const StreetMatch& match) = 0;  // the current street now accepts trucks
  // The player has sent a truck. `byItself`: the time ran out, and it left without being chosen. Which truck it is only
  // matters to the computer in co-op and in the first match.
  virtual void OnPlayerSent(const StreetMatch& match, int playersPick, bool byItself) = 0;
  virtual std::optional<int> Pick() = 0;                // empty until the truck is sent; may be called in every frame
  virtual bool Chosen() { return Pick().has_value(); }  // true even while the pick is still hidden
  virtual Random::Sequence& Luck() = 0;                 // for the current street, once both sides have sent a truck
  virtual bool Ready() const { return true; }           // whether Luck() can be used
  // ServiceLost: the server has failed, so nobody loses.
  enum class End { None, OtherLeft, ConnectionLost, ServiceLost };
  virtual End Ended() { return End::None; }  // why the match has ended before its last street
  virtual void Leave() {}                    // call when the player leaves
};

// A computer opponent or partner. It takes a while to choose, but responds quickly once the player has sent a truck. In
// co-op it gives the player time to go first in about half of the streets, and leaves if they keep letting the time run
// out.
class ComputerOpponent : public StreetOpponent {
 public:
  // `side` is the computer's own.
  ComputerOpponent(int side, StreetComputer::Manner manner, uint64_t seed);

  void OnStreetOpened(const StreetMatch& match) override;
  void OnPlayerSent(const StreetMatch& match, int playersPick, bool byItself) override;
  std::optional<int> Pick() override;
  Random::Sequence& Luck() override { return luck; }
  End Ended() override;

 protected:
  virtual int Choose(const StreetMatch& match) { return computer.Choose(match, side, missed > 0); }
  int side;
  float due = 0;  // game time at which it sends its truck

 private:
  StreetComputer computer;
  Random::Sequence luck, timing;
  std::optional<int> pick;
  bool coop = false;
  int missed = 0;  // streets in a row in which the player's time ran out; the last truck of a round sets it back to 0
};

// Sends the trucks that a real player sent in an earlier match.
class RecordedOpponent : public ComputerOpponent {
 public:
  using ComputerOpponent::ComputerOpponent;

 protected:
  int Choose(const StreetMatch& match) override;
};
