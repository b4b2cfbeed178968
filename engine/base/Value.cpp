/*
 * Holds the parts of reading and writing JSON that need no template parameter; the templates pass
 * a `fits` function in place of the type. Faults are either thrown, for ReadMember() to record, or
 * go straight to Error(). Error() puts the current path in front, so it has to run while the
 * member's Step still exists.
 */
#include "engine/base/Value.h"

namespace engine {

void ReadContext::Error(std::string_view message) {
  errors.push_back(path.empty() ? std::string(message) : fmt::format("{}: {}", path, message));
}

// Inside "a", a step named "b" makes the path "a.b", and its end cuts it back to "a". Steps must
// therefore end in reverse order.
ReadContext::Step::Step(ReadContext& context, std::string_view name) : context(context), length(context.path.size()) {
  if (length) context.path += '.';
  context.path += name;
}
ReadContext::Step::~Step() { context.path.resize(length); }

namespace detail {

Colour ReadColour(const Json& json) {
  if (!json.is_string()) return {json.at(0), json.at(1), json.at(2), json.size() > 3 ? json.at(3).get<float>() : 1.f};
  const std::string& text = json.get_ref<const std::string&>();
  if ((text.size() != 7 && text.size() != 9) || text[0] != '#' ||
      text.find_first_not_of("0123456789ABCDEFabcdef", 1) != text.npos)
    throw std::runtime_error("not a colour: " + text);
  const uint32_t rgb = uint32_t(std::stoul(text.substr(1, 6), nullptr, 16));
  // "#FF000080" has the alpha 0x80, so 128 / 255, about 0.5.
  return Colour::Hex(rgb, text.size() == 9 ? std::stoul(text.substr(7), nullptr, 16) / 255.f : 1.f);
}

Object* ResolveOne(const Json& json, ReadContext& context, bool (*fits)(Object*)) {
  Object* target = nullptr;
  // The first fitting object ends the search; `exists` only selects the message.
  const bool exists = context.Resolve(json.get<std::string>(), [&](Object* found) {
    if (!target && fits(found)) target = found;
    return target != nullptr;
  });
  if (!target) throw std::runtime_error((exists ? "wrong kind of thing at " : "nothing at ") + json.dump());
  return target;
}

std::vector<Object*> ResolveAll(const Json& json, ReadContext& context, bool (*fits)(Object*)) {
  if (!json.is_array() && !json.is_string()) throw std::runtime_error("expected a list");
  std::vector<Object*> targets;
  const auto add = [&](const Json& path) {
    const size_t before = targets.size();
    context.Resolve(path.get<std::string>(), [&](Object* found) {
      const bool fit = fits(found);
      if (fit) targets.push_back(found);
      return fit;
    });
    // Later paths are still resolved after this error, but an item that isn't a string throws and
    // abandons the whole list.
    if (targets.size() == before) context.Error("nothing at " + path.dump());
  };
  if (json.is_string())
    add(json);
  else
    for (const Json& path : json) add(path);
  return targets;
}

const Json* FindField(const Json& record, const char* name) {
  const auto found = record.find(TextName(name));
  return found == record.end() ? nullptr : &*found;
}

void WriteField(Json& record, const char* name, Json value, const Json& fresh, const WriteOptions& options) {
  if (value.is_null() && (options.leaveOutDefaults || options.leaveOutNull)) return;
  // Without leaveOutDefaults, `fresh` is null, and comparing would drop null members.
  if (options.leaveOutDefaults && value == fresh) return;
  record[TextName(name)] = std::move(value);
}

}  // namespace detail

// Provides the instantiations that the header declares extern for the same list of types.
#define MADE_HERE(T)                                      \
  template void ReadValue(const Json&, T&, ReadContext&); \
  template Json WriteValue(const T&, const WriteOptions&);
PLAIN_VALUES(MADE_HERE)

}  // namespace engine
