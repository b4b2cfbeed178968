#pragma once
#include "engine/draw/MeshRenderer.h"
#include "game/Game.h"

namespace Qv::City {

// Hides renderers with a reference count: a renderer is shown again when every caller has released it, unless it was
// hidden to begin with. Colliders and scripts stay active.
struct CityQualitySuppression {
  static void Acquire(MeshRenderer* renderer);
  static void Release(MeshRenderer* renderer);
  static void Change(MeshRenderer* renderer, bool hidden) { hidden ? Acquire(renderer) : Release(renderer); }
  static void Reset();
};

// Implemented by components that control the visibility of their own renderers. Other cullers ignore those.
class ICityRendererOwner {
 public:
  virtual ~ICityRendererOwner() = default;
  // Must return the same renderers from Register() to Unregister(). They are counted, so a renderer that is missing
  // from the second call would stay owned forever.
  virtual const std::vector<Ref<MeshRenderer>>& ManagedRenderers() = 0;
  virtual bool OwnsRenderer(const MeshRenderer* renderer);
};

// Counts the owners of each renderer.
struct CityRendererOwnership {
  static inline Event<> Changed;
  static void Register(ICityRendererOwner* owner);
  static void Unregister(ICityRendererOwner* owner);
  static bool IsOwned(const MeshRenderer* renderer);
  static void Reset();
};

}  // namespace Qv::City
