#include "game/shared/shop/ads/popups/MarketingDebug.h"

#include "engine/assets/MeshBuilder.h"
#include "engine/draw/MeshRenderer.h"
#include "engine/interface/Image.h"
#include "engine/platform/Preferences.h"

REGISTER(MarketingDebug)

void MarketingDebug::CreateDebugBG(Colour color, const std::string& colorName) {
  Log("[MarketingDebug] {}", colorName);
  if (currentDebugBG) Destroy(currentDebugBG.Get());
  is3DBackground ? CreateInScene(color) : CreateBehindInterface(color);
}

void MarketingDebug::HideObjects() { ShowParts(disableObjects, false); }

void MarketingDebug::CreateBehindInterface(Colour color) {
  if (!DebugBGParent) return LogWarning("DebugBGParent is not assigned.");
  HideObjects();
  SceneObject* background = new SceneObject("DebugBG", DebugBGParent.Get());
  background->Add<Image>()->colour = Tint{color};
  static_cast<Rect&>(*background->transform).SetStretch(true);
  currentDebugBG = background;
}

void MarketingDebug::CreateInScene(Colour color) {
  const bool placed = customPosition != vec3(0) || customRotation != vec3(0) || customScale != vec3(0);
  if (!placed && !referenceTransform)
    return LogWarning(
        "No transform assigned for 3D background (set either customPosition/customRotation/customScale or "
        "referenceTransform).");
  HideObjects();
  MeshBuilder plane;
  plane.Quad({-0.5f, -0.5f, 0}, {0.5f, -0.5f, 0}, {0.5f, 0.5f, 0}, {-0.5f, 0.5f, 0}, {0, 0, -1});
  MeshData data;
  AddPart(data, plane, "solid");
  const auto material = std::make_shared<Material>();
  material->shader = "plain";
  material->defines = "GLOWS";
  material->twoSided = true;
  material->order = sortOrder;
  material->colour = color;

  SceneObject* background = new SceneObject("DebugBG");
  if (DebugBGParent) background->SetParent(DebugBGParent.Get(), false);
  MeshRenderer* renderer = background->Add<MeshRenderer>();
  renderer->SetMesh(std::make_shared<Mesh>(std::move(data)));
  renderer->materials = {material};
  Transform& placement = *background->transform;
  if (referenceTransform) {
    placement.SetWorldPose(referenceTransform->WorldPosition(), referenceTransform->WorldRotation());
    placement.SetScale(referenceTransform->Scale());
  }
  if (customPosition != vec3(0)) placement.SetWorldPosition(customPosition);
  if (customRotation != vec3(0)) placement.SetWorldRotation(FromEuler(customRotation));
  if (customScale != vec3(0)) placement.SetScale(customScale);
  currentDebugBG = background;
}

void MarketingDebug::ClearPlayerPrefs() {
  Log("Clearing PlayerPrefs");
  Preferences::DeleteAll();
}
