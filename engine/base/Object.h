#pragma once
#include <compare>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <stdexcept>
#include <type_traits>
#include <typeinfo>

namespace engine {

class Type;

// The base class of everything that a Ref can point to. Retire() makes all references to the object null, but its
// memory may stay valid a little longer, so that OnDisable and OnDestroy can still use it.
class Object {
 public:
  Object();
  virtual ~Object();
  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;

  virtual const Type& GetType() const;                               // see Members.h
  uint64_t Id() const { return uint64_t(generation) << 32 | slot; }  // never reused
  inline bool Alive() const;
  void Retire();

 private:
  template <class>
  friend class Ref;
  uint32_t slot, generation;
};

namespace detail {
struct ObjectSlot {
  uint32_t generation = 0;  // raised whenever an object is created or destroyed in this slot
  bool alive = false;
};
inline ObjectSlot* slots = nullptr;  // of all objects, existing or destroyed
inline const ObjectSlot& SlotOf(uint32_t slot) { return slots[slot]; }
[[noreturn]] void FailDeadRef();
[[noreturn]] void FailForeignRef(const std::type_info& type);
}  // namespace detail

inline bool Object::Alive() const { return detail::SlotOf(slot).alive; }

// A weak reference to an Object, or to an interface that one implements. It becomes null as soon as the object is
// destroyed. Using it after the memory has been freed throws an exception, which ends a single event handler instead of
// the whole game. Creating one for something that isn't an Object throws, too.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* target) {
    if (!target) return;
    const Object* object;
    if constexpr (std::is_base_of_v<Object, T>) {
      object = target;
    } else {
      object = dynamic_cast<const Object*>(target);
      if (!object) detail::FailForeignRef(typeid(*target));
    }
    pointer = target;
    slot = object->slot;
    generation = object->generation;
  }
  template <class U>
    requires(std::is_convertible_v<U*, T*> && !std::is_same_v<U, T>)
  Ref(const Ref<U>& other) : pointer(other.pointer), slot(other.slot), generation(other.generation) {}

  explicit operator bool() const {
    if (!pointer) return false;
    const detail::ObjectSlot& s = detail::SlotOf(slot);
    return s.generation == generation && s.alive;
  }
  T* operator->() const { return &**this; }
  T& operator*() const {
    if (!pointer || detail::SlotOf(slot).generation != generation) detail::FailDeadRef();
    return *pointer;
  }
  // Null once destroyed; don't keep the pointer beyond the current call
  T* Get() const { return *this ? pointer : nullptr; }

  // Compares identity. All null references are equal, including those to destroyed objects. SameHandle() and Hash()
  // still tell which object each one was made for.
  template <class U>
  bool operator==(const Ref<U>& other) const {
    if (!*this || !other) return !*this && !other;
    return slot == other.slot;
  }
  bool operator==(std::nullptr_t) const { return !*this; }
  bool operator==(const T* other) const { return Get() == other; }
  size_t Hash() const { return (uint64_t(generation) << 32 | slot) * 0x9E3779B97F4A7C15ull; }
  bool SameHandle(const Ref& other) const { return slot == other.slot && generation == other.generation; }

 private:
  template <class>
  friend class Ref;
  T* pointer = nullptr;
  uint32_t slot = 0, generation = 0;
};

}  // namespace engine

template <class T>
struct std::hash<engine::Ref<T>> {
  size_t operator()(const engine::Ref<T>& ref) const { return ref.Hash(); }
};
