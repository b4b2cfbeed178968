#include "game/driving/city/quality/CityCulling.h"

#include "engine/base/Format.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/Transform.h"
#include "game/driving/city/quality/DistantCameraHider.h"

namespace Qv::City {

// One band for each size class of ClassifyRadius.
void CityQualityCulling::FillBands(const CityQualityBudget& budget, CityBands& bands) {
  bands[0] = budget.smallPropDistance;
  bands[1] = std::max(bands[0], budget.environmentDetailDistance);
  bands[2] = std::max(bands[1], budget.buildingRange);
}

uint8_t CityQualityCulling::ClassifyRadius(float radius) {
  constexpr float small = 2.5f, medium = 12;  // metres
  if (radius < small) return 0;
  return radius < medium ? 1 : 2;
}

int CityQualityCulling::BandForDistance(float distance, const CityBands& bands) {
  return int(std::ranges::find_if(bands, [&](float band) { return band > distance; }) - bands.begin());
}

bool CityQualityGameplay::IsCullerRoot(const SceneObject& object) { return object.Get<Utils::DistantCameraHider>(); }

// Lists the components that don't count as behaviour. If another one only changes how an object looks, add it here.
// Otherwise objects with it are drawn as far away as a building.
bool CityQualityGameplay::IsVisualOnly(const Component& behaviour) {
  return dynamic_cast<const ICityRendererOwner*>(&behaviour) ||
         dynamic_cast<const Utils::DistantCameraHider*>(&behaviour) || dynamic_cast<const Transform*>(&behaviour) ||
         dynamic_cast<const MeshRenderer*>(&behaviour) || dynamic_cast<const Collider*>(&behaviour) ||
         dynamic_cast<const RigidBody*>(&behaviour);
}

bool CityQualityGameplay::HasGameplayBehaviour(const SceneObject& object) {
  return std::ranges::any_of(object.Components(), [](const auto& c) { return c->Alive() && !IsVisualOnly(*c); });
}

CityGameplayRole CityQualityGameplay::ColliderRole(const SceneObject& object) {
  CityGameplayRole role = CityGameplayRole::None;
  for (const auto& component : object.Components()) {
    const Collider* collider = As<Collider>(component.get());
    if (!collider || !collider->Alive() || !collider->Enabled()) continue;
    if (collider->isTrigger) return CityGameplayRole::Trigger;
    role = CityGameplayRole::Obstacle;
  }
  return role;
}

CityGameplayRole CityQualityGameplay::ClassifyObject(const SceneObject& object) {
  const CityGameplayRole collider = ColliderRole(object);
  if (collider == CityGameplayRole::Trigger) return collider;
  if (object.Get<RigidBody>()) return CityGameplayRole::Dynamic;
  if (HasGameplayBehaviour(object)) return CityGameplayRole::Scripted;
  return object.tag.empty() || object.tag == "Untagged" ? collider : CityGameplayRole::Tagged;
}

// Recognises objects on the road without a collider or script by words in their names, one of which is misspelled.
bool CityQualityGameplay::IsNamedRoadObject(std::string name) {
  return ContainsAny(LowerCase(std::move(name)),
                     {"roadblocker", "roadmarker", "roadworksign", "blockfance", "barrier", "trafficcone"});
}

// Returns the first role found on the object, its children, its parent, its siblings and its grandparent, in this
// order. An object with a DistantCameraHider doesn't count as a parent.
CityGameplayRole CityQualityGameplay::Classify(const MeshRenderer* renderer) {
  constexpr size_t maxParts = 8;  // a parent with more children isn't a single object
  if (!renderer) return CityGameplayRole::None;
  const SceneObject &object = *renderer->object, *parent = object.Parent();
  CityGameplayRole role = ClassifyObject(object);
  const auto orElse = [&](auto&& next) {
    if (role == CityGameplayRole::None) role = next();
  };
  for (const SceneObject* child : object.Children()) orElse([&] { return ColliderRole(*child); });
  if (parent && !IsCullerRoot(*parent)) {
    orElse([&] { return ClassifyObject(*parent); });
    if (parent->Children().size() <= maxParts)
      for (const SceneObject* sibling : parent->Children())
        if (sibling != &object) orElse([&] { return ColliderRole(*sibling); });
    if (const SceneObject* grandparent = parent->Parent(); grandparent && !IsCullerRoot(*grandparent))
      orElse([&] { return ColliderRole(*grandparent); });
  }
  if (role == CityGameplayRole::None && IsNamedRoadObject(object.name)) return CityGameplayRole::NamedRoadObject;
  return role;
}

}  // namespace Qv::City
