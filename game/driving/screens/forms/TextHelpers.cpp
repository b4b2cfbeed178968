#include "game/driving/screens/forms/TextHelpers.h"

#include "engine/platform/OpenAddress.h"

REGISTER(ChangeTextMeshGradientOnClick)
REGISTER(AnimatorRandomize)
REGISTER(AnimatorSpeedAdjust)

namespace standardmodules::Scripts {

REGISTER(TMProLinkHandler)

void TMProLinkHandler::OnClick(const PointerEvent& event) {
  const Text* text = canvasForThisText ? Get<Text>() : nullptr;
  if (!text) return;
  if (const std::string address = text->LinkAt(event.position); !address.empty()) OpenAddress(address);
}

}  // namespace standardmodules::Scripts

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

void AnimatorRandomize::OnStart() {
  if (Animator* clips = Get<Animator>()) clips->SetNumber("speedModifier", Random::Range(0.85f, 1.25f));
}
void AnimatorSpeedAdjust::OnStart() {
  if (Animator* clips = Get<Animator>()) clips->SetNumber("speedModifier", timeAdjust * speedModifier);
}
