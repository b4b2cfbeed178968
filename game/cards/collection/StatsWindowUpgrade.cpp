#include "engine/base/Format.h"
#include "engine/interface/CanvasParticles.h"
#include "engine/motion/Tween.h"
#include "game/cards/collection/InventoryDisplay.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/collection/StatsWindow.h"
#include "game/cards/collection/UpgradeAll.h"
#include "game/cards/collection/lineup/RosterSection.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/cards/windows/QvButton.h"
#include "game/shared/core/text/Say.h"

namespace {

std::string CollectMore(const PlayerInfoStatic& card) {
  return SayTagged("txtCollectMore", "Collect {0} more to Upgrade!", card.GetUpgradeCardCost() - card.CardCount());
}

bool CanPay(int coins) { return UserData::FinishedLoading() && UserData::Instance->FreemiumCurrency() >= coins; }

}  // namespace

void StatsWindow::SetUpgrade() {
  const int copies = playerInfo->CardCount(), needed = playerInfo->GetUpgradeCardCost();
  const int coins = playerInfo->GetUpgradeCurrencyCost();
  const bool hasLevels = playerInfo->GetMaxLevel() > 0, isMax = hasLevels && playerInfo->IsMaxLevel();
  canUpgrade = playerInfo->IsUpgradeable();
  canAffordUpgrade = canUpgrade && CanPay(coins);

  std::string status;
  if (!hasLevels)
    status = Say("Starter");
  else if (isMax)
    status = SayTagged("txtMaxLevel", "MAX LEVEL");
  else if (!canUpgrade)
    status = CollectMore(*playerInfo);
  SetText(cardStatus, status);
  ShowPart(cardStatus, !status.empty());

  const bool canLevelUp = hasLevels && !isMax;
  SetText(copiesText, canLevelUp ? fmt::format("{}/{}", copies, needed) : std::to_string(copies));
  if (copiesBar) copiesBar->SetValue(canLevelUp && needed > 0 ? float(copies) / float(needed) : 1);
  ShowPart(upgradeContainer, canLevelUp);
  ShowPart(upgradeXPRewardContainer, false);
  if (!canLevelUp) return;
  if (upgradeButton) {
    upgradeButton->look = canUpgrade ? "next" : "off";
    const bool tooExpensive = canUpgrade && !canAffordUpgrade;
    upgradeButton->aside =
        Format("<sprite=1> {0}{1:N0}{2}", tooExpensive ? "<color=#fd0000>" : "", coins, tooExpensive ? "</color>" : "");
  }
  SetExperienceGains();
}

void StatsWindow::SetExperienceGains() {
  const int experience = playerInfo->GetExperienceGains();
  if (experience < 1) return;
  ShowPart(upgradeXPRewardContainer, true);
  if (UpgradeAll::UpgradeAllUnlocked())
    SetText(upgradeXPReward, SayTagged("UpgradingGivesXP", "Upgrading gives +{0}%", experience));
  else
    SetText(upgradeXPReward,
            SayTagged("txtCloserToUpgradeAll", "{0}% closer to upgrading all cards at once", experience));
}

// Checks the price again, since the player's coins may have changed in the meantime.
void StatsWindow::BuyUpgrade() {
  if (isUpgrading || !ConnectionCheck()) return;
  if (!playerInfo->IsUpgradeable()) {
    if (!playerInfo->IsMaxLevel()) ToastInMenu(CollectMore(*playerInfo));
    return;
  }
  if (!CanPay(playerInfo->GetUpgradeCurrencyCost())) {
    ReportTooExpensive();
    if (StandardUIController* menus = StandardUIController::IfAvailable()) menus->ShowPinchPopup(/*isGems*/ false);
    return CloseWindow();
  }

  isUpgrading = true;
  GameController* game = GameController::Instance.Get();
  if (game && fingerPoint && fingerPoint->Active()) game->SetChestFTUECurrentState(ChestFTUEState::CardUpgraded);
  if (MenuTutorialController* guides = MenuTutorialController::IfAvailable())
    guides->CheckContinueAction(MenuTutorialStep::CardUpgraded, {this});
  const int level = playerInfo->Level(), copies = playerInfo->CardCount(), cost = playerInfo->GetUpgradeCardCost();
  if (cardTile) cardTile->keepLook = true;
  SetActiveFingerPoint(false);
  SetUpgradeButtonInteractable(false);  // until the new window opens
  SetSelectButtonInteractable(false);
  Inventory::Instance()->UpgradePlayer(playerInfo);
  if (InventoryDisplay::Instance && InventoryDisplay::Instance->rosterSection)
    InventoryDisplay::Instance->rosterSection->UpdateLevel();
  UpgradeAnimation(AfterUpgradeAction(), level, copies, cost);
}

