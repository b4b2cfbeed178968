#include "engine/scene/Layers.h"

#include "engine/assets/Content.h"
#include "engine/base/Log.h"
#include "engine/base/Members.h"

namespace engine {
namespace {

struct LayerList {
  std::vector<std::string> layers{"Default"};
  std::vector<std::vector<std::string>> pass;  // pairs of layers that don't collide
  uint32_t collides[32];                       // for each layer, a mask of those it collides with
};
FIELDS(LayerList, layers, pass)

int IndexOf(const LayerList& list, std::string_view name) {
  const auto at = std::find(list.layers.begin(), list.layers.end(), name);
  return at == list.layers.end() ? -1 : int(at - list.layers.begin());
}

const LayerList& All() {
  static const LayerList list = [] {
    LayerList read;
    if (const auto text = Content::Read("layers.json")) FromText(*text, "layers.json", read);
    std::fill(std::begin(read.collides), std::end(read.collides), ~0u);
    for (const auto& pair : read.pass) {
      const int a = IndexOf(read, pair.at(0)), b = IndexOf(read, pair.at(1));
      if (a < 0 || b < 0) {
        LogError("[Layers] \"pass\" in content/layers.json names no layer: {} and {}", pair[0], pair[1]);
        continue;
      }
      read.collides[a] &= ~(1u << b);
      read.collides[b] &= ~(1u << a);
    }
    return read;
  }();
  return list;
}

}  // namespace

int Layers::Named(std::string_view name) { return IndexOf(All(), name); }

std::string_view Layers::Name(int layer) {
  return layer >= 0 && size_t(layer) < All().layers.size() ? std::string_view(All().layers[layer]) : "";
}

uint32_t Layers::Mask(std::initializer_list<std::string_view> names) {
  uint32_t mask = 0;
  for (const std::string_view name : names)
    if (const int layer = Named(name); layer >= 0)
      mask |= 1u << layer;
    else
      LogError("[Layers] content/layers.json has no {}", name);
  return mask;
}

bool Layers::Collide(int a, int b) { return All().collides[a & 31] >> (b & 31) & 1; }

}  // namespace engine
