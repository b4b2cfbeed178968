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
  SceneObject* ground = new SceneObject("DebugBG", DebugBGParent.Get());
  ground->Add<Image>()->colour = Tint{color};
  static_cast<Rect&>(*ground->transform).SetStretch(true);
  currentDebugBG = ground;
}

void MarketingDebug::CreateInScene(Colour color) {
  const bool placed = customPosition != vec3(0) || customRotation != vec3(0) || customScale != vec3(0);
  if (!placed && !referenceTransform)
    return LogWarning(
        "No transform assigned for 3D background (set either customPosition/customRotation/customScale or "
        "referenceTransform).");
  HideObjects();
  MeshBuilder sheet;
  sheet.Quad({-0.5f, -0.5f, 0}, {0.5f, -0.5f, 0}, {0.5f, 0.5f, 0}, {-0.5f, 0.5f, 0}, {0, 0, -1});
  MeshData data;
  AddPart(data, sheet, "solid");
  const auto paint = std::make_shared<Material>();
  paint->shader = "plain";
  paint->defines = "GLOWS";
  paint->twoSided = true;
  paint->order = sortOrder;
  paint->colour = color;

  SceneObject* ground = new SceneObject("DebugBG");
  if (DebugBGParent) ground->SetParent(DebugBGParent.Get(), false);
  MeshRenderer* shown = ground->Add<MeshRenderer>();
  shown->SetMesh(std::make_shared<Mesh>(std::move(data)));
  shown->materials = {paint};
  const Transform* reference = referenceTransform.Get();
  if (customPosition != vec3(0) || reference)
    ground->transform->SetWorldPosition(customPosition != vec3(0) ? customPosition : reference->WorldPosition());
  if (customRotation != vec3(0) || reference)
    ground->transform->SetWorldRotation(customRotation != vec3(0) ? FromEuler(customRotation)
                                                                  : reference->WorldRotation());
  if (customScale != vec3(0) || reference)
    ground->transform->SetScale(customScale != vec3(0) ? customScale : reference->Scale());
  currentDebugBG = ground;
}

void MarketingDebug::ClearPlayerPrefs() {
  Log("Clearing PlayerPrefs");
  Preferences::DeleteAll();
}
