#pragma once
#include "engine/base/Json.h"

namespace engine {

// A record as bytes, together with its type and the program that wrote it. Older versions of the game stored whole
// records in this format; newer ones store JSON.
struct ObjectGraph {
  std::string program, type;
  Json value;

  // Maps stored type names to current ones. An empty result means that the stored name is still valid.
  struct Binder {
    virtual ~Binder() = default;
    virtual std::string BindToType(const std::string& /*program*/, const std::string& /*type*/) const { return {}; }
  };

  std::string Write() const;
  // Throws if `bytes` is in any other format
  static ObjectGraph Read(std::string_view bytes, const Binder& binder = Binder());
};

}  // namespace engine
