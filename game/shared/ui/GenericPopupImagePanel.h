#pragma once
#include "game/Game.h"

// Shows one of the pictures that a PopupMessage can have.
class GenericPopupImagePanel : public Component {
 public:
  enum class Imagetype {
    None = -1,
    Tier2LineUp,
    SaleArtA,
    GrandBoss,
    Tier3LineUp,
    SaleArtB,
    Tier4LineUp,
    eTruckSale,
    Tier5LineUp,
    HotrodSale,
    Tier6LineUp,
    SaleArtC,
    GuideA,
    GrandSale,
    GuideB,
    AppIcon,
    TutorialGarage,
    TutorialFloorJump,
    TutorialBonusParts,
    TutorialCrates
  };

  std::vector<Ref<SceneObject>> images;  // by Imagetype
  Imagetype imagetype = Imagetype::None;

  void SetActive(bool isActive, Imagetype type);
  void Reset();
  void OnDisable() override { Reset(); }
  MEMBERS(GenericPopupImagePanel, Component, images)

 private:
  SceneObject* CurrentImage() const;
};
