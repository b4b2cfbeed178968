#include "engine/base/Object.h"

#include <fmt/format.h>

#include <vector>

#include "engine/base/Members.h"

namespace engine {
namespace {

struct Slots {
  std::vector<detail::ObjectSlot> all{detail::ObjectSlot{}};  // slot 0 is never used
  std::vector<uint32_t> free;
};
Slots& AllSlots() {
  static Slots* slots = new Slots;  // never destroyed, since objects may outlive all statics
  return *slots;
}

}  // namespace

void detail::FailDeadRef() { throw std::runtime_error("used a reference to something that is gone"); }
void detail::FailForeignRef(const std::type_info& type) {
  throw std::runtime_error(fmt::format("a Ref only follows engine objects, and {} is none", type.name()));
}

Object::Object() {
  Slots& slots = AllSlots();
  if (slots.free.empty()) {
    slot = uint32_t(slots.all.size());
    slots.all.emplace_back();
    detail::slots = slots.all.data();
  } else {
    slot = slots.free.back();
    slots.free.pop_back();
  }
  detail::ObjectSlot& s = slots.all[slot];
  generation = ++s.generation;
  s.alive = true;
}

Object::~Object() {
  Slots& slots = AllSlots();
  ++slots.all[slot].generation;
  slots.all[slot].alive = false;
  slots.free.push_back(slot);
}

const Type& Object::GetType() const {
  static const Type type{.name = "Object"};
  return type;
}

void Object::Retire() { AllSlots().all[slot].alive = false; }

}  // namespace engine
