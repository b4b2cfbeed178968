#pragma once
#include "game/cards/matches/streets/StreetMind.h"

// The other side of a match, which sends its trucks: the computer, a recording or a real player.
class StreetRival {
 public:
  virtual ~StreetRival() = default;
  virtual void Opened(const StreetMatch& match) = 0;  // the present street waits for trucks
  // The player has sent a truck, or it drove off by itself when the time was over; in a duel the computer ignores
  // which.
  virtual void Saw(const StreetMatch& match, int playersPick, bool byItself) = 0;
  virtual std::optional<int> Pick() = 0;                      // none while he thinks; asked in each frame
  virtual bool Chosen() { return Pick().has_value(); }        // even if the pick is still hidden
  virtual Random::Sequence& Luck() = 0;                       // of the present street, once both have sent
  virtual bool Ready() const { return true; }                 // whether luck is known
  enum class End { None, OtherLeft, LineLost, ServiceLost };  // ServiceLost: nobody is to blame
  virtual End Ended() { return End::None; }                   // before the last street was played
  virtual void Leave() {}                                     // the player leaves
};

// A computer opponent or partner. It takes a while to choose, but answers soon once the player has sent his truck.
// Together it goes first in about half of the streets, and home when the player leaves all the work to it.
class ComputerRival : public StreetRival {
 public:
  // `side` is the one that the computer plays.
  ComputerRival(int side, StreetComputer::Manner manner, uint64_t seed);

  void Opened(const StreetMatch& match) override;
  void Saw(const StreetMatch& match, int playersPick, bool byItself) override;
  std::optional<int> Pick() override;
  Random::Sequence& Luck() override { return luck; }
  End Ended() override;

 protected:
  virtual int Choose(const StreetMatch& match) { return computer.Choose(match, side, missed > 0); }
  int side;
  float due = 0;  // game time at which it sends

 private:
  StreetComputer computer;
  Random::Sequence luck, patience;
  std::optional<int> pick;
  bool together = false;
  int missed = 0;  // streets in a row for which the player has not chosen
};

// The trucks that a real player sent in an earlier match.
class RecordedRival : public ComputerRival {
 public:
  using ComputerRival::ComputerRival;

 protected:
  int Choose(const StreetMatch& match) override;
};