void StatsWindow::ReportTooExpensive() {
  CardReport::Send("Registration Complete",
                   {.counter = "pinch",
                    .type = "upgrade_card",
                    .game_mode = fmt::format("{}_0_0_0_0", -playerInfo->GetUpgradeCurrencyCost()),
                    .end_state = std::to_string(playerInfo->DisplayLevel()),
                    .currentLevel = playerInfo->id});
}

void StatsWindow::UpgradeAnimation(Action<> afterUpgradeAction, int, int startCardCount, int startUpgradeCost) {
  if (!cardTile) return afterUpgradeAction();
  Run(Animate(afterUpgradeAction, startCardCount, startUpgradeCost));
}

// Counts down the copies, lets the card flash and jump, and grows its truck to the new size. Shows the gain in place of
// the pull for a moment, and then the new pull.
Routine StatsWindow::Animate(Action<> afterUpgradeAction, int startCardCount, int startUpgradeCost) {
  constexpr float countDown = 0.6f, flashLength = 0.1f, halfJump = 0.16f, swell = 0.5f, pause = 0.55f;  // seconds
  constexpr float jumpScale = 1.25f, numberScale = 2.4f;
  constexpr int stars = 48;
  cardTile->UpgradeAnimation(countDown, startUpgradeCost, startCardCount);
  co_await Seconds(countDown);

  ShowPart(flash, true);
  ShowPart(UpgradeParticle, true);
  if (CanvasParticles* sparks = UpgradeParticle ? UpgradeParticle->Get<CanvasParticles>() : nullptr)
    sparks->Burst(stars);
  cardTile->keepLook = false;
  cardTile->Initialize(playerInfo, {});
  SetUpgrade();
  SetOverall();
  const vec3 size = cardContainer->transform->Scale();
  const auto scaleTo = [this, size](float from, float to) {
    return [=, this](float t) {
      cardContainer->transform->SetScale(size * Lerp(from, to, t));
      if (flash) flash->transform->SetScale(vec3(Lerp(from, to, t)));
    };
  };
  const auto swellFrom = [](Component* part, float from) {
    if (!part) return;
    Transform* shown = part->transform;
    const vec3 full = shown->Scale();
    Tween::Of(shown).Append(swell, Ease::OutBack, [=](float t) { shown->SetScale(full * Lerp(from, 1, t)); });
  };
  Tween::Of(this)
      .Append(halfJump, Ease::OutCubic, scaleTo(1, jumpScale))
      .Append(halfJump, Ease::InCubic, scaleTo(jumpScale, 1));
  const int level = playerInfo->Level();
  const float oldSize = PlayerInfoStatic::TruckSizeOnCard(playerInfo->LevelToDisplay(level - 1));
  const float newSize = PlayerInfoStatic::TruckSizeOnCard(playerInfo->DisplayLevel());
  if (cardTile->playerImage) PlayerPrefab::AnimateTruckGrowth(*cardTile->playerImage->transform, oldSize / newSize);
  const Ref<Text> pullText = cardTile->overallText;
  SetText(pullText,
          fmt::format("<color=#B4F01E>+{}</color>", playerInfo->OverallAt(level) - playerInfo->OverallAt(level - 1)));
  swellFrom(pullText.Get(), numberScale);
  co_await Seconds(flashLength);
  ShowPart(flash, false);
  co_await Seconds(swell - flashLength);
  SetText(pullText, std::to_string(playerInfo->CurrentOverall()));
  swellFrom(pullText.Get(), numberScale);
  co_await Seconds(pause);
  afterUpgradeAction();
}

Action<> StatsWindow::AfterUpgradeAction() { return {this, &StatsWindow::Replace}; }

// Replaces this window with a new one for the same card.
void StatsWindow::Replace() {
  if (!CanNativeClose()) return;  // the player is closing it
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus || !menus->statsWindowPrefab) return CloseWindow();
  SceneObject* newObject = CopyObject(menus->statsWindowPrefab.Get(), object->Parent());
  StatsWindow* next = newObject->Get<StatsWindow>();
  if (!next) return CloseWindow();
  newObject->SetActive(false);
  next->animateOnEnable = false;
  next->Initialize(playerInfo);
  for (StatsGroup* row : newObject->AllInChildren<StatsGroup>(Inactive::Include))
    row->FillAtOnce();  // without animating them again
  newObject->SetActive(true);
  ShowPart(next->UpgradeParticle, true);
  if (MenuTutorialController* guides = MenuTutorialController::IfAvailable())
    guides->CheckContinueAction(MenuTutorialStep::CardUpgradeFinished, {next});
  isUpgrading = false;  // so that FinishClose() doesn't notify the guides again
  animateOnClose = false;
  CloseWindow();
}

// The player may close this window before the new one appears.
void StatsWindow::FinishClose() {
  MenuTutorialController* guides = MenuTutorialController::IfAvailable();
  const bool closedEarly = std::exchange(isUpgrading, false);
  QvWindow::FinishClose();
  if (closedEarly && guides) guides->CheckContinueAction(MenuTutorialStep::CardUpgradeFinished);
}
