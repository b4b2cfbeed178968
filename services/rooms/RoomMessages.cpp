#include "services/rooms/RoomMessages.h"

#include "engine/base/Format.h"

namespace services::rooms {
namespace {

// Parses as usual, but rejects what no valid message contains: long or deeply nested lists, infinite numbers, and
// binary values, which would become nested records when they are stored as text.
class CarefulReader : public nlohmann::detail::json_sax_dom_parser<Json> {
 public:
  CarefulReader(Json& into, int maxDepth) : json_sax_dom_parser(into, false), levelsLeft(maxDepth) {}
  bool start_object(size_t count) { return Enter(count) && json_sax_dom_parser::start_object(count); }
  bool start_array(size_t count) { return Enter(count) && json_sax_dom_parser::start_array(count); }
  bool end_object() {
    ++levelsLeft;
    return json_sax_dom_parser::end_object();
  }
  bool end_array() {
    ++levelsLeft;
    return json_sax_dom_parser::end_array();
  }
  bool number_float(double value, const std::string& text) {
    return std::isfinite(value) && json_sax_dom_parser::number_float(value, text);
  }
  bool binary(Json::binary_t&) { return false; }

 private:
  bool Enter(size_t count) { return count <= maxListLength && --levelsLeft >= 0; }
  int levelsLeft;
};

struct Comparison {
  const char* sign;
  bool (*holds)(int64_t, int64_t);
};
// Operators with two characters come first, because the shorter ones would match them, too.
constexpr Comparison comparisons[] = {
    {">=", [](int64_t a, int64_t b) { return a >= b; }}, {"<=", [](int64_t a, int64_t b) { return a <= b; }},
    {"<>", [](int64_t a, int64_t b) { return a != b; }}, {"=", [](int64_t a, int64_t b) { return a == b; }},
    {">", [](int64_t a, int64_t b) { return a > b; }},   {"<", [](int64_t a, int64_t b) { return a < b; }},
};

// Parses a number, or returns the property of that name.
std::optional<int64_t> Operand(const Json& properties, std::string_view word) {
  if (const auto number = engine::ParseInteger(word)) return number;
  const auto found = properties.find(std::string(word));
  if (found == properties.end() || !found->is_number_integer()) return {};
  return found->get<int64_t>();
}

bool Holds(const Json& properties, std::string_view term) {
  for (const Comparison& comparison : comparisons) {
    const size_t at = term.find(comparison.sign);
    if (at == std::string_view::npos) continue;
    const auto left = Operand(properties, engine::Trimmed(term.substr(0, at)));
    const auto right = Operand(properties, engine::Trimmed(term.substr(at + std::strlen(comparison.sign))));
    return left && right && comparison.holds(*left, *right);
  }
  return false;
}

}  // namespace

std::string Pack(Kind kind, const Json& record) {
  std::string bytes;
  Json::to_msgpack(Json::array({int(kind), record}), bytes);
  return bytes;
}

std::optional<Packet> Unpack(std::string_view bytes, int maxDepth) {
  Json read;
  CarefulReader reader(read, maxDepth);
  try {
    if (!Json::sax_parse(bytes, &reader, Json::input_format_t::msgpack)) return {};
  } catch (const std::exception&) {
    return {};
  }
  if (!read.is_array() || read.size() != 2 || !read[0].is_number_unsigned() || !read[1].is_object()) return {};
  const auto kind = read[0].get<uint64_t>();
  if (kind >= uint64_t(Kind::Count)) return {};
  return Packet{Kind(kind), std::move(read[1])};
}

bool IsStream(std::string_view bytes) {
  return bytes.size() > 1 && Kind(bytes[1]) == Kind::Stream;  // the first byte begins the list of kind and record
}

size_t PackedSize(const Json& json) {
  std::string bytes;
  Json::to_msgpack(json, bytes);
  return bytes.size();
}

size_t MemorySize(const Json& json) {
  size_t size = sizeof(Json);
  if (json.is_string()) size += sizeof(std::string) + json.get_ref<const std::string&>().size();
  if (json.is_array())
    for (const Json& value : json) size += MemorySize(value);
  if (json.is_object())
    for (const auto& [key, value] : json.items()) size += sizeof(std::string) + key.size() + MemorySize(value);
  return size;
}

void Merge(Json& into, const Json& changes) {
  for (const auto& [key, value] : changes.items())
    if (value.is_null())
      into.erase(key);
    else
      into[key] = value;
}

bool Fits(const Json& properties, std::string_view filter) {
  constexpr std::string_view separator = " AND ";
  while (true) {
    const size_t at = filter.find(separator);
    if (!Holds(properties, filter.substr(0, at))) return false;
    if (at == std::string_view::npos) return true;
    filter.remove_prefix(at + separator.size());
  }
}

}  // namespace services::rooms
