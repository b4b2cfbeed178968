#pragma once
#include <tsl/ordered_map.h>

#include <algorithm>

namespace engine {

// A map that keeps its keys in the order in which they were added.
template <class K, class V>
using OrderedMap = tsl::ordered_map<K, V>;

// A pointer to the value for `key` in any map, or null if there is none.
template <class Map, class K>
auto* Lookup(Map& map, const K& key) {
  auto found = map.find(key);
  if constexpr (requires { found.value(); })  // the values of an ordered map can only be changed through value()
    return found == map.end() ? nullptr : &found.value();
  else
    return found == map.end() ? nullptr : &found->second;
}

// A copy of the value for `key`, or `otherwise` if there is none.
template <class Map, class K>
typename Map::mapped_type LookupOr(const Map& map, const K& key, typename Map::mapped_type otherwise) {
  const auto* found = Lookup(map, key);
  return found ? *found : std::move(otherwise);
}

template <class List, class T>
bool Contains(const List& list, const T& value) {
  return std::find(std::begin(list), std::end(list), value) != std::end(list);
}

}  // namespace engine
