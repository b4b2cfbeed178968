#pragma once
#include "game/Game.h"

// Shows a plain coloured background, for screenshots from which the background will be removed.
class MarketingDebug : public Component {
 public:
  std::vector<Ref<SceneObject>> disableObjects;  // hidden when a background is shown
  Ref<SceneObject> DebugBGParent;
  bool is3DBackground = false;  // a plane in the scene instead of an image behind the UI
  Ref<Transform> referenceTransform;
  vec3 customPosition{0}, customRotation{0}, customScale{0};  // replace those of the reference unless they are 0
  int sortOrder = 0;
  Ref<SceneObject> currentDebugBG;

  void ShowBlueDebugBG() { CreateDebugBG({0, 30 / 255.f, 1, 1}, "blue"); }
  void ShowGreenDebugBG() { CreateDebugBG({0, 1, 18 / 255.f, 1}, "green"); }
  void ShowPurpleDebugBG() { CreateDebugBG({1, 0, 246 / 255.f, 1}, "purple"); }
  void ShowYellowDebugBG() { CreateDebugBG({1, 240 / 255.f, 0, 1}, "yellow"); }
  void CreateDebugBG(Colour color, const std::string& colorName);
  void ClearPlayerPrefs();
  MEMBERS(MarketingDebug, Component, disableObjects, DebugBGParent, is3DBackground, referenceTransform, customPosition,
          customRotation, customScale, sortOrder, ShowBlueDebugBG, ShowGreenDebugBG, ShowPurpleDebugBG,
          ShowYellowDebugBG, ClearPlayerPrefs)

 private:
  void CreateBehindInterface(Colour color);
  void CreateInScene(Colour color);
  void HideObjects();
};
