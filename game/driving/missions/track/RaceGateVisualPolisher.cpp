#include "game/driving/missions/track/RaceGateVisualPolisher.h"

#include <glm/gtx/quaternion.hpp>

#include "engine/draw/Sprites.h"
#include "engine/physics/Physics.h"
#include "game/driving/missions/track/GateMaterials.h"
#include "game/driving/missions/track/GoalLine.h"
#include "game/driving/missions/track/StartingGate.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

namespace {

constexpr const char* stripeName = "RaceGate_GroundStripe";
constexpr const char* topRail = "RaceGate_LedRail_Top";
constexpr size_t lampParts = 4;  // housing, red, amber, green, in the order of Dressing::Lamps()

constexpr float aboveGround = 0.028f;     // metres between the road and the paint on it
constexpr float minGroundNormal = 0.65f;  // smallest `normal.y` of a surface that counts as ground
// Some courses have a start line in their own model. If the stripe would be close to that line, it is left out.
constexpr float usualLineDepth = 5;  // metres along the road from the gate to that line
constexpr float nearLine = 6;        // metres between the two that count as close
constexpr float startStripeWidth = 25, startStripeDepth = 1.45f, finishStripeDepth = 1.85f;  // metres

struct Ground {
  vec3 point{0}, normal{0, 1, 0};
};

bool StartsWithAny(const std::string& name, std::initializer_list<const char*> stems) {
  return std::any_of(stems.begin(), stems.end(), [&](const char* stem) { return name.starts_with(stem); });
}

// Parts of a gate are recognised by their names. GateParts() in tools/city/main.cpp creates a banner and "Lights"; the
// other names below are for gates with more parts, of which there are none so far.
bool IsBanner(const std::string& name) { return StartsWithAny(name, {"Banner_Start", "Banner_Finish"}); }

bool IsHardware(const SceneObject& part) {
  if (StartsWithAny(part.name, {"Banner_Border", "Banner_Pins", "H40V_", "Truss_"})) return true;
  if (part.name == "LightPole" || part.name == "LightsFixture") return true;
  for (const SceneObject* parent = part.Parent(); parent; parent = parent->Parent())
    if (parent->name == "Truss" || parent->name == "StartLights") return true;
  return false;
}

const Mesh* MeshOf(const MeshRenderer& part) { return part.levels.empty() ? nullptr : part.levels[0].mesh.get(); }

void SetMaterial(MeshRenderer& part, const GateMaterials::Shared& material) {
  const Mesh* mesh = MeshOf(part);
  part.materials.assign(mesh ? std::max(mesh->Parts().size(), size_t(1)) : 1, material);
}

void ReskinBanner(MeshRenderer& banner) {
  const Mesh* mesh = MeshOf(banner);
  if (!mesh || mesh->Parts().empty()) return;
  const Material* original = banner.MaterialOf(banner.levels[0], 0);
  if (!original->texture) return;
  SetMaterial(banner, GateMaterials::Banner(original->texture));
  banner.castsShadow = false;
}

// Adds rails above and below the banner, deep enough to enclose its truss.
void AddRails(MeshRenderer& banner, const GateMaterials::Shared& light, std::vector<Ref<MeshRenderer>>& rails) {
  const Mesh* mesh = MeshOf(banner);
  if (!mesh || banner.object->Child(topRail)) return;
  const Bounds& box = mesh->GetBounds();
  const vec3 size = box.Size();
  if (size.x < 0.2f || size.y < 0.1f) return;
  const float thickness = std::max(size.y * 0.055f, 0.08f);
  for (const float side : {-1.f, 1.f}) {
    SceneObject* rail = new SceneObject(side < 0 ? "RaceGate_LedRail_Bottom" : topRail, banner.object);
    rail->transform->SetPosition(box.Centre() + vec3(0, side * (size.y / 2 + 0.45f * thickness), 0));
    rail->transform->SetScale({size.x * 0.995f, thickness, std::max(size.z + 0.08f, 0.1f)});
    MeshRenderer* renderer = rail->Add<MeshRenderer>();
    renderer->SetMesh(GateMaterials::All().unitBox);
    renderer->castsShadow = false;
    SetMaterial(*renderer, light);
    rails.push_back(renderer);
  }
}

// Finds the road above or below a position, ignoring the gate itself, cars and other movable objects.
std::optional<Ground> TryFindGround(vec3 location, const SceneObject& gate) {
  constexpr float from = 10;    // metres above the position, where the ray starts
  constexpr float length = 20;  // metres
  Hit hits[32];
  const int found = Physics::RayAll(location + vec3(0, from, 0), {0, -1, 0}, length, hits);
  for (const Hit& hit : std::span(hits, size_t(found))) {
    if (!hit.collider || hit.normal.y < minGroundNormal || hit.collider->Body()) continue;
    if (Within(hit.collider->object, &gate) || hit.collider->object->GetInParents<VKX_CarControllerV3>()) continue;
    return Ground{hit.point, hit.normal};
  }
  return {};
}

bool TryPlaceGroundCheckeredStripe(SceneObject& root, vec3 localFocus, float width, float depth,
                                   const GateMaterials::Shared& material) {
  const auto ground = TryFindGround(root.transform->ToWorld(localFocus), root);
  if (!ground) return false;
  const auto alongGround = [&](vec3 direction) {
    return direction - ground->normal * glm::dot(direction, ground->normal);
  };
  vec3 ahead = alongGround(root.transform->Forward());
  if (glm::dot(ahead, ahead) < 0.001f) ahead = alongGround({0, 0, 1});  // the gate faces straight up or down
  SceneObject* stripe = new SceneObject(stripeName, &root);
  stripe->transform->SetWorldPose(ground->point + ground->normal * aboveGround, LookRotation(ahead, ground->normal));
  stripe->transform->SetScale({width, 1, depth});
  MeshRenderer* renderer = stripe->Add<MeshRenderer>();
  renderer->SetMesh(GateMaterials::All().unitGroundQuad);
  renderer->castsShadow = false;
  SetMaterial(*renderer, material);
  return true;
}

void SnapToGround(MeshRenderer& line, const SceneObject& gate) {
  const Mesh* mesh = MeshOf(line);
  if (!mesh) return;
  Transform& location = *line.transform;
  const vec3 middle = mesh->GetBounds().Centre();
  const auto ground = TryFindGround(location.ToWorld(middle), gate);
  if (!ground) return;
  location.SetWorldRotation(glm::rotation(location.Up(), ground->normal) * location.WorldRotation());
  location.SetWorldPosition(location.WorldPosition() + ground->point + ground->normal * aboveGround -
                            location.ToWorld(middle));
  line.castsShadow = false;
}

vec3 StripeCentreOf(const SceneObject& gate) {
  const BoxCollider* box = gate.Get<BoxCollider>();
  return box ? vec3(box->centre.x, 0, box->centre.z) : vec3(0);
}

// Tones down large, motionless lights above a finish, which would be too much next to the rails.
void TameParticles(SceneObject& gate) {
  constexpr float hugeSize = 7.5f;         // metres
  constexpr float motionlessSpeed = 0.1f;  // m/s
  for (ParticleSystem* effect : gate.AllInChildren<ParticleSystem>(Inactive::Include)) {
    const SceneObject* parent = effect->object->Parent();
    if (parent && parent->name == "GoalParticleContainer") continue;
    const bool isUniform = effect->speed.x == effect->speed.y && effect->size.x == effect->size.y;
    if (!isUniform || effect->size.x < hugeSize || effect->speed.x > motionlessSpeed) continue;
    effect->life = vec2(1.6f);
    effect->speed = vec2(2.6f);
    effect->size = vec2(0.42f);
    effect->colour = {1, 0.84f, 0.32f, 0.88f};
    effect->most = std::min(effect->most, 28);
    effect->rate = std::min(effect->rate, 12.f);
  }
}

// Materials of the lamps and rails during a phase of the start
struct GateLook {
  const GateMaterials::Set& lamps;
  const GateMaterials::Shared& rails;
};
GateLook LookOf(RaceGateVisualPolisher::SignalPhase phase) {
  using enum RaceGateVisualPolisher::SignalPhase;
  const GateMaterials& shared = GateMaterials::All();
  switch (phase) {
    case Idle:
      break;
    case Count3:
      return {shared.lightsCount3, shared.ledRed};
    case Count2:
      return {shared.lightsCount2, shared.ledAmber};
    case Count1:
      return {shared.lightsCount1, shared.ledAmber};
    case Go:
      return {shared.lightsGo, shared.ledIdle};
  }
  return {shared.lightsIdle, shared.ledIdle};
}

template <class Use>
void EachPart(SceneObject& gate, Use&& use) {
  for (MeshRenderer* part : gate.AllInChildren<MeshRenderer>(Inactive::Include))
    if (!part->object->name.starts_with("RaceGate_")) use(*part, part->object->name);
}

}  // namespace

