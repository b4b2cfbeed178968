#pragma once
#include <deque>
#include <typeindex>

#include "game/Game.h"

namespace StandardModules::QvStats {

// An entry in the player's statistics. Each kind is a struct that derives from this one, and has a database table with
// a column for each field. Renaming a field loses what players have stored in it.
//
//   struct RaceStat : GameStat { int place = 0; float seconds = 0; };
//   FIELDS_OF(RaceStat, GameStat, place, seconds)
struct GameStat {
  int64_t Timestamp = 0;        // UTC, in ticks of 100 ns; 0 until it is recorded
  bool HideFromGraphs = false;  // stored in the database, but left out of the history that charts use
};
FIELDS(GameStat, Timestamp, HideFromGraphs)

// The history of one kind, oldest first. It may be long, so listeners get a reference instead of a copy.
class StatList {
 public:
  virtual ~StatList() = default;
  virtual size_t Count() const = 0;
  virtual const GameStat& operator[](size_t index) const = 0;

  template <class T>
  const std::deque<T>& Of() const;
};

template <class T>
struct StatListOf : StatList {
  std::deque<T> records;  // a deque, so that records don't move when it grows
  size_t Count() const override { return records.size(); }
  const GameStat& operator[](size_t index) const override { return records[index]; }
};

template <class T>
const std::deque<T>& StatList::Of() const {
  return dynamic_cast<const StatListOf<T>&>(*this).records;
}

}  // namespace StandardModules::QvStats
