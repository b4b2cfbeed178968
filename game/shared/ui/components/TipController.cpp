#include "game/shared/ui/components/TipController.h"

REGISTER(TipController)

void TipController::Show(int tip, bool visible) const {
  if (const auto& shown = tips[tip]) shown->SetActive(visible);
}

void TipController::OnStart() {
  if (tips.empty()) return;
  currentTip = Random::Range(0, int(tips.size()));
  for (int i = 0; i < int(tips.size()); ++i) Show(i, i == currentTip);
}

void TipController::Turn(int step) {
  const int count = int(tips.size());
  if (count == 0) return;
  Show(currentTip, false);
  currentTip = (currentTip + step + count) % count;
  Show(currentTip, true);
}
