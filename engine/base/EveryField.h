#pragma once
#include "engine/base/Members.h"

namespace engine {
namespace detail {

// Converts to any type. HasMembers() uses it to find out how many values a record can be initialised with.
struct Anything {
  template <class T>
  operator T() const;
};
template <class Record, size_t... i>
consteval bool HasMembers(std::index_sequence<i...>) {
  return requires { Record{((void)i, Anything())...}; };
}

}  // namespace detail

// Whether FIELDS lists all members of a record, except for `unlisted` of them. For a static_assert after the list.
template <class Record, size_t unlisted = 0>
consteval bool ListsEveryField() {
  constexpr size_t count = [] {
    size_t listed = unlisted;
    EachField([&](auto...) { ++listed; }, static_cast<Record*>(nullptr));
    return listed;
  }();
  return detail::HasMembers<Record>(std::make_index_sequence<count>()) &&
         !detail::HasMembers<Record>(std::make_index_sequence<count + 1>());
}

}  // namespace engine
