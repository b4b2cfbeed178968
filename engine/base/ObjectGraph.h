#pragma once
#include "engine/base/Json.h"

namespace engine {

// One record as bytes that also say what type it is of and which program wrote it: the way in which older versions of
// the game stored whole records. Newer ones store JSON.
struct ObjectGraph {
  std::string program, type;
  Json value;

  // Tells what a type is called today; nothing when the name that was stored still holds.
  struct Binder {
    virtual ~Binder() = default;
    virtual std::string BindToType(const std::string& /*program*/, const std::string& /*type*/) const { return {}; }
  };

  std::string Write() const;
  static ObjectGraph Read(std::string_view bytes, const Binder& binder = Binder());  // throws for any other bytes
};

}  // namespace engine
