#pragma once
#include <cstdint>
#include <initializer_list>
#include <string_view>

namespace engine {

// Up to 32 named layers, which decide what collides, what is drawn and what a query finds. Content defines them in
// content/layers.json; layer 0 is "Default".
struct Layers {
  static int Named(std::string_view name);  // −1 when unknown
  static std::string_view Name(int layer);
  static uint32_t Mask(std::initializer_list<std::string_view> names);
  static bool Collide(int a, int b);
};

}  // namespace engine
