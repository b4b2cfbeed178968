#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Math.h"
#include "engine/base/Object.h"
#include "engine/base/OrderedMap.h"

// Reads values from JSON and writes them, and updates the references inside them when a tree is copied. To support a
// type of your own, give it `void ReadJson(const Json&, ReadContext&)`, `Json WriteJson() const` and, if it holds
// references, `void Remap(const Remapping&)`. Plain records only need FIELDS (Members.h).
namespace engine {

// Resolves references and collects errors while values are being read. An error only affects one member, never the
// whole record.
class ReadContext {
 public:
  virtual ~ReadContext() = default;
  // Calls `accept` for the object at `path` and for each of its components until one is accepted. A path may match
  // several objects ("Spots/*"). Returns whether anything was found there.
  virtual bool Resolve(std::string_view /*path*/, const std::function<bool(Object*)>& /*accept*/) { return false; }
  // Called before `json` is read as a bool, int, float or string. Subclasses can convert other types here. Returns
  // nothing if `json` can be read as it is.
  virtual std::optional<Json> Convert(const Json& /*json*/, Json::value_t /*wanted*/) { return {}; }

  virtual void Error(std::string_view message);
  std::vector<std::string> errors;  // "member.path: what is wrong"

  // What a null in JSON does to a member. Read: an error, unless the member can be empty. Ignore: keeps the old value.
  // Clear: sets the member to 0, or empties it.
  enum class Nulls { Read, Ignore, Clear };
  Nulls nulls = Nulls::Read;

  struct Step {  // adds a member's name to the path while it exists
    Step(ReadContext& context, std::string_view name);
    ~Step();
    ReadContext& context;
    size_t length;
  };
  // Calls `read` for a member of that name, and adds its exception to the errors.
  template <class F>
  void ReadMember(std::string_view name, F&& read) {
    const Step step(*this, name);
    try {
      read();
    } catch (const std::exception& error) {
      Error(error.what());
    }
  }