std::shared_ptr<RaceGateVisualPolisher::StartGateHandle> RaceGateVisualPolisher::PolishStartGate(StartingGate* gate) {
  if (!gate) return {};
  const GateMaterials& shared = GateMaterials::All();
  auto handle = std::make_shared<StartGateHandle>();
  EachPart(*gate->object, [&](MeshRenderer& part, const std::string& name) {
    const Mesh* mesh = MeshOf(part);
    if (name == "Lights" && mesh && mesh->Parts().size() >= lampParts) {
      part.materials = shared.lightsIdle;
      handle->LightMeshes.push_back(&part);
    } else if (IsBanner(name)) {
      ReskinBanner(part);
      if (part.object->Active()) AddRails(part, shared.ledIdle, handle->LedRails);
    } else if (name == "StartingLine" || name.starts_with("StartLine")) {
      handle->GroundLines.push_back(&part);
    } else if (IsHardware(*part.object)) {
      SetMaterial(part, shared.gunmetal);
    }
  });
  handle->HasExistingGroundLine = !handle->GroundLines.empty();
  EnsureStartGroundStripe(gate, handle);
  return handle;
}

void RaceGateVisualPolisher::EnsureStartGroundStripe(StartingGate* gate,
                                                     const std::shared_ptr<StartGateHandle>& handle) {
  if (!gate || !handle) return;
  for (const auto& line : handle->GroundLines)
    if (line) SnapToGround(*line, *gate->object);
  if (handle->PlacedGroundStripe) return;
  const vec3 stripeCentre = StripeCentreOf(*gate->object);
  const bool hasNearbyLine = handle->HasExistingGroundLine && std::abs(stripeCentre.z - usualLineDepth) <= nearLine;
  const bool needsNoStripe = hasNearbyLine || gate->object->Child(stripeName);
  handle->PlacedGroundStripe =
      needsNoStripe || TryPlaceGroundCheckeredStripe(*gate->object, stripeCentre, startStripeWidth, startStripeDepth,
                                                     GateMaterials::All().startStripe);
}

