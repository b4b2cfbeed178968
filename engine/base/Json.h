#pragma once
#include <nlohmann/json.hpp>

namespace engine {

// The members of a JSON object, in the order in which they were written. The library's own type copies them all, with
// everything in them, whenever one more needs room; this one moves them.
template <class Key, class Value, class Less = std::less<Key>,
          class Allocator = std::allocator<std::pair<const Key, Value>>>
class JsonMembers : public nlohmann::ordered_map<Key, Value, Less, Allocator> {
  using Base = nlohmann::ordered_map<Key, Value, Less, Allocator>;

 public:
  using Base::Base;

  template <class Name>
  Value& operator[](Name&& name) {
    return emplace(std::forward<Name>(name), Value()).first->second;
  }
  template <class Name>
  std::pair<typename Base::iterator, bool> emplace(Name&& name, Value&& value) {
    if (const auto found = this->find(name); found != this->end()) return {found, false};
    if (this->size() == this->capacity()) Widen();
    this->emplace_back(std::forward<Name>(name), std::move(value));
    return {std::prev(this->end()), true};
  }

 private:
  void Widen() {
    JsonMembers wider;
    wider.reserve(std::max<size_t>(this->size() * 2, 2));
    for (auto& [name, value] : *this) wider.emplace_back(name, std::move(value));
    this->swap(wider);
  }
};

using Json = nlohmann::basic_json<JsonMembers>;

// Reads a JSON text; comments are allowed. Throws std::runtime_error with `name` and the place of the fault.
Json ParseJson(std::string_view text, std::string_view name = "JSON");

std::string JsonText(const Json& json);  // in one line; bytes that are no UTF-8 are replaced

}  // namespace engine

extern template class nlohmann::basic_json<engine::JsonMembers>;  // compiled once, in Json.cpp