 protected:
  std::string path;
};

struct WriteOptions {
  bool leaveOutDefaults = false;  // omits null members, and those that equal the default of a new record
  bool leaveOutNull = false;      // only omits null members
};

// Returns the copy of an object, or null if the object wasn't copied.
using Remapping = std::function<Object*(Object*)>;

template <class T>
void ReadValue(const Json& json, T& value, ReadContext& context);

namespace detail {

// `requires_` is "requires" in JSON: the underscore at the end only avoids a C++ keyword.
inline std::string TextName(std::string_view member) {
  if (member.ends_with('_')) member.remove_suffix(1);
  return std::string(member);
}

template <class T, template <class...> class Template>
constexpr bool isA = false;
template <template <class...> class Template, class... A>
constexpr bool isA<Template<A...>, Template> = true;

template <class T>
concept Sequence = isA<T, std::vector>;
template <class T>
concept Mapping = isA<T, std::map> || isA<T, std::unordered_map> || isA<T, tsl::ordered_map>;
// Converts to a pointer to T, but not to one of its base classes. So a record that extends another needs its own
// FIELDS: otherwise its new members would silently be neither read nor stored.
template <class T>
struct Exactly {
  template <class P>
    requires std::is_same_v<P, T>
  operator P*() const;
};
template <class T>
concept Record = requires(Exactly<T> record) { EachField([](auto...) {}, record); };
template <class T>
concept OwnJson = requires(T& value, const Json& json, ReadContext& context) { value.ReadJson(json, context); };
template <class T, class... Others>
constexpr bool isOneOf = (std::is_same_v<T, Others> || ...);
template <class T>
constexpr bool holdsNoReference = std::is_arithmetic_v<T> || std::is_enum_v<T> || isA<T, std::shared_ptr> ||
                                  isOneOf<T, std::string, Json, Colour, vec2, vec3, vec4, quat>;

template <class T, class N>
constexpr bool InRange(N number) {
  using Limits = std::numeric_limits<T>;
  return std::cmp_greater_equal(number, +Limits::min()) && std::cmp_less_equal(number, +Limits::max());
}

// Content may contain whole numbers for fractions and the other way round (2.0 for 2), or flags for 0 and 1.
template <class T>
T ReadNumber(const Json& json) {
  if (json.is_boolean()) return T(json.get<bool>());
  if (!json.is_number()) throw std::runtime_error("expected a number, found " + json.dump().substr(0, 40));
  if constexpr (std::is_integral_v<T>) {
    const double number = json.get<double>();
    // Above 9e15, a double can't hold every whole number.
    const bool whole = !json.is_number_float() || (std::abs(number) < 9e15 && number == std::trunc(number));
    const bool fits =
        json.is_number_unsigned() ? InRange<T>(json.get<uint64_t>()) : whole && InRange<T>(json.get<int64_t>());
    if (!fits) throw std::runtime_error(json.dump() + " does not fit");
  }
  return json.get<T>();
}
// The type that ReadContext::Convert() is called with when a T is read. Null: it isn't called.
template <class T>
constexpr Json::value_t convertible = std::is_same_v<T, bool>          ? Json::value_t::boolean
                                      : std::is_same_v<T, int>         ? Json::value_t::number_integer
                                      : std::is_same_v<T, float>       ? Json::value_t::number_float
                                      : std::is_same_v<T, std::string> ? Json::value_t::string
                                                                       : Json::value_t::null;
template <class T>
bool Fits(Object* found) {
  return dynamic_cast<T*>(found);
}
// Find the objects of a matching type at a path, or at a list of paths. If there is none, ResolveOne throws, and
// ResolveAll adds an error for each such path.
Object* ResolveOne(const Json& json, ReadContext& context, bool (*fits)(Object*));
std::vector<Object*> ResolveAll(const Json& json, ReadContext& context, bool (*fits)(Object*));

const Json* FindField(const Json& record, const char* name);  // null if there is none
// `fresh` is the value in a new record, for `leaveOutDefaults`.
void WriteField(Json& record, const char* name, Json value, const Json& fresh, const WriteOptions& options);

template <class T>
struct FieldReader;
template <class T>
struct FieldWriter;

// The keys of a map are strings in JSON.
template <class K>
K KeyFrom(const std::string& text) {
  if constexpr (std::is_same_v<K, std::string>) {
    return text;
  } else {
    if constexpr (std::is_enum_v<K>)
      if (const auto value = Parse<K>(text)) return *value;
    return K(std::stoll(text));
  }
}
template <class K>
std::string KeyText(const K& key) {
  if constexpr (std::is_same_v<K, std::string>)
    return key;
  else
    return std::to_string((long long)key);
}

Colour ReadColour(const Json& json);  // "#RRGGBB", "#RRGGBBAA" or [r, g, b, a]

template <class E>
E ReadEnum(const Json& json) {  // a name or a number
  if (!json.is_string()) return E(ReadNumber<std::underlying_type_t<E>>(json));
  const auto named = Parse<E>(json.get_ref<const std::string&>());
  if (!named) throw std::runtime_error("no such value: " + json.dump());
  return *named;
}

template <class V>
void ReadVector(const Json& json, V& value) {
  if (json.size() != size_t(V::length())) throw std::runtime_error("wrong number of numbers");
  for (int i = 0; i < V::length(); ++i) value[i] = ReadNumber<float>(json[i]);
}

template <class T>
void ReadReference(const Json& json, Ref<T>& value, ReadContext& context) {
  const bool empty = json.is_null() || (json.is_string() && json.get_ref<const std::string&>().empty());
  value = empty ? nullptr : dynamic_cast<T*>(ResolveOne(json, context, Fits<T>));
}

template <class List>
void ReadList(const Json& json, List& list, ReadContext& context) {
  if (!json.is_array()) throw std::runtime_error("expected a list");
  list.clear();
  list.reserve(json.size());
  for (size_t i = 0; i < json.size(); ++i)
    context.ReadMember(std::to_string(i), [&] {
      typename List::value_type item{};
      ReadValue(json[i], item, context);
      list.push_back(std::move(item));
    });
}
template <class T>
void ReadList(const Json& json, std::vector<Ref<T>>& list, ReadContext& context) {
  const std::vector<Object*> targets = ResolveAll(json, context, Fits<T>);
  list.clear();
  for (Object* target : targets) list.push_back(dynamic_cast<T*>(target));
}

template <class Map>
void ReadMap(const Json& json, Map& map, ReadContext& context) {
  if (!json.is_object()) throw std::runtime_error("expected a record");
  map.clear();
  for (const auto& member : json.items())
    context.ReadMember(member.key(), [&] {
      typename Map::mapped_type value{};
      ReadValue(member.value(), value, context);
      map.insert({KeyFrom<typename Map::key_type>(member.key()), std::move(value)});
    });
}

}  // namespace detail

template <class T>
void ReadValue(const Json& json, T& value, ReadContext& context) {
  using namespace detail;
  if (json.is_null() && context.nulls != ReadContext::Nulls::Read) {
    if constexpr (requires { value = T{}; })
      if (context.nulls == ReadContext::Nulls::Clear) value = T{};
    return;
  }
  if constexpr (convertible<T> != Json::value_t::null)
    if (const auto converted = context.Convert(json, convertible<T>)) return ReadValue(*converted, value, context);
  if constexpr (OwnJson<T>)
    value.ReadJson(json, context);
  else if constexpr (std::is_same_v<T, Json>)
    value = json;
  else if constexpr (std::is_same_v<T, bool>)
    value = json.is_number() ? json.get<double>() != 0 : json.get<bool>();
  else if constexpr (std::is_arithmetic_v<T>)
    value = ReadNumber<T>(json);
  else if constexpr (std::is_enum_v<T>)
    value = ReadEnum<T>(json);
  else if constexpr (std::is_same_v<T, std::string>)
    value = json.get<std::string>();
  else if constexpr (std::is_same_v<T, Colour>)
    value = ReadColour(json);
  else if constexpr (isOneOf<T, vec2, vec3, vec4>)
    ReadVector(json, value);
  else if constexpr (std::is_same_v<T, quat>) {  // rotation about x, y and z in degrees
    vec3 angles;
    ReadValue(json, angles, context);
    value = FromEuler(angles);
  } else if constexpr (isA<T, std::optional>) {
    T read;  // an error keeps the old value
    if (!json.is_null()) ReadValue(json, read.emplace(), context);
    value = std::move(read);
  } else if constexpr (isA<T, std::shared_ptr>)  // an asset, by its path
    value = json.is_null() ? nullptr : T::element_type::Load(json.get<std::string>());
  else if constexpr (isA<T, Ref>)
    ReadReference(json, value, context);
  else if constexpr (Sequence<T>)
    ReadList(json, value, context);
  else if constexpr (Mapping<T>)
    ReadMap(json, value, context);
  else {
    static_assert(Record<T>, "give this type FIELDS(…), or ReadJson and WriteJson");
    if (!json.is_object()) throw std::runtime_error("expected a record");
    EachField(FieldReader<T>{json, value, context}, &value);
  }
}

template <class T>
Json WriteValue(const T& value, const WriteOptions& options = {}) {
  using namespace detail;
  if constexpr (OwnJson<T>) {
    return value.WriteJson();
  } else if constexpr (std::is_same_v<T, Json>) {
    return value;
  } else if constexpr (std::is_arithmetic_v<T> || std::is_same_v<T, std::string>) {
    return Json(value);
  } else if constexpr (std::is_enum_v<T>) {
    // Save data contains the number, so never reorder such an enum, and add new values at the end.
    return Json(std::underlying_type_t<T>(value));
  } else if constexpr (std::is_same_v<T, Colour>) {
    return Json::array({value.r, value.g, value.b, value.a});
  } else if constexpr (isOneOf<T, vec2, vec3, vec4>) {
    Json list = Json::array();
    for (int i = 0; i < T::length(); ++i) list.push_back(value[i]);
    return list;
  } else if constexpr (std::is_same_v<T, quat>) {
    return WriteValue(ToEuler(value));
  } else if constexpr (isA<T, std::optional>) {
    return value ? WriteValue(*value, options) : Json();
  } else if constexpr (isA<T, Ref>) {
    return Json();  // references come from content and are never stored
  } else if constexpr (isA<T, std::shared_ptr>) {
    return value ? Json(value->path) : Json();
  } else if constexpr (Sequence<T>) {
    Json list = Json::array();
    for (const auto& item : value) list.push_back(WriteValue<typename T::value_type>(item, options));
    return list;
  } else if constexpr (Mapping<T>) {
    Json map = Json::object();
    for (const auto& [key, item] : value) map[KeyText(key)] = WriteValue(item, options);
    return map;
  } else {
    static_assert(Record<T>, "give this type FIELDS(…), or ReadJson and WriteJson");
    Json record = Json::object();
    EachField(FieldWriter<T>{record, value, options}, const_cast<T*>(&value));
    return record;
  }
}

// Makes the references in a copied value point to the copies. Must handle every type that can hold a reference:
// otherwise they would still point to the original.
template <class T>
void RemapValue(T& value, const Remapping& remap) {
  using namespace detail;
  if constexpr (requires { value.Remap(remap); }) {
    value.Remap(remap);
  } else if constexpr (isA<T, Ref>) {
    using Target = std::remove_reference_t<decltype(*value)>;
    if (!value) return;
    Object* from;
    if constexpr (std::is_base_of_v<Object, Target>)
      from = const_cast<Object*>(static_cast<const Object*>(value.Get()));
    else
      from = dynamic_cast<Object*>(value.Get());
    if (Object* to = remap(from)) value = dynamic_cast<Target*>(to);
  } else if constexpr (Sequence<T>) {
    if constexpr (!std::is_same_v<T, std::vector<bool>>)
      for (auto& item : value) RemapValue(item, remap);
  } else if constexpr (isA<T, std::optional>) {
    if (value) RemapValue(*value, remap);
  } else if constexpr (Mapping<T>) {
    for (auto at = value.begin(); at != value.end(); ++at)
      if constexpr (requires { at.value(); })
        RemapValue(at.value(), remap);
      else
        RemapValue(at->second, remap);
  } else if constexpr (Record<T>) {
    EachField([&](auto, auto pointer, auto) { RemapValue(value.*pointer, remap); }, &value);
  } else {
    static_assert(OwnJson<T> || holdsNoReference<T>, "say above how to reach the references in this type");
  }
}

// Functions for common types are instantiated once, in Value.cpp, instead of in every source file.
#define PLAIN_VALUES(DO) \
  DO(bool)               \
  DO(int)                \
  DO(int64_t)            \
  DO(float)              \
  DO(double)             \
  DO(std::string)        \
  DO(Colour)             \
  DO(vec2) DO(vec3) DO(vec4) DO(quat) DO(std::vector<int>) DO(std::vector<float>) DO(std::vector<std::string>)
#define MADE_ELSEWHERE(T)                                        \
  extern template void ReadValue(const Json&, T&, ReadContext&); \
  extern template Json WriteValue(const T&, const WriteOptions&);
PLAIN_VALUES(MADE_ELSEWHERE)
#undef MADE_ELSEWHERE

namespace detail {

template <class T>
struct FieldReader {
  const Json& json;
  T& value;
  ReadContext& context;
  template <class P, class S>
  void operator()(const char* name, P pointer, S) const {
    if (const Json* found = FindField(json, name))
      context.ReadMember(name, [&] { ReadValue(*found, value.*pointer, context); });
  }
};

template <class T>
struct FieldWriter {
  Json& json;
  const T& value;
  const WriteOptions& options;
  template <class P, class S>
  void operator()(const char* name, P pointer, S) const {
    Json fresh;
    if (options.leaveOutDefaults) {
      static const T untouched{};
      fresh = WriteValue(untouched.*pointer, options);
    }
    WriteField(json, name, WriteValue(value.*pointer, options), fresh, options);
  }
};

}  // namespace detail

// Read and write whole values. FromJson returns the errors that it found.
template <class T>
Json ToJson(const T& value, const WriteOptions& options = {}) {
  return WriteValue(value, options);
}
template <class T>
[[nodiscard]] std::vector<std::string> FromJson(const Json& json, T& value) {
  ReadContext context;
  try {
    ReadValue(json, value, context);
  } catch (const std::exception& error) {
    context.Error(error.what());
  }
  return std::move(context.errors);
}
// Logs errors under `name`. A member with an error keeps its value; lists and maps leave out faulty items.
template <class T>
void FromJson(const Json& json, std::string_view name, T& value) {
  for (const std::string& fault : FromJson(json, value)) LogError("{}: {}", name, fault);
}
template <class T>
void FromText(std::string_view text, std::string_view name, T& value) {  // throws if it isn't valid JSON
  FromJson(ParseJson(text, name), name, value);
}

}  // namespace engine