void RaceGateVisualPolisher::SetStartGatePhase(const std::shared_ptr<StartGateHandle>& handle, SignalPhase phase) {
  if (!handle) return;
  const auto& [lamps, rails] = LookOf(phase);
  for (const auto& light : handle->LightMeshes)
    if (light) light->materials = lamps;
  for (const auto& rail : handle->LedRails)
    if (rail) SetMaterial(*rail, rails);
}

std::shared_ptr<RaceGateVisualPolisher::FinishGateHandle> RaceGateVisualPolisher::PolishFinishGate(GoalLine* goalLine) {
  if (!goalLine) return {};
  const GateMaterials& shared = GateMaterials::All();
  auto handle = std::make_shared<FinishGateHandle>();
  EachPart(*goalLine->object, [&](MeshRenderer& part, const std::string& name) {
    if (IsBanner(name)) {
      ReskinBanner(part);
      if (part.object->Active()) AddRails(part, shared.ledGold, handle->LedRails);
    } else if (IsHardware(*part.object)) {
      SetMaterial(part, shared.gunmetal);
    }
  });
  TameParticles(*goalLine->object);
  EnsureFinishGroundStripe(goalLine, handle);
  return handle;
}

void RaceGateVisualPolisher::EnsureFinishGroundStripe(GoalLine* goalLine,
                                                      const std::shared_ptr<FinishGateHandle>& handle) {
  if (!goalLine || !handle || handle->PlacedGroundStripe) return;
  SceneObject& root = *goalLine->object;
  handle->PlacedGroundStripe =
      root.Child(stripeName) || TryPlaceGroundCheckeredStripe(root, StripeCentreOf(root), goalLine->stripeWidth,
                                                              finishStripeDepth, GateMaterials::All().finishStripe);
}

void RaceGateVisualPolisher::SetFinishGateFlash(const std::shared_ptr<FinishGateHandle>& handle, bool flash) {
  if (!handle) return;
  const GateMaterials& shared = GateMaterials::All();
  for (const auto& rail : handle->LedRails)
    if (rail) SetMaterial(*rail, flash ? shared.ledFlash : shared.ledGold);
}

// A chequered band between two bright borders, fading out at its edges.
Picture RaceGateVisualPolisher::StripePicture(bool finish) {
  constexpr int width = 512, height = 64, columns = 30;
  constexpr float border = 0.13f;  // fraction of the height
  struct Paint {
    uint8_t r, g, b;
    float alpha;
  };
  constexpr Paint gold{250, 198, 56, 245}, white{232, 232, 232, 240}, dark{24, 28, 36, 232}, light{246, 248, 252, 242};
  const Paint& rim = finish ? gold : white;
  const int rows = finish ? 3 : 2;
  Picture picture(width, height);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      const float v = (float(y) + 0.5f) / height, u = (float(x) + 0.5f) / width;
      const float fade = Clamp01(std::min(v, 1 - v) / 0.08f) * Clamp01(std::min(u, 1 - u) / 0.05f);
      const int row = std::clamp(int((v - border) / (1 - 2 * border) * float(rows)), 0, rows - 1);
      const int column = std::clamp(int(u * columns), 0, columns - 1);
      const bool edge = v < border || v > 1 - border;
      const Paint& square = (column + row) % 2 ? dark : light;
      const Paint& paint = edge ? rim : square;
      uint8_t* pixel = picture.At(x, y);
      pixel[0] = paint.r;
      pixel[1] = paint.g;
      pixel[2] = paint.b;
      pixel[3] = uint8_t(std::nearbyint(paint.alpha * fade));  // rounds halves to even
    }
  return picture;
}
