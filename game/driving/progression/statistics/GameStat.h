#pragma once
#include <deque>
#include <typeindex>

#include "game/Game.h"

namespace StandardModules::QvStats {

// One thing that happened in the game, worth a row of its own. Each kind is a plain record that extends this one; its
// fields are the columns of its table. A field that gets another name loses what players have stored:
//
//   struct RaceStat : GameStat { int place = 0; float seconds = 0; };
//   FIELDS_OF(RaceStat, GameStat, place, seconds)
struct GameStat {
  int64_t Timestamp = 0;        // UTC ticks; 0 until it is recorded
  bool HideFromGraphs = false;  // stored, but no part of the history in memory
};
FIELDS(GameStat, Timestamp, HideFromGraphs)

// The history of one kind, oldest first. It may be long: listeners get a reference and read what they show.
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
  std::deque<T> records;  // grows without moving what is in it
  size_t Count() const override { return records.size(); }
  const GameStat& operator[](size_t index) const override { return records[index]; }
};

template <class T>
const std::deque<T>& StatList::Of() const {
  return dynamic_cast<const StatListOf<T>&>(*this).records;
}

}  // namespace StandardModules::QvStats
