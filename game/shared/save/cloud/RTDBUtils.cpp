#include "game/shared/save/cloud/RTDBUtils.h"

#include <charconv>

namespace StandardModules::SaveSystem::Backends {
namespace {

constexpr std::string_view emptyObject = "_{}_", emptyList = "_[]_";
constexpr std::string_view literalMark = "%(95)%";  // in front of a player's own text that looks like a marker
constexpr size_t exactDigits = 16;  // longer whole numbers are stored as text, because a double may round them

bool IsNumber(std::string_view text) {
  return !text.empty() && text.find_first_not_of("0123456789.") == std::string_view::npos;
}

// Whether Unmark() could mistake a player's own text for a marker. All markers begin like this.
bool LooksMarked(std::string_view text) {
  if (text.starts_with(literalMark)) return true;
  return text.size() > 1 && text[0] == '_' && std::string_view("0123456789.[{").find(text[1]) != std::string_view::npos;
}

// "5" becomes "_5". Illegal characters, and a first "_" that would look like a marker, become "%(CODE)%".
std::string MarkKey(const std::string& key) {
  if (key.find_first_not_of("0123456789") == std::string::npos) return "_" + key;
  std::string marked;
  for (const char c : key)
    if (RTDBUtils::IllegalChar(c) || (c == '_' && marked.empty() && LooksMarked(key)))
      marked += fmt::format("%({})%", int(c));
    else
      marked += c;
  return marked;
}

// Reverses MarkKey().
std::string UnpatchKey(std::string_view key) {
  std::string plain;
  std::string_view rest = key;
  while (!rest.empty()) {
    char next = rest.front();
    size_t length = 1;  // how much of `rest` it takes up
    if (rest.starts_with("%(")) {
      int code = 0;
      const char* end = rest.data() + rest.size();
      const auto [after, error] = std::from_chars(rest.data() + 2, end, code);
      if (error == std::errc() && code >= 0 && code < 128 && std::string_view(after, end).starts_with(")%")) {
        next = char(code);
        length = size_t(after - rest.data()) + 2;
      }
    }
    plain += next;
    rest.remove_prefix(length);
  }
  return key.starts_with('_') && IsNumber(std::string_view(plain).substr(1)) ? plain.substr(1) : plain;
}

// Adds the keys that it marks to `keys`. Of the numbers in lists with several items (`amongOthers`), only integers are
// marked. The database doesn't require this, but all installations of the game write it like that.
Json Mark(const Json& value, bool amongOthers, std::vector<std::string>& keys) {
  if (value.is_object()) {
    if (value.empty()) return emptyObject;
    Json marked = Json::object();
    for (const auto& [key, member] : value.items()) {
      const std::string name = MarkKey(key);
      if (name != key) keys.push_back(key);
      marked[name] = Mark(member, /*amongOthers*/ false, keys);
    }
    return marked;
  }
  if (value.is_array()) {
    if (value.empty()) return emptyList;
    Json marked = Json::array();
    for (const Json& item : value) marked.push_back(Mark(item, value.size() > 1, keys));
    return marked;
  }
  if (value.is_number() && !(amongOthers && value.is_number_float()))
    if (const std::string text = value.dump(); RTDBUtils::ShouldStringifyValue(text)) return "_" + text;
  if (value.is_string() && LooksMarked(value.get_ref<const std::string&>()))
    return std::string(literalMark) + value.get_ref<const std::string&>();
  return value;
}

Json Unmark(const Json& value) {
  if (value.is_object()) {
    Json plain = Json::object();
    for (const auto& [key, member] : value.items()) plain[UnpatchKey(key)] = Unmark(member);
    return plain;
  }
  if (value.is_array()) {
    Json plain = Json::array();
    for (const Json& item : value) plain.push_back(Unmark(item));
    return plain;
  }
  if (!value.is_string()) return value;
  const std::string_view text = value.get_ref<const std::string&>();
  if (text == emptyObject) return Json::object();
  if (text == emptyList) return Json::array();
  if (text.starts_with(literalMark)) return text.substr(literalMark.size());
  if (text.starts_with('_') && IsNumber(text.substr(1)))
    if (const Json number = Json::parse(text.substr(1), nullptr, false); number.is_number()) return number;
  return value;
}

}  // namespace

bool RTDBUtils::IllegalChar(char c) {
  return (c >= 0 && c < 32) || c == 127 || std::string_view("#$./[]").find(c) != std::string_view::npos;
}

bool RTDBUtils::ShouldStringifyValue(std::string_view text) {
  if (!IsNumber(text)) return false;
  if (text.find('.') != std::string_view::npos) return true;
  const size_t first = text.find_first_not_of('0');  // zeros at either end don't count
  return first != std::string_view::npos && text.find_last_not_of('0') - first + 1 > exactDigits;
}

std::pair<std::vector<std::string>, std::string> RTDBUtils::SanitizeJson(const std::string& json, bool replaceKeys) {
  std::vector<std::string> keys;
  const Json marked = Mark(ParseJson(json), /*amongOthers*/ false, keys);
  return {keys, replaceKeys ? JsonText(marked) : json};
}

std::string RTDBUtils::DictionaryToJson(const Json& map) { return JsonText(Unmark(map)); }

}  // namespace StandardModules::SaveSystem::Backends
