#include "game/cards/store/chests/ChestCardIcon.h"

#include "engine/motion/Animator.h"
#include "game/shared/ui/motion/UITween.h"

REGISTER(ChestCardIcon)
REGISTER(ChestOpenAnimationLink)

void ChestCardIcon::SetIcon(const std::string& cardRarity) {
  rarity = cardRarity;
  if (normalCardIcon) normalCardIcon->SetActive(rarity.empty() || rarity == "Common" || rarity == "Rare");
  if (epicCardIcon) epicCardIcon->SetActive(rarity == "Epic");
  if (legendaryCardIcon) legendaryCardIcon->SetActive(rarity == "Legendary");
}

void ChestCardIcon::Advance() {
  if (animator) animator->SetTrigger("Advance");
}

void ChestCardIcon::Finish() {
  if (animator) animator->SetTrigger("Finish");
}

void ChestCardIcon::StartParticles() {
  if (epicParticles) epicParticles->SetActive(rarity == "Epic");
  if (legendaryParticles) legendaryParticles->SetActive(rarity == "Legendary");
  if (rarity == "Epic" && epicTween) epicTween->PlayTweens();
  if (rarity == "Legendary" && legendaryTween) legendaryTween->PlayTweens();
}

void ChestCardIcon::StopParticles() {
  if (epicParticles) epicParticles->SetActive(false);
  if (legendaryParticles) legendaryParticles->SetActive(false);
  if (rarity == "Epic" && epicTween) epicTween->UndoTweens();
  if (rarity == "Legendary" && legendaryTween) legendaryTween->UndoTweens();
}
