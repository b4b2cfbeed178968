#pragma once
#include "game/cardgame/matches/streets/StreetMind.h"

// Whoever sends the trucks of the other side.
class StreetRival {
 public:
  virtual ~StreetRival() = default;
  virtual void Opened(const StreetMatch& match) = 0;  // the present street waits for trucks
  virtual void Saw(const StreetMatch& match,
                   int theirPick) = 0;                  // the player has sent one; who may not know it forgets
  virtual std::optional<int> Pick() = 0;                // none while he thinks; asked in each frame
  virtual bool Chosen() { return Pick().has_value(); }  // though nobody may see what
  virtual Random::Sequence& Luck() = 0;                 // of the present street, once both have sent
  virtual bool Ready() const { return true; }           // whether luck is known
  enum class End { None, OtherLeft, LineLost };
  virtual End Ended() { return End::None; }  // before the last street was played
  virtual void Leave() {}                    // the player does
};

// A computer opponent or partner. He takes his time, but nobody waits for him.
class ComputerRival : public StreetRival {
 public:
  // `side` is the one that he plays.
  ComputerRival(int side, StreetComputer::Manner manner, uint64_t seed);

  void Opened(const StreetMatch& match) override;
  void Saw(const StreetMatch& match, int theirPick) override;
  std::optional<int> Pick() override;
  Random::Sequence& Luck() override { return luck; }

 protected:
  virtual int Choose(const StreetMatch& match) { return computer.Choose(match, side); }
  int side;
  float due = 0;  // game time at which he sends

 private:
  StreetComputer computer;
  Random::Sequence luck, patience;
  std::optional<int> pick;
};

// The trucks that a real player sent in an earlier match.
class RecordedRival : public ComputerRival {
 public:
  using ComputerRival::ComputerRival;

 protected:
  int Choose(const StreetMatch& match) override;
};
