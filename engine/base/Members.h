#pragma once
#include <bit>

#include "engine/base/MemberList.h"
#include "engine/base/Value.h"

// One list of members per class is used for templates, scenes, records, saved JSON and calls by name:
//
//   MEMBERS(PauseMenu, QvDialogMono, resumeButton, quitButton, volume, Resume, Quit)  // in the class, public
//   REGISTER(PauseMenu)            // in its source file
//   FIELDS(Price, kind, amount)    // after a plain record, which needs nothing else
//
// The list can contain data members, functions without overloads, and properties: if the class has Volume() and
// SetVolume(v), list Volume, which is called "volume" in JSON. Members that aren't listed are neither read nor stored
// nor copied.
//
// The second argument of MEMBERS is the nearest base class that has MEMBERS, too. Objects are only found by the classes
// in this chain.
namespace engine {

struct Member {
  std::string name;
  enum Kind { Field, Property, Function } kind = Field;
  // What the functions below take: the address of a field, or the object for the other kinds. `self` is the object, as
  // a pointer to the class that lists the member.
  void* At(void* self) const { return static_cast<char*>(self) + offset; }
  ptrdiff_t offset = 0;
  void (*read)(void* target, const Json&, ReadContext&) = nullptr;  // null: read-only
  Json (*write)(const void* target) = nullptr;
  void (*copy)(void* to, const void* from) = nullptr;
  void (*remap)(void* target, const Remapping&) = nullptr;
  void (*call)(void* target, const Json& arguments) = nullptr;  // a null `target` only checks the arguments
};

class Type {
 public:
  std::string name;
  const Type* base = nullptr;
  Object* (*create)() = nullptr;     // null for an abstract class
  void* (*self)(Object*) = nullptr;  // casts an object to this class
  uint32_t handlers = 0;             // bits of the handlers that a component class overrides, see Component.h
  int order = 0;                     // components with a lower order are called first
  bool isUI = false;
  std::vector<Member> members;

  bool IsA(const Type& other) const;
  // Also searches base classes. Sets `owner` to the class that lists the member.
  const Member* Find(std::string_view member, const Type** owner = nullptr) const;

  static const Type* Named(std::string_view name);  // null if unknown
  static std::vector<const Type*> All();
  static void Register(const Type& (*type)());
};

// Access to members by name, on any registered object. Each throws if there is no such member or if the value doesn't
// fit. SetMember adds errors inside a list or record to `context` instead.
void SetMember(Object& object, std::string_view name, const Json& value, ReadContext& context);
Json GetMember(const Object& object, std::string_view name);
void CallMember(Object& object, std::string_view name, const Json& arguments = Json::array());

namespace detail {

template <class P>
struct PointerTo;
template <class C, class T>
struct PointerTo<T C::*> {
  using Class = C;
  using Value = T;
};

template <class F>
struct Method {
  static constexpr bool getter = false;
};
template <class C, class R, class... A>
struct Method<R (C::*)(A...)> {
  static constexpr bool getter = false;
  template <size_t... i>
  static void Call(C* self, R (C::*f)(A...), const Json& json, std::index_sequence<i...>) {
    if (json.size() != sizeof...(A)) throw std::runtime_error(fmt::format("takes {} values", sizeof...(A)));
    std::tuple<std::decay_t<A>...> values;
    ReadContext context;
    (ReadValue(json.at(i), std::get<i>(values), context), ...);
    if (!context.errors.empty()) throw std::runtime_error(context.errors[0]);
    if (self) (self->*f)(std::get<i>(values)...);
  }
  static void Call(C* self, R (C::*f)(A...), const Json& json) { Call(self, f, json, std::index_sequence_for<A...>{}); }
};
template <class C, class R, class... A>
struct Method<R (C::*)(A...) const> : Method<R (C::*)(A...)> {
  static constexpr bool getter = sizeof...(A) == 0 && !std::is_void_v<R>;
  using Value = std::decay_t<R>;
  static void Call(C* self, R (C::*f)(A...) const, const Json& json) {
    Method<R (C::*)(A...)>::Call(self, reinterpret_cast<R (C::*)(A...)>(f), json);
  }
};

Member& AddMember(std::vector<Member>& members, std::string_view name, Member::Kind kind);

// All fields of the same type share these functions.
template <class T>
void SetFieldFunctions(Member& member) {
  member.read = [](void* field, const Json& json, ReadContext& context) {
    ReadValue(json, *static_cast<T*>(field), context);
  };
  member.write = [](const void* field) { return WriteValue(*static_cast<const T*>(field)); };
  if constexpr (std::is_copy_assignable_v<T>)
    member.copy = [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); };
  member.remap = [](void* field, const Remapping& remap) { RemapValue(*static_cast<T*>(field), remap); };
}

template <class P>
constexpr Member::Kind KindOf() {
  if (std::is_member_object_pointer_v<P>) return Member::Field;
  return Method<P>::getter ? Member::Property : Member::Function;
}

template <class C>
struct MemberCollector {
  std::vector<Member>& members;

