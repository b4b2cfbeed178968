#include "engine/interface/Rect.h"

namespace engine {

REGISTER(Rect)

Rect* Rect::Of(const SceneObject* object) {
  return object && object->transform->GetType().isUI ? static_cast<Rect*>(object->transform) : nullptr;
}

const Rect* Rect::ParentRect() const { return object ? Of(object->Parent()) : nullptr; }

void Rect::Change(vec2& member, vec2 value) {
  if (member == value) return;
  member = value;
  Invalidate();
}

void Rect::Reshape(vec2& member, vec2 value) {
  if (member == value) return;
  InvalidateReach();
  Change(member, value);
}

// The size of everything below may depend on this rectangle.
void Rect::InvalidateReach() {
  object->Visit([](SceneObject& o) {
    Rect* rect = Of(&o);
    if (rect) rect->reachValid = false;
    return rect != nullptr;
  });
}

void Rect::Changed() {
  const Rect* parent = ParentRect();
  if (parent != lastParent) InvalidateReach();
  lastParent = parent;
  for (; parent && parent->reachValid; parent = parent->ParentRect()) parent->reachValid = false;
}

Box Box::Through(const mat4& matrix) const {
  Box around;
  for (const vec2 corner : {low, high, vec2(low.x, high.y), vec2(high.x, low.y)})
    around.Add(vec2(matrix[0]) * corner.x + vec2(matrix[1]) * corner.y + vec2(matrix[3]));
  return around;
}

const Box& Rect::Reach() const {
  if (reachValid) return reach;
  reach = {Low(), Low() + Extent()};
  for (const SceneObject* child : object->Children())
    if (const Rect* rect = Of(child)) {
      const Box part = rect->Reach().Through(rect->LocalMatrix());
      reach.Add(part.low);
      reach.Add(part.high);
    }
  reachValid = true;
  return reach;
}

void Rect::SetStretch(bool on) {
  if (!on) return;
  SetAnchorMin(vec2(0));
  SetAnchorMax(vec2(1));
  SetSize(vec2(0));
  SetAt(vec2(0));
}

void Rect::SetAnchor(vec2 v) {
  SetAnchorMin(v);
  SetAnchorMax(v);
  SetPivot(v);
}

vec4 Rect::Inset() const {
  const vec2 low = anchoredPosition - sizeDelta * pivot, high = anchoredPosition + sizeDelta * (vec2(1) - pivot);
  return {low.x, low.y, -high.x, -high.y};
}

void Rect::SetInset(vec4 inset) {
  SetSize({-inset.x - inset.z, -inset.y - inset.w});
  SetAt(vec2(inset.x, inset.y) + sizeDelta * pivot);
}

vec2 Rect::Extent() const {
  const Rect* parent = ParentRect();
  return parent ? parent->Extent() * (anchorMax - anchorMin) + sizeDelta : sizeDelta;
}

vec2 Rect::AnchorPoint(const Rect& parent) const {
  return parent.Low() + parent.Extent() * glm::mix(anchorMin, anchorMax, pivot);
}

void Rect::UpdateLayout() const {
  if (const Rect* parent = ParentRect())
    const_cast<Rect*>(this)->position = vec3(AnchorPoint(*parent) + anchoredPosition, position.z);
}

void Rect::Moved() {
  if (const Rect* parent = ParentRect()) anchoredPosition = vec2(position) - AnchorPoint(*parent);
}

vec2 Rect::Middle() const { return vec2(ToWorld(vec3(Low() + Extent() * 0.5f, 0))); }

void Rect::Corners(vec3 (&corners)[4]) const {
  const vec2 low = Low(), high = low + Extent();
  corners[0] = ToWorld(vec3(low, 0));
  corners[1] = ToWorld({high.x, low.y, 0});
  corners[2] = ToWorld(vec3(high, 0));
  corners[3] = ToWorld({low.x, high.y, 0});
}

bool Rect::Contains(vec2 point) const {  // also works for rotated and mirrored rectangles
  vec3 c[4];
  Corners(c);
  const vec2 along(c[1] - c[0]), up(c[3] - c[0]);
  if (along.x * up.y == along.y * up.x) return false;  // such as a part that is scaled to 0
  int left = 0;
  for (int i = 0; i < 4; ++i) {
    const vec2 a(c[i]), b(c[(i + 1) % 4]), e = b - a, p = point - a;
    if (e.x * p.y - e.y * p.x >= 0) ++left;
  }
  return left == 4 || left == 0;  // the point is on the same side of all edges
}

}  // namespace engine
