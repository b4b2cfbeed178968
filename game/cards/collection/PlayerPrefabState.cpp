#include "engine/motion/Tween.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/shared/core/audio/AudioManager.h"

void PlayerPrefab::CheckIsStarter() {
  if (!starterPlayer) return;
  isStarterPlayer |= playerInfo->GetMaxLevel() == 0;  // stays set, even if the tile shows another card later
  ShowPart(starterPlayer, isStarterPlayer);
}

void PlayerPrefab::CheckLocked() { ShowLock(inInventory && playerInfo->IsLocked()); }

void PlayerPrefab::CheckEventLocked() { ShowLock(playerInfo->IsEventLocked()); }

void PlayerPrefab::ShowLock(bool locked) {
  ShowPart(lockedImage, locked);
  ShowPart(valuesTab, !locked);
  for (const Greyed& part : greyed) {
    if (!part.image) continue;
    part.image->grey = locked;
    part.image->colour = locked ? part.tint : Tint();
  }
}

void PlayerPrefab::SetUpgradeProgress() {
  const int copies = playerInfo->CardCount(), needed = playerInfo->GetUpgradeCardCost();
  const bool shown = !playerInfo->IsLocked() && !hideProgress && !isStarterPlayer;
  const bool isMax = playerInfo->IsMaxLevel(), enough = !isMax && copies >= needed;
  ShowPart(levelProgressBar, shown);
  ShowPart(upgradeImage, shown && enough && !playerInfo->IsNew());  // a new card shows its badge instead
  // Keyboard and gamepad focus starts at cards that are new or can be upgraded.
  if (button) button->next = inInventory && shown && (enough || playerInfo->IsNew());
  if (!shown) return;
  // Event lists hide the bar, and their tiles are reused in other lists.
  ShowPart(LevelProgressBarBar(), true);
  if (isMax)
    ShowBar(1, finished);
  else
    ShowBar(needed > 0 ? float(copies) / float(needed) : 1, enough ? ready : growing);
}

// Shows the level, but no copies.
void PlayerPrefab::SetEventUpgradeProgress() {
  ShowPart(LevelProgressBarBar(), false);
  ShowPart(levelProgressBar, true);
  ShowPart(upgradeImage, false);
  ShowBar(0, growing);
  SetText(ProgressText(), "");
}

void PlayerPrefab::ShowBar(float fraction, const BarLook& look) {
  if (const Ref<Slider> bar = ProgressGraphic()) {
    bar->SetValue(fraction);
    bar->fill = look.fill;
  }
  if (const Ref<Text> words = ProgressText()) words->colour = look.words;
}

void PlayerPrefab::SetNewCardBadge() { ShowPart(newCardBadge, playerInfo && playerInfo->IsNew()); }

void PlayerPrefab::NewCardsChanged() {
  if (!isInitialized || eventRoster) return;
  SetNewCardBadge();
  if (!keepLook) SetUpgradeProgress();
}

void PlayerPrefab::SetActiveFingerPointer(bool on) { ShowPart(fingerPointer, on); }

void PlayerPrefab::AnimateTruckGrowth(Transform& truck, float from) {
  constexpr float duration = 0.8f;    // seconds
  constexpr float overshoot = 0.35f;  // fraction of the new size
  const vec3 full = truck.Scale();
  Tween::Of(&truck).Append(duration, Ease::Linear, [=, &truck](float t) {
    truck.SetScale(full * (Lerp(from, 1, t) + overshoot * std::sin(pi * t)));
  });
  AudioManager::PlaySFX("Chest_DuplicateCardUpgradeAvailable");
}

void PlayerPrefab::SetButtonInteractable(bool on) {
  if (button) button->interactable = on;
}

void PlayerPrefab::UpgradeAnimation(float animLength, int upgradeCost, int cardCount) {
  Run(CountDown(animLength, upgradeCost, cardCount));
}

// The number reaches its final value before the bar is empty.
Routine PlayerPrefab::CountDown(float animLength, int upgradeCost, int cardCount) {
  constexpr float countFraction = 0.8f;
  for (float elapsed = 0; elapsed < animLength;) {
    elapsed += Time::delta;
    const int spent = int(Clamp01(elapsed / (animLength * countFraction)) * float(upgradeCost));
    SetText(ProgressText(), fmt::format("{}/{}", cardCount - spent, upgradeCost));
    if (const Ref<Slider> bar = ProgressGraphic()) bar->SetValue(1 - std::min(elapsed / animLength, 1.f));
    if (const Ref<Text> words = ProgressText(); words && elapsed > animLength / 2) words->colour = growing.words;
    co_await EndOfFrame{};
  }
}
