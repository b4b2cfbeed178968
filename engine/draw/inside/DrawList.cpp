#include "engine/draw/inside/DrawList.h"

#include "engine/draw/View.h"
#include "engine/draw/inside/FrameBlock.h"
#include "engine/platform/Window.h"

namespace engine {
namespace {

// View::detailDistance, but lower on software renderers, since they are slow at drawing small triangles.
float DetailFactor() { return View::detailDistance * (Window::SoftwareRenderer() ? 0.8f : 1.f); }

// The solid volumes of a mesh are parts without triangles, which come last. Their material is "hides".
void AddHouses(Skyline& skyline, const MeshRenderer& r) {
  if (!r.IsStatic() || !r.levels[0].mesh) return;
  const auto& parts = r.levels[0].mesh->Parts();
  for (auto part = parts.rbegin(); part != parts.rend() && part->material == "hides"; ++part) skyline.Add(part->bounds);
}

}  // namespace

void DrawList::Add(const DrawItem& item) {
  DrawItem* last = items.empty() ? nullptr : &items.back();
  if (last && !item.renderer && last->mesh == item.mesh && last->material == item.material && last->near == item.near &&
      last->first + last->count == item.first)
    last->count += item.count;
  else
    items.push_back(item);
}

void DrawList::Add(const MeshRenderer& r, const MeshLevel& level, const Frustum& frustum, float distance) {
  const Mesh& mesh = *level.mesh;
  const auto& parts = mesh.Parts();
  const bool isPlainStatic = r.IsStatic() && !r.HasValues();
  for (size_t i = 0; i < parts.size(); ++i) {
    const MeshPart& part = parts[i];
    if (!IsDrawn(part)) continue;
    const Material* material = r.MaterialOf(level, i);
    float partDistance = distance;
    if (isPlainStatic && parts.size() > 1) {
      if (!frustum.Intersects(part.bounds) || skyline.Hides(part.bounds)) continue;
      partDistance = glm::distance(frustum.eye, part.bounds.Nearest(frustum.eye));
    }
    if (partDistance > material->farthest * DetailFactor()) continue;
    // Moving objects use the fine sun map up to this many metres, about its reach at the lowest quality.
    constexpr float fineMapReach = 100;
    const bool insideFineMap = isPlainStatic ? sun.Fine().Covers(part.bounds) : distance < fineMapReach;
    // Ground at the edge of the fine sun map is drawn twice: clipped to that map, and then whole with the coarse one.
    const bool onFineMapEdge = !insideFineMap && isPlainStatic && material->ground && sun.Fine().Touches(part.bounds);
    for (const bool near : {true, false})
      if (onFineMapEdge || near == insideFineMap)
        Add({material, &mesh, isPlainStatic ? nullptr : &r, part.first, part.count, partDistance, near});
  }
}

void DrawList::Collect(const Frustum& frustum, uint32_t layers, int coarser) {
  items.clear();
  seen.clear();
  skyline.Begin(frustum);
  for (const MeshRenderer* r : MeshRenderer::All()) {
    if (!r->SeenBy(frustum, layers)) continue;
    seen.push_back(r);
    AddHouses(skyline, *r);
  }
  skyline.Join();
  for (const MeshRenderer* r : seen) {
    const Bounds& box = r->WorldBounds();
    if (skyline.Hides(box)) continue;
    ++View::last.renderers;
    const float distance = glm::distance(frustum.eye, box.Nearest(frustum.eye));
    for (size_t level = 0; level < r->levels.size(); ++level)
      if (r->Shows(level, distance / DetailFactor(), coarser)) Add(*r, r->levels[level], frustum, distance);
  }
  // MeshPainter::Draw() merges successive items that are alike, so what it compares comes before the distance.
  std::ranges::sort(items, {}, [](const DrawItem& item) {
    return std::tuple(item.material->order, item.material, !item.near, item.renderer != nullptr,
                      item.renderer ? item.mesh : nullptr, item.renderer ? item.first : 0, item.distance);
  });
}

}  // namespace engine
