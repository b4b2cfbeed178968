#pragma once
#include <list>

#include "game/Game.h"

namespace standardmodules::Utils {

template <class K, class V>
struct LruCacheItem {
  K Key;
  V Value;
};

// Keeps up to `capacity` values. Once it is full, a new value replaces the least recently used one. Not used so far.
template <class K, class V>
class LRUCache {
 public:
  explicit LRUCache(int capacity) : _capacity(size_t(std::max(capacity, 1))) {}

  bool TryGet(const K& key, V& value) {
    const auto found = _cacheMap.find(key);
    value = V();
    if (found == _cacheMap.end()) return false;
    value = found->second->Value;
    _lruList.splice(_lruList.end(), _lruList, found->second);
    return true;
  }

  // Ignores null pointers, empty functions and empty optionals.
  void Set(const K& key, V value) {
    if constexpr (requires { value == nullptr; })
      if (value == nullptr) return;
    if constexpr (requires { value.has_value(); })
      if (!value.has_value()) return;
    const bool isNew = !Remove(key);
    if (isNew && _cacheMap.size() >= _capacity) Remove(K(_lruList.front().Key));
    _lruList.push_back({key, std::move(value)});
    _cacheMap[key] = std::prev(_lruList.end());
  }

  bool Remove(const K& key) {
    const auto found = _cacheMap.find(key);
    if (found == _cacheMap.end()) return false;
    _lruList.erase(found->second);
    _cacheMap.erase(found);
    return true;
  }

 private:
  using Items = std::list<LruCacheItem<K, V>>;
  size_t _capacity;
  std::unordered_map<K, typename Items::iterator> _cacheMap;
  Items _lruList;  // least recently used first
};

}  // namespace standardmodules::Utils
