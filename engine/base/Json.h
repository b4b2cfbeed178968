#pragma once
#include <nlohmann/json.hpp>

namespace engine {

// The members of a JSON object, in the order in which they were written. Unlike the library's own type, it moves its
// values when it grows, instead of copying them.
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
    if (this->size() == this->capacity()) Grow();
    this->emplace_back(std::forward<Name>(name), std::move(value));
    return {std::prev(this->end()), true};
  }

 private:
  void Grow() {
    JsonMembers grown;
    grown.reserve(std::max<size_t>(this->size() * 2, 2));
    for (auto& [name, value] : *this) grown.emplace_back(name, std::move(value));
    this->swap(grown);
  }
};

using Json = nlohmann::basic_json<JsonMembers>;

// Parses JSON, which may contain comments. Throws std::runtime_error with `name` and the line of the error.
Json ParseJson(std::string_view text, std::string_view name = "JSON");

std::string JsonText(const Json& json);  // on one line; invalid UTF-8 is replaced

}  // namespace engine

extern template class nlohmann::basic_json<engine::JsonMembers>;  // compiled once, in Json.cpp
