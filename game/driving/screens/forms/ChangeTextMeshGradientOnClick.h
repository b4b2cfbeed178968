#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// Changes the colour gradient of the text on this object, and restores it. Not used so far.
class ChangeTextMeshGradientOnClick : public Component {
 public:
  Tint topColour, bottomColour;
  void changeGradientColour();
  void originalGradientColour();
  void OnStart() override;
  MEMBERS(ChangeTextMeshGradientOnClick, Component, topColour, bottomColour, changeGradientColour,
          originalGradientColour)

 private:
  Ref<Text> textMesh;
  Tint originalTop;
  std::optional<Tint> originalBottom;
};
