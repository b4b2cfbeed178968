#include "engine/base/Members.h"

#include <fmt/format.h>

#include "engine/base/Log.h"

namespace engine {
namespace {

std::vector<const Type& (*)()>& Registered() {
  static std::vector<const Type& (*)()> types;
  return types;
}

std::string_view ShortName(std::string_view name) {
  const size_t colon = name.rfind(':');
  return colon == std::string_view::npos ? name : name.substr(colon + 1);
}

const Member& FindOrThrow(const Type& type, std::string_view name, const Type*& owner) {
  const Member* member = type.Find(name, &owner);
  if (!member) throw std::runtime_error(fmt::format("{} has no member {}", type.name, name));
  return *member;
}

}  // namespace

bool Type::IsA(const Type& other) const {
  for (const Type* type = this; type; type = type->base)
    if (type == &other) return true;
  return false;
}

const Member* Type::Find(std::string_view member, const Type** owner) const {
  for (const Type* type = this; type; type = type->base)
    for (const Member& m : type->members)
      if (m.name == member) {
        if (owner) *owner = type;
        return &m;
      }
  return nullptr;
}

void Type::Register(const Type& (*type)()) { Registered().push_back(type); }

std::vector<const Type*> Type::All() {
  std::vector<const Type*> types;
  for (const auto type : Registered()) types.push_back(&type());
  return types;
}

// A class in a namespace is also found by its short name, unless another class has the same one.
const Type* Type::Named(std::string_view name) {
  static std::unordered_map<std::string_view, std::vector<const Type*>> byName;
  static size_t indexedCount = 0;
  if (indexedCount != Registered().size()) {
    indexedCount = Registered().size();
    byName.clear();
    for (const Type* type : All()) byName[ShortName(type->name)].push_back(type);
    for (const Type* type : All()) byName[type->name] = {type};
  }
  const auto found = byName.find(name);
  if (found == byName.end()) return nullptr;
  const std::vector<const Type*>& candidates = found->second;
  if (candidates.size() == 1) return candidates[0];
  LogError("[Members] \"{}\" may be {} or {}: only the long name tells", name, candidates[0]->name,
           candidates[1]->name);
  return nullptr;
}

namespace detail {

std::string ClassNameIn(std::string_view signature) {
  constexpr std::string_view before = "C = ", anonymous = "(anonymous namespace)::";
  std::string name(signature.substr(signature.find(before) + before.size()));
  name.pop_back();  // the closing bracket
  if (const size_t at = name.find(anonymous); at != std::string::npos) name.erase(at, anonymous.size());
  return name;
}

Member& AddMember(std::vector<Member>& members, std::string_view name, Member::Kind kind) {
  Member& member = members.emplace_back();
  member.name = TextName(name);
  member.kind = kind;
  if (kind == Member::Property) member.name[0] = char(std::tolower(member.name[0]));
  return member;
}

}  // namespace detail

void SetMember(Object& object, std::string_view name, const Json& value, ReadContext& context) {
  const Type& type = object.GetType();
  const Type* owner = nullptr;
  const Member& member = FindOrThrow(type, name, owner);
  if (!member.read) throw std::runtime_error(fmt::format("{}.{} cannot be set", type.name, name));
  member.read(member.At(owner->self(&object)), value, context);
}

Json GetMember(const Object& object, std::string_view name) {
  const Type& type = object.GetType();
  const Type* owner = nullptr;
  const Member& member = FindOrThrow(type, name, owner);
  if (!member.write) throw std::runtime_error(fmt::format("{}.{} has no value", type.name, name));
  return member.write(member.At(owner->self(const_cast<Object*>(&object))));
}

void CallMember(Object& object, std::string_view name, const Json& arguments) {
  const Type& type = object.GetType();
  const Type* owner = nullptr;
  const Member& member = FindOrThrow(type, name, owner);
  if (!member.call) throw std::runtime_error(fmt::format("{}.{} is no function", type.name, name));
  member.call(owner->self(&object), arguments);
}

}  // namespace engine
