#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/menus/RewardPopup.h"

REGISTER(RewardPopupPlayerCard)

void RewardPopupPlayerCard::OnCreate() { startScale = transform->Scale(); }

void RewardPopupPlayerCard::SetPlayerCard(const PlayerInfoStatic* playerInfo, int count, float delayScale,
                                          bool upgraded) {
  if (tile) {
    tile->Initialize(playerInfo, {.hideProgress = true, .hideBanner = true});
    // Hides the badge. The tile must forget it, too, or it would show it again.
    if (!playerInfo->WasJustUnlocked(count)) ShowPart(std::exchange(tile->newCardBadge, {}), false);
  }
  const std::string sign = upgraded ? "<sprite=0>" : "x";
  ShowPart(countPlate, count >= 1);
  SetText(cardCount, count >= 1 ? sign + std::to_string(count) : "");
  Scale(delayScale);
}

void RewardPopupPlayerCard::Scale(float delayScale) {
  StopRoutines();
  Run(PopIn(delayScale));
}

Routine RewardPopupPlayerCard::PopIn(float delayScale) {
  transform->SetScale(vec3(0));
  co_await Seconds(delayScale);
  for (float elapsed = 0; elapsed < scaleLength; elapsed += Time::delta) {
    transform->SetScale(startScale * scaleCurve.At(elapsed / scaleLength));
    co_await NextFrame{};
  }
  transform->SetScale(startScale);
}
