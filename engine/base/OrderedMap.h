#pragma once
#include <tsl/ordered_map.h>

namespace engine {

// A map that is walked in the order in which its keys were added.
template <class K, class V>
using OrderedMap = tsl::ordered_map<K, V>;

}  // namespace engine
