#pragma once
#include <tsl/ordered_map.h>

#include <algorithm>

namespace engine {

// A map that is walked in the order in which its keys were added.
template <class K, class V>
using OrderedMap = tsl::ordered_map<K, V>;

// What any map holds under `key`, or none.
template <class Map, class K>
auto* Lookup(Map& map, const K& key) {
  auto found = map.find(key);
  if constexpr (requires { found.value(); })  // an ordered map lets its values be changed only through value()
    return found == map.end() ? nullptr : &found.value();
  else
    return found == map.end() ? nullptr : &found->second;
}

// The same, or `otherwise` for a key that the map does not have.
template <class Map, class K>
typename Map::mapped_type LookupOr(const Map& map, const K& key, typename Map::mapped_type otherwise) {
  const auto* found = Lookup(map, key);
  return found ? *found : std::move(otherwise);
}

// Whether any list holds the value.
template <class List, class T>
bool Contains(const List& list, const T& value) {
  return std::find(std::begin(list), std::end(list), value) != std::end(list);
}

}  // namespace engine