  template <auto pointer, class Setter>
  void Add(const char* name, Setter) {
    using P = decltype(pointer);
    constexpr Member::Kind kind = KindOf<P>();
    Member& member = AddMember(members, name, kind);
    if constexpr (kind == Member::Field) {
      using T = typename PointerTo<P>::Value;
      T C::* const field = pointer;
      member.offset = std::bit_cast<ptrdiff_t>(field);
      SetFieldFunctions<T>(member);
    } else if constexpr (kind == Member::Property) {
      using T = typename Method<P>::Value;
      member.write = [](const void* self) { return WriteValue<T>((static_cast<const C*>(self)->*pointer)()); };
      if constexpr (std::is_invocable_v<Setter, C&, const T&>) {  // the class has a Set… function
        member.read = [](void* self, const Json& json, ReadContext& context) {
          T value{};
          ReadValue(json, value, context);
          Setter{}(*static_cast<C*>(self), value);
        };
        member.copy = [](void* to, const void* from) {
          Setter{}(*static_cast<C*>(to), T((static_cast<const C*>(from)->*pointer)()));
        };
      }
    } else {
      member.call = [](void* self, const Json& json) { Method<P>::Call(static_cast<C*>(self), pointer, json); };
    }
  }
};

// The name with its namespace, as the compiler prints it: "Tandrel::EventManager".
std::string ClassNameIn(std::string_view signature);
template <class C>
std::string ClassName() {
  return ClassNameIn(__PRETTY_FUNCTION__);
}

// The Type of class C. A base class can add to it with a `template <class C> static void Describe(Type&)`.
template <class C>
Type MakeType() {
  Type type;
  type.name = ClassName<C>();
  if constexpr (!std::is_same_v<typename C::Super, Object>) type.base = &C::Super::StaticType();
  if constexpr (!std::is_abstract_v<C> && std::is_default_constructible_v<C>)
    type.create = []() -> Object* { return new C; };
  type.self = [](Object* object) -> void* { return dynamic_cast<C*>(object); };
  MemberCollector<C> collector{type.members};
  C::EachMember(collector);
  if constexpr (requires { C::template Describe<C>(type); }) C::template Describe<C>(type);
  return type;
}

struct Registrar {
  explicit Registrar(const Type& (*type)()) { Type::Register(type); }
};

}  // namespace detail
}  // namespace engine

#define RV_MEMBER(m)                \
  collector.template Add<&Self::m>( \
      #m, [](auto& self, const auto& value) -> decltype((void)self.Set##m(value)) { self.Set##m(value); });

#define MEMBERS(Class, Base, ...)                                         \
 public:                                                                  \
  using Self = Class;                                                     \
  using Super = Base;                                                     \
  static const ::engine::Type& StaticType();                              \
  const ::engine::Type& GetType() const override { return StaticType(); } \
  template <class Collector>                                              \
  static void EachMember([[maybe_unused]] Collector& collector) {         \
    RV_LIST(RV_MEMBER, __VA_ARGS__)                                       \
  }

#define RV_JOIN2(a, b) a##b
#define RV_JOIN(a, b) RV_JOIN2(a, b)
#define REGISTER(Class)                                                                 \
  const ::engine::Type& Class::StaticType() {                                           \
    static_assert(std::is_same_v<Class::Self, Class>, #Class " needs its own MEMBERS"); \
    static const ::engine::Type type = ::engine::detail::MakeType<Class>();             \
    return type;                                                                        \
  }                                                                                     \
  static const ::engine::detail::Registrar RV_JOIN(registrar, __COUNTER__)(&Class::StaticType);

#define RV_FIELD(m) visit(#m, &FieldRecord::m, 0);  // no visitor uses the 0
#define FIELDS(Record, ...)                                                         \
  template <class Visitor>                                                          \
  constexpr void EachField(Visitor&& visit, std::type_identity_t<Record>* record) { \
    using FieldRecord = Record;                                                     \
    (void)record;                                                                   \
    RV_LIST(RV_FIELD, __VA_ARGS__)                                                  \
  }
// For a record that extends another. The base's fields come first.
#define FIELDS_OF(Record, Base, ...)                                                \
  template <class Visitor>                                                          \
  constexpr void EachField(Visitor&& visit, std::type_identity_t<Record>* record) { \
    using FieldRecord = Record;                                                     \
    EachField(visit, static_cast<Base*>(record));                                   \
    RV_LIST(RV_FIELD, __VA_ARGS__)                                                  \
  }
