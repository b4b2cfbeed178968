// Tells components when cameras begin to see a mesh of their object, and when none does any more. Disabled components
// are told, too, so that one can switch itself off while it is out of sight. Not part of drawing, so that the game runs
// the same way without a picture.
#include "engine/draw/Camera.h"
#include "engine/draw/MeshRenderer.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

// The mesh beside a component. It is remembered in `known`, since hundreds ask in every frame.
const MeshRenderer* MeshOf(const Component& component, Ref<MeshRenderer>& known) {
  if (!known || known->object != component.object) known = component.Get<MeshRenderer>();
  return known.Get();
}

std::vector<Ref<Component>> WhatIsSeen() {
  static detail::Lists asking(Handler::Seen);
  static std::vector<Ref<MeshRenderer>> meshes;  // of all who ask, in their order
  std::vector<Ref<Component>> seen;
  const vec2 size = Window::Size();
  std::vector<std::pair<Sight, uint32_t>> sights;
  for (const Camera* camera : Camera::ByDepth()) sights.emplace_back(camera->Look(size.x / size.y), camera->layers);
  size_t place = 0;
  for (const std::vector<Component*>* all : asking.Now())
    for (Component* component : *all) {
      if (place == meshes.size()) meshes.emplace_back();
      Ref<MeshRenderer>& known = meshes[place++];
      if (!component->Alive() || !component->object->Active()) continue;
      const MeshRenderer* mesh = MeshOf(*component, known);
      if (mesh && mesh->Active() &&
          std::ranges::any_of(sights, [&](const auto& sight) { return mesh->SeenBy(sight.first, sight.second); }))
        seen.push_back(component);
    }
  return seen;
}

void Tell(const std::vector<Ref<Component>>& those, const std::vector<Ref<Component>>& unless, bool seen) {
  for (const Ref<Component>& component : those)
    if (component && !Contains(unless, component)) Guard("OnSeen", [&] { component->OnSeen(seen); });
}

const AtFrame see(
    FramePhase::Layout,
    [] {
      static std::vector<Ref<Component>> before;
      const std::vector<Ref<Component>> now = WhatIsSeen(), left = std::exchange(before, now);
      if (now == left) return;
      Tell(left, now, false);
      Tell(now, left, true);
    },
    100);

}  // namespace
}  // namespace engine
