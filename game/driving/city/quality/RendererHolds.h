#pragma once
#include "engine/draw/MeshRenderer.h"
#include "game/Game.h"

namespace Qv::City {

// Hides renderers for several reasons at once: a renderer shows again when every caller has released it, unless it was
// hidden to begin with. Colliders and scripts go on.
struct CityQualitySuppression {
  static void Acquire(MeshRenderer* renderer);
  static void Release(MeshRenderer* renderer);
  static void Change(MeshRenderer* renderer, bool hidden) { hidden ? Acquire(renderer) : Release(renderer); }
  static void Reset();
};

// Parts that look after their own renderers. Other cullers leave them alone.
class ICityRendererOwner {
 public:
  virtual ~ICityRendererOwner() = default;
  // The same from Register() to Unregister(): each of them is counted, and one that is missing then is owned for ever.
  virtual const std::vector<Ref<MeshRenderer>>& ManagedRenderers() = 0;
  virtual bool OwnsRenderer(const MeshRenderer* renderer);
};

struct CityRendererOwnership {
  static inline Event<> Changed;
  static void Register(ICityRendererOwner* owner);
  static void Unregister(ICityRendererOwner* owner);
  static bool IsOwned(const MeshRenderer* renderer);
  static void Reset();
};

}  // namespace Qv::City
