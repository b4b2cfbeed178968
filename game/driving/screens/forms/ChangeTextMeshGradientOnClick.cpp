#include "game/driving/screens/forms/ChangeTextMeshGradientOnClick.h"

REGISTER(ChangeTextMeshGradientOnClick)

void ChangeTextMeshGradientOnClick::OnStart() {
  textMesh = Get<Text>();
  if (!textMesh) return;
  originalTop = textMesh->colour;
  originalBottom = textMesh->lower;
}
void ChangeTextMeshGradientOnClick::changeGradientColour() {
  if (!textMesh) return;
  textMesh->colour = topColour;
  textMesh->lower = bottomColour;
}
void ChangeTextMeshGradientOnClick::originalGradientColour() {
  if (!textMesh) return;
  textMesh->colour = originalTop;
  textMesh->lower = originalBottom;
}
