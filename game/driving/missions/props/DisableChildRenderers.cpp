#include "game/driving/missions/props/DisableChildRenderers.h"

#include "engine/draw/MeshRenderer.h"

REGISTER(DisableChildRenderers)

int DisableChildRenderers::SwitchRenderers(bool on) {
  const auto renderers = object->AllInChildren<MeshRenderer>(Inactive::Include);
  for (MeshRenderer* renderer : renderers) renderer->SetEnabled(on);
  return int(renderers.size());
}

void DisableChildRenderers::DisableAllRenderers() { Log("Disabled {} Renderers", SwitchRenderers(false)); }
void DisableChildRenderers::EnableAllRenderers() { Log("Enabled {} Renderers", SwitchRenderers(true)); }
void DisableChildRenderers::DestroyAllRenderingComponents() {
  const auto renderers = object->AllInChildren<MeshRenderer>(Inactive::Include);
  for (MeshRenderer* renderer : renderers) Destroy(renderer);
  Log("Destroyed {} rendering components", renderers.size());
}
