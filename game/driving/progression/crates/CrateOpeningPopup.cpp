#include "game/driving/progression/crates/CrateOpeningPopup.h"

#include "game/driving/player/cars/CarDataManager.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(CrateOpeningPopup)

namespace {

const char* CrateRewardName(CrateRewardTypes type) {
  using enum CrateRewardTypes;
  static const std::map<CrateRewardTypes, const char*> names = {
      {Coin, ToSay("Coins")},
      {Diamond, ToSay("Diamonds")},
      {Energy, ToSay("Gas")},
      {EventAttempt, ToSay("Event Attempts")},
      {RareCarBonusPart, ToSay("Rare Car Mod")},
      {EpicCarBonusPart, ToSay("Epic Car Mod")},
      {LegendaryCarBonusPart, ToSay("Legendary Car Mod")},
      {BronzeKeys, ToSay("Bronze Keys")},
      {SilverKeys, ToSay("Silver Keys")},
      {GoldKeys, ToSay("Gold Keys")},
  };
  static_assert(CountUpTo<RacePassXP>() == 17, "does the new type need a name?");
  return LookupOr(names, type, "");
}

// "Engine mod for Pipkin", with a hint where mods can be fitted. Empty if there is no mod.
std::string DescribeMod(const std::optional<CarBonusPart>& mod) {
  if (!mod || mod->ValidCarIds.empty() || !CarDataManager::Available()) return "";
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(mod->ValidCarIds[0]);
  if (!car) return "";
  return Say("{0} mod for {1}", Say(mod->PartName), car->DisplayName) + " · " + Say("Mods only fit five-star parts.");
}

// The rarity whose colour frames a car.
CarBonusPartRarity FrameRarity(CrateRewardTypes car) {
  constexpr int legendaryFrom = 5, epicFrom = 3;  // tiers, counted from 0
  const int tier = CarTierOf(car).value_or(0);
  if (tier >= legendaryFrom) return CarBonusPartRarity::Legendary;
  return tier >= epicFrom ? CarBonusPartRarity::Epic : CarBonusPartRarity::Rare;
}

}  // namespace

void CrateOpeningPopup::OnEnable() {
  QvDialogMono::OnEnable();
  OnPopupOpened.Raise();
}

void CrateOpeningPopup::OnDisable() {
  QvDialogMono::OnDisable();
  OnPopupClosed.Raise();
}

void CrateOpeningPopup::PopulateWithRewards(int crateId, const CratesSystem::ObtainedRewards& rewards) {
  if (rewards.empty()) return;
  const auto& [reward, quantity] = rewards[0];  // a crate only contains one
  const RewardSign sign = RewardSign::Of(reward.RewardType);
  const char* name = CrateRewardName(reward.RewardType);
  Colour light = sign.colour;
  if (reward.CarId != -1) {
    ShowCar(reward);
    light = RewardSign::OfRarity(FrameRarity(reward.RewardType));
  } else if (reward.BonusPart) {
    SetText(rewardNameText, Say(name));
    if (rewardView)
      rewardView->Populate(reward.BonusPart, quantity, /*equipped*/ false, /*preferredCar*/ -1, /*interactable*/ false);
  } else if (CurrencyOf(reward.RewardType)) {
    SetText(rewardNameText, Say(name));
    if (rewardView) rewardView->PopulateWithJustImage(sign, quantity);
  } else {
    return LogError("Error when Populating CrateOpeningPopup: No reward image could be displayed");
  }
  SetText(modText, DescribeMod(reward.BonusPart));
  const auto setLightColour = [&](Tint& tint) { tint = Colour{light.r, light.g, light.b, tint.value.a}; };
  if (glow) setLightColour(glow->colour);
  if (leak) setLightColour(leak->colour);
  if (beams) setLightColour(beams->colour);
  if (sparks) sparks->colour = light;
  if (rewardView && rewardView->borderImage) rewardView->borderImage->border = light;
  if (crate) crate->Show(crateId);
  if (animator) animator->Play("Open");
}

void CrateOpeningPopup::ShowCar(const CratesSystem::CrateRewardInstance& reward) {
  if (!AssetManager::Available())
    return LogError("Error when Populating CrateOpeningPopup: Reward is car, but AssetManager is not available!");
  if (!CarDataManager::Available())
    return LogError("Error when Populating CrateOpeningPopup: Reward is car, but CarDataManager is not available!");
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(reward.CarId);
  if (!car) return;
  SetText(rewardNameText, car->DisplayName);
  if (rewardView) rewardView->PopulateWithJustImage(AssetManager::instance()->LoadCarPreviewSprite(*car), 1);
}

void CrateOpeningPopup::Continue() {
  if (animator && animator->State() == "Open") {
    animator->Play("Shown");
    // If the back key was pressed, it has removed this popup from the stack of dialogs, so register it again.
    UnregisterDialogFromBackButton();
    return RegisterDialogForBackButton();
  }
  // Waits a moment, so that a quick second tap doesn't open the next crate behind this popup.
  constexpr float closeDelay = 0.3f;  // seconds
  constexpr const char* closeRoutine = "Close";
  StopRoutine(closeRoutine);
  Run(
      [this]() -> Routine {
        co_await RealSeconds(closeDelay);
        object->SetActive(false);
      },
      closeRoutine);
}
