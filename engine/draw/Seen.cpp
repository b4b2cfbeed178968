// Calls OnSeen() on components when a camera starts to see the mesh of their object, and when none does any more.
// Includes disabled components, so that a component can disable itself while out of view. Independent of drawing, so
// that the game runs the same way without a window.
#include "engine/draw/Camera.h"
#include "engine/draw/MeshRenderer.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

// The renderer beside a component. `cached` saves the lookup, since hundreds of components need it every frame.
const MeshRenderer* RendererOf(const Component& component, Ref<MeshRenderer>& cached) {
  if (!cached || cached->object != component.object) cached = component.Get<MeshRenderer>();
  return cached.Get();
}

std::vector<Ref<Component>> SeenComponents() {
  static detail::Lists listeners(Handler::Seen);
  static std::vector<Ref<MeshRenderer>> renderers;  // one for each listener, in the same order
  std::vector<Ref<Component>> seen;
  const vec2 size = Window::Size();
  std::vector<std::pair<Frustum, uint32_t>> views;  // with the layers of the camera
  for (const Camera* camera : Camera::ByDepth())
    views.emplace_back(camera->GetFrustum(size.x / size.y), camera->layers);
  size_t index = 0;
  for (const std::vector<Component*>* all : listeners.Now())
    for (Component* component : *all) {
      if (index == renderers.size()) renderers.emplace_back();
      Ref<MeshRenderer>& cached = renderers[index++];
      if (!component->Alive() || !component->object->Active()) continue;
      const MeshRenderer* renderer = RendererOf(*component, cached);
      if (!renderer || !renderer->Active()) continue;
      const auto isInView = [&](const auto& view) { return renderer->SeenBy(view.first, view.second); };
      if (std::ranges::any_of(views, isInView)) seen.push_back(component);
    }
  return seen;
}

void Notify(const std::vector<Ref<Component>>& components, const std::vector<Ref<Component>>& except, bool seen) {
  for (const Ref<Component>& component : components)
    if (component && !Contains(except, component)) Guard("OnSeen", [&] { component->OnSeen(seen); });
}

const AtFrame updateSeen(
    FramePhase::Layout,
    [] {
      static std::vector<Ref<Component>> last;
      const std::vector<Ref<Component>> now = SeenComponents(), previous = std::exchange(last, now);
      if (now == previous) return;
      Notify(previous, now, false);
      Notify(now, previous, true);
    },
    100);  // after the layout

}  // namespace
}  // namespace engine
