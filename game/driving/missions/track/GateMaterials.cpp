#include "game/driving/missions/track/GateMaterials.h"

#include "engine/assets/MeshBuilder.h"
#include "game/driving/missions/track/RaceGateVisualPolisher.h"

namespace {

using Shared = GateMaterials::Shared;

constexpr int solidOrder = 32, bannerOrder = 40, stripeOrder = 66;  // draw order

Shared Lit(const char* name, Colour colour, float smoothness) {
  auto material = std::make_shared<Material>();
  material->path = name;
  material->shader = "plain";
  material->order = solidOrder;
  material->colour = colour;
  material->smoothness = smoothness;
  return material;
}

Shared Glowing(const char* name, Colour colour) {
  Shared material = Lit(name, colour, 0);
  material->defines = "GLOWS";
  material->casts = false;
  return material;
}

Shared RoadStripe(const char* name, bool finish) {
  Shared material = Lit(name, {1, 1, 1, 1}, 0.22f);
  material->defines = "PAINTED";
  material->blend = Blend::Alpha;
  material->order = stripeOrder;  // below tyre marks
  material->casts = false;
  material->texture = std::make_shared<Texture>(RaceGateVisualPolisher::StripePicture(finish));
  material->texture->mipmaps = false;
  return material;
}

std::shared_ptr<Mesh> ToMesh(const MeshBuilder& builder) {
  MeshData data;
  AddPart(data, builder, "prop");
  return std::make_shared<Mesh>(std::move(data));
}

GateMaterials Make() {
  GateMaterials materials;
  MeshBuilder box, quad;
  box.Box(vec3(-0.5f), vec3(0.5f), /*withBottom*/ true);
  quad.Quad({-0.5f, 0, -0.5f}, {-0.5f, 0, 0.5f}, {0.5f, 0, 0.5f}, {0.5f, 0, -0.5f}, {0, 1, 0}, {0, 0}, {0, 1}, {1, 1},
            {1, 0});
  materials.unitBox = ToMesh(box);
  materials.unitGroundQuad = ToMesh(quad);

  materials.gunmetal = Lit("RaceGate_Gunmetal", {0.14f, 0.16f, 0.2f, 1}, 0.52f);
  const Shared redOff = Lit("RaceGate_RedOff", {0.18f, 0.03f, 0.03f, 1}, 0.65f),
               amberOff = Lit("RaceGate_AmberOff", {0.18f, 0.12f, 0.02f, 1}, 0.65f),
               greenOff = Lit("RaceGate_GreenOff", {0.02f, 0.17f, 0.06f, 1}, 0.65f),
               redOn = Glowing("RaceGate_RedOn", {2.8f, 0.2f, 0.15f, 1}),
               amberOn = Glowing("RaceGate_AmberOn", {2.7f, 1.65f, 0.14f, 1}),
               greenOn = Glowing("RaceGate_GreenOn", {0.18f, 2.85f, 0.78f, 1});
  materials.ledIdle = Glowing("RaceGate_LedIdle", {0.85f, 0.85f, 0.85f, 1});
  materials.ledRed = Glowing("RaceGate_LedRed", {2.55f, 0.22f, 0.18f, 1});
  materials.ledAmber = Glowing("RaceGate_LedAmber", {2.55f, 1.55f, 0.16f, 1});
  materials.ledGold = Glowing("RaceGate_LedGold", {2.35f, 1.72f, 0.36f, 1});
  materials.ledFlash = Glowing("RaceGate_LedFlash", {3.6f, 3.2f, 1.8f, 1});
  materials.startStripe = RoadStripe("RaceGate_StartRoadStripe", /*finish*/ false);
  materials.finishStripe = RoadStripe("RaceGate_FinishRoadStripe", /*finish*/ true);

  // In the order in which Dressing::Lamps() of tools/city builds the parts.
  materials.lightsIdle = {materials.gunmetal, redOff, amberOff, greenOff};
  materials.lightsCount3 = {materials.gunmetal, redOn, amberOff, greenOff};
  materials.lightsCount2 = {materials.gunmetal, redOn, amberOn, greenOff};
  materials.lightsCount1 = {materials.gunmetal, redOff, amberOn, greenOff};
  materials.lightsGo = {materials.gunmetal, redOff, amberOff, greenOn};
  return materials;
}

}  // namespace

const GateMaterials& GateMaterials::All() {
  static const GateMaterials materials = Make();
  return materials;
}

// One material for each picture.
GateMaterials::Shared GateMaterials::Banner(const std::shared_ptr<Texture>& texture) {
  static std::map<const Texture*, Shared> banners;
  Shared& material = banners[texture.get()];
  if (material) return material;
  material = std::make_shared<Material>();
  material->path = "RaceGate_Banner_URP";
  material->shader = "sign";
  material->order = bannerOrder;
  material->casts = false;
  material->texture = texture;
  material->smoothness = 0.32f;
  return material;
}
