#pragma once
#include "game/Game.h"

// Hides all meshes below it, which only mark positions. Not used so far.
class DisableChildRenderers : public Component {
 public:
  void DisableAllRenderers();
  void EnableAllRenderers();
  void DestroyAllRenderingComponents();
  void OnStart() override { DisableAllRenderers(); }
  MEMBERS(DisableChildRenderers, Component, DisableAllRenderers, EnableAllRenderers, DestroyAllRenderingComponents)

 private:
  int SwitchRenderers(bool on);
};
