#include "game/driving/progression/crates/BonusPartsObtainedPopup.h"

REGISTER(BonusPartsObtainedPopup)

void BonusPartsObtainedPopup::OnEnable() {
  QvDialogMono::OnEnable();
  OnPopupOpened.Raise();
}

void BonusPartsObtainedPopup::OnDisable() {
  QvDialogMono::OnDisable();
  OnPopupClosed.Raise();
}

void BonusPartsObtainedPopup::Populate(const std::vector<CarBonusPart>& bonusParts) {
  std::vector<std::pair<CarBonusPart, int>> stacks;  // mods, and how many of each
  for (const CarBonusPart& part : bonusParts) {
    const auto same = std::ranges::find_if(stacks, [&](const auto& stack) { return stack.first.Equals(part); });
    if (same == stacks.end())
      stacks.emplace_back(part, 1);
    else
      ++same->second;
  }

  const auto fill = [](BonusPartListItem& tile, const auto& stack) {
    tile.Populate(stack.first, stack.second, /*equipped*/ false, /*preferredCar*/ -1, /*interactable*/ false);
  };
  ShowRows(_bonusPartListItems, stacks, tileTemplate.Get(), tileParent.Get(), fill);
}
