#pragma once
#include "engine/draw/MeshRenderer.h"

// The materials and meshes that all race gates share, created on first use.
struct GateMaterials {
  using Shared = std::shared_ptr<engine::Material>;
  using Set = std::vector<Shared>;

  std::shared_ptr<engine::Mesh> unitBox, unitGroundQuad;
  Shared gunmetal, ledIdle, ledRed, ledAmber, ledGold, ledFlash, startStripe, finishStripe;
  Set lightsIdle, lightsCount3, lightsCount2, lightsCount1, lightsGo;  // housing, then red, amber and green lamp

  static const GateMaterials& All();
  static Shared Banner(const std::shared_ptr<engine::Texture>& texture);
};
