// Tells components when cameras begin to see a mesh of their object, and when none does any more. Disabled components
// are told, too, so that one can switch itself off while it is out of sight. Not part of drawing, so that the game runs
// the same way without a picture.
#include "engine/draw/Camera.h"
#include "engine/draw/MeshRenderer.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

bool Asks(const Type& type) { return type.handlers >> int(Handler::Seen) & 1; }

std::vector<Ref<Component>> WhatIsSeen() {
  std::vector<Ref<Component>> seen;
  const vec2 size = Window::Size();
  std::vector<std::pair<Sight, uint32_t>> sights;
  for (const Camera* camera : Camera::ByDepth()) sights.emplace_back(camera->Look(size.x / size.y), camera->layers);
  detail::EachComponent([&](const Type& type, const std::vector<Component*>& all) {
    if (!Asks(type)) return true;
    for (Component* component : all) {
      if (!component->Alive() || !component->object->Active()) continue;
      const MeshRenderer* mesh = component->Get<MeshRenderer>();
      if (mesh && mesh->Active() &&
          std::ranges::any_of(sights, [&](const auto& sight) { return mesh->SeenBy(sight.first, sight.second); }))
        seen.push_back(component);
    }
    return true;
  });
  return seen;
}

void Tell(const std::vector<Ref<Component>>& those, const std::vector<Ref<Component>>& unless, bool seen) {
  for (const Ref<Component>& component : those)
    if (component && std::ranges::find(unless, component) == unless.end())
      Guard("OnSeen", [&] { component->OnSeen(seen); });
}

const AtFrame see(
    FramePhase::Layout,
    [] {
      static std::vector<Ref<Component>> before;
      const std::vector<Ref<Component>> now = WhatIsSeen(), left = std::exchange(before, now);
      Tell(left, now, false);
      Tell(now, left, true);
    },
    100);

}  // namespace
}  // namespace engine
